import type { NativeChart } from '@/api/charts/chart';
import { chartRecord, type ChartRecord } from '@/api/charts/reads';
import { changed, queries } from '@/services/data/reads';

/** Shows at once what was just written in a chart. */
export async function mirrorInRecord(
  chartId: string,
  change: (record: ChartRecord) => ChartRecord,
): Promise<void> {
  const { name } = chartRecord(chartId);
  const isLoading = queries.isFetching({ queryKey: name, exact: true }) > 0;
  // A load that began before the write may not know of it.
  await queries.cancelQueries({ queryKey: name, exact: true });
  queries.setQueryData<ChartRecord | null>(name, (record) => record && change(record), {
    updatedAt: queries.getQueryState(name)?.dataUpdatedAt,
  });
  if (isLoading) changed(...name);
}

/** The chart as the screens have it. Undefined if they have none. */
export const shownRecord = (chartId: string): ChartRecord | undefined =>
  queries.getQueryData<ChartRecord | null>(chartRecord(chartId).name) ?? undefined;

export const shownChart = (chartId: string): NativeChart | undefined => shownRecord(chartId)?.chart;
