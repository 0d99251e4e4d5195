import type { Database } from '@sentrova/api';

import { getDataClient } from '@/services/supabaseData';

type Tables = Database['public']['Tables'];
type ChartRecords = 'chart_vitals' | 'chart_treatments' | 'chart_injuries';

/** Adds a record that the form has given its id. When an earlier try got through, that one is answered. */
export async function insertOnce<Table extends ChartRecords>(
  table: Table,
  row: Tables[Table]['Insert'] & { id: string },
): Promise<Tables[Table]['Row']> {
  // The client can't tell that a table of a type variable has the columns that all of them have.
  const records = getDataClient().from(table as 'chart_vitals');
  const { data: added } = await records
    .upsert(row as Tables['chart_vitals']['Insert'], { onConflict: 'id', ignoreDuplicates: true })
    .select()
    .maybeSingle()
    .throwOnError();
  return (added ??
    (await records.select().eq('id', row.id).single().throwOnError()).data) as Tables[Table]['Row'];
}
