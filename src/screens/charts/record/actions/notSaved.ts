import { useChart } from '@/contexts/charts/ChartProvider';

import { entriesOf } from '../../entry/draftKeys';
import { useKeptDrafts } from '../../entry/useKeptDrafts';

/** What a row shows while this phone has an unsaved draft for it. */
export const notSaved = (isCompleted: boolean) => ({
  subtitle: `Not saved yet. ${isCompleted ? 'Re-open the chart to save it' : 'Tap to save it'}`,
  iconColor: 'alert' as const,
  isDone: false,
});

/** `notSaved`, or undefined if this phone has no draft of this kind for the chart. */
export function useNotSaved(kind: Parameters<typeof entriesOf>[0], chartId: string) {
  const { isCompleted } = useChart();
  const { kept } = useKeptDrafts(entriesOf(kind, chartId));
  return kept.size > 0 ? notSaved(isCompleted) : undefined;
}
