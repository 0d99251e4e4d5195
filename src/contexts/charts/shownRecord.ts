import { chartRecord, type ChartRecord } from '../../api/charts/reads';
import { changed, queries } from '../../services/data/reads';

/** Shows at once what was just written in a chart, and then what the server makes of it. */
export async function showInRecord(
  chartId: string,
  change: (record: ChartRecord) => ChartRecord,
): Promise<void> {
  const { name } = chartRecord(chartId);
  // What was asked for before the write may not know of it.
  await queries.cancelQueries({ queryKey: name, exact: true });
  queries.setQueryData<ChartRecord | null>(name, (record) => record && change(record), {
    updatedAt: queries.getQueryState(name)?.dataUpdatedAt,
  });
  changed('charts');
}
