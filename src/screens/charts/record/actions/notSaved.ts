import { useChart } from '@/contexts/charts/ChartProvider';

import { entriesOf } from '../../entry/draftKeys';
import { useKeptDrafts } from '../../entry/useKeptDrafts';

/** What a row says while this phone keeps what was entered behind it. */
export const notSaved = (isCompleted: boolean) => ({
  subtitle: `Not saved yet. ${isCompleted ? 'Re-open the chart to save it' : 'Tap to save it'}`,
  iconColor: 'alert' as const,
  isDone: false,
});

/** The same for a row with one form. Undefined where there is nothing to say. */
export function useNotSaved(kind: Parameters<typeof entriesOf>[0], chartId: string) {
  const { isCompleted } = useChart();
  const { kept } = useKeptDrafts(entriesOf(kind, chartId));
  return kept.size > 0 ? notSaved(isCompleted) : undefined;
}
