import { useChart } from '@/contexts/charts/ChartProvider';

/** A completed chart takes no changes, and neither does a copy that may be older than what colleagues have written. */
export function useIsLocked(): boolean {
  const { isCompleted, isFresh } = useChart();
  return isCompleted || !isFresh;
}
