import { useState } from 'react';

import type { ChartPatch } from '@/api/charts/chart';
import { useChart } from '@/contexts/charts/ChartProvider';
import { createQueue } from '@/lib/state/createQueue';
import { explainError } from '@/lib/text/errorText';
import { offerAgain } from '@/services/ask';

/**
 * The column of the chart behind a control. A change shows at once; when the server refuses it, the stored value comes
 * back with a word. Changes arrive in the order in which they were made.
 */
export function useChartColumn<Name extends keyof ChartPatch, Value extends ChartPatch[Name]>(
  column: Name,
  stored: Value,
  failure: string,
): [value: Value, change: (value: Value) => void] {
  const { patchChart } = useChart();
  const [wanted, setWanted] = useState<{ value: Value } | null>(null);
  const [inTurn] = useState(createQueue);

  async function change(value: Value) {
    const mine = { value };
    setWanted(mine);
    try {
      await inTurn(() => patchChart({ [column]: value }));
    } catch (error) {
      offerAgain(failure, explainError(error, 'Please try again.'), () => change(value));
    } finally {
      setWanted((latest) => (latest === mine ? null : latest));
    }
  }

  return [wanted ? wanted.value : stored, (value) => void change(value)];
}
