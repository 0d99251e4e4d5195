import type { Database } from '@sentrova/api';

import { getDataClient } from '@/services/supabaseData';

type Tables = Database['public']['Tables'];
type ChartRecords = 'chart_vitals' | 'chart_treatments' | 'chart_injuries';

/** Adds a record whose id the form has made. If an earlier try has added the record, returns it as it is stored. */
export async function insertOnce<Table extends ChartRecords>(
  table: Table,
  row: Tables[Table]['Insert'] & { id: string },
): Promise<Tables[Table]['Row']> {
  // The client's types allow no choice of tables, so the others pass for vitals.
  const records = getDataClient().from(table as 'chart_vitals');
  const { data: added } = await records
    .upsert(row as Tables['chart_vitals']['Insert'], { onConflict: 'id', ignoreDuplicates: true })
    .select()
    .maybeSingle()
    .throwOnError();
  return (added ??
    (await records.select().eq('id', row.id).single().throwOnError()).data) as Tables[Table]['Row'];
}
