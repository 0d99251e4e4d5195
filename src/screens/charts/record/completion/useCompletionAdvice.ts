import { useEffect, useEffectEvent, useState } from 'react';

import { fetchCompletionAdvice } from '@/api/charts/completionCheck';
import type { ChartRecord } from '@/api/charts/reads';
import type { AdvisoryItem } from '@/api/charts/rules/completion';
import { messageOf } from '@/lib/text/errorText';

interface Advice {
  state: 'running' | 'answered' | 'unavailable';
  items: AdvisoryItem[];
  /** Complaints for which a guardian has to consent stay while the chart is checked again: a reason to ask remains one. */
  guardianComplaintCategories: string[];
}

/** Has the AI assistant check the chart each time the user is about to complete it. */
export function useCompletionAdvice(
  isOpen: boolean,
  record: Pick<ChartRecord, 'chart' | 'vitals' | 'treatments'> | null,
): Advice {
  const [advice, setAdvice] = useState<Advice>({
    state: 'running',
    items: [],
    guardianComplaintCategories: [],
  });
  const ask = useEffectEvent((isWanted: () => boolean) => {
    const take = (changes: Partial<Advice>) =>
      isWanted() && setAdvice((before) => ({ ...before, ...changes }));
    take({ state: 'running', items: [] });
    fetchCompletionAdvice(record!).then(
      (answer) => take({ state: 'answered', ...answer }),
      (error) => {
        console.warn('[CompleteChartSheet] The completion check failed:', messageOf(error));
        take({ state: 'unavailable' });
      },
    );
  });
  const chartId = record?.chart.id;
  useEffect(() => {
    if (!isOpen || !chartId) return;
    let isWanted = true;
    ask(() => isWanted);
    return () => void (isWanted = false);
  }, [isOpen, chartId]);
  return advice;
}
