import type { AccountId } from '@/lib/ids';
import { queries, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';

import { mapRowToNativeChart, type ChartRow, type NativeChart } from './chart';
import { toInjury, type Injury } from './injuries';
import { fillLegacyPatients, namesById } from './legacyPatients';
import { toSignature, type ChartSignature } from './signatures';
import { fetchPerformerNames, toTreatment, type Treatment } from './treatments';
import { toVital, type Vital } from './vitals';

export interface ChartRecord {
  chart: NativeChart;
  /** The newest first. */
  vitals: Vital[];
  /** The newest first. */
  treatments: Treatment[];
  injuries: Injury[];
  /** The oldest first. */
  signatures: ChartSignature[];
  eventTimeZone: string | null;
  /** The names of those who entered or corrected vitals or treatments, by their accounts. */
  writers: Record<AccountId, string>;
}

const RECORDS = ['chart_vitals', 'chart_treatments', 'chart_injuries', 'chart_signatures'];

/** Null if there is no such chart, or the user may not see it. */
export const chartRecord = (chartId: string): Read<ChartRecord | null> => ({
  name: ['charts', chartId, 'record'],
  load: () => fetchChartRecord(chartId),
  follows: [
    { table: 'charts', filter: `id=eq.${chartId}` },
    ...RECORDS.map((table) => ({ table, filter: `chart_id=eq.${chartId}` })),
  ],
  take: ({ table, row }) => table === 'charts' && row !== null && takeRow(chartId, row as ChartRow),
  isKept: true,
});

/** Shows a change of the chart without a new load, since colleagues who write a note change it every few seconds. */
function takeRow(chartId: string, row: ChartRow): boolean {
  const { name } = chartRecord(chartId);
  const record = queries.getQueryData<ChartRecord | null>(name);
  const chart = mapRowToNativeChart(row);
  // A very long live row lacks its long columns, and that of an imported chart lacks the patient.
  const isWhole = !Object.values(chart).includes(undefined) && !row.raw_bubble_data && !namesById(chart);
  const isLoading = queries.isFetching({ queryKey: name, exact: true }) > 0;
  if (!record || !isWhole || isLoading || chart.referenceEvent !== record.chart.referenceEvent) return false;
  queries.setQueryData(name, { ...record, chart }, { updatedAt: queries.getQueryState(name)?.dataUpdatedAt });
  return true;
}

async function fetchChartRecord(chartId: string): Promise<ChartRecord | null> {
  const { data } = await getDataClient()
    .from('charts')
    .select(
      `*, chart_vitals (*), chart_treatments (*, performer:chat_users (full_name)), chart_injuries (*),
      chart_signatures (*)`,
    )
    .eq('id', chartId)
    .order('recorded_at', { referencedTable: 'chart_vitals', ascending: false })
    .order('performed_at', { referencedTable: 'chart_treatments', ascending: false })
    .order('signed_at', { referencedTable: 'chart_signatures' })
    .maybeSingle()
    .throwOnError();
  if (!data) return null;
  const chart = mapRowToNativeChart(data);
  const entries = [...data.chart_vitals, ...data.chart_treatments];
  const accounts = entries.flatMap(({ entered_by, changed_by }) =>
    [entered_by ?? [], changed_by ?? []].flat(),
  );
  const [events, writers] = await Promise.all([
    // A chart without its event's zone is better than none.
    eventFacts([chart.referenceEvent]).catch(() => null),
    fetchPerformerNames([...new Set(accounts)]),
    fillLegacyPatients([chart], [data]),
  ]);
  return {
    chart,
    vitals: data.chart_vitals.map(toVital),
    treatments: data.chart_treatments.map((row) => toTreatment(row, row.performer?.full_name || null)),
    injuries: data.chart_injuries.map(toInjury),
    signatures: data.chart_signatures.map(toSignature),
    eventTimeZone: events?.get(chart.referenceEvent)?.timeZone ?? null,
    writers: Object.fromEntries(writers),
  };
}
