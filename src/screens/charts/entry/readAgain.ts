import { fetchChartById, type NativeChart } from '@/api/charts/chart';

/** For a form over a chart: a phone that has just come back into the network may not show yet what others have written. */
export async function readAgain<Values>(
  chartId: string,
  valuesOf: (chart: NativeChart) => Values,
): Promise<Values | null> {
  const now = await fetchChartById(chartId);
  return now && valuesOf(now);
}
