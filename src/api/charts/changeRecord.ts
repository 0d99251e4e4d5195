import type { Database } from '@sentrova/api';

import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { getDataClient } from '@/services/supabaseData';

import type { Writers } from './writers';

type Tables = Database['public']['Tables'];
type Corrected = 'chart_vitals' | 'chart_treatments';
// The client's types allow no choice of tables, so treatments pass for vitals.
const recordsIn = (table: Corrected) => getDataClient().from(table as 'chart_vitals');

/** Corrects a record. With `asRead`, this fails if the record was corrected or deleted since it was read. */
export async function updateRecord<Table extends Corrected>(
  table: Table,
  id: string,
  changes: Tables[Table]['Update'],
  asRead?: Pick<Writers, 'changedAt'>,
): Promise<Tables[Table]['Row']> {
  const update = recordsIn(table)
    .update(changes as object)
    .eq('id', id);
  if (!asRead) return (await update.select().single().throwOnError()).data as Tables[Table]['Row'];
  const { changedAt } = asRead;
  const { data } = await update
    .filter('changed_at', changedAt ? 'eq' : 'is', changedAt)
    .select()
    .maybeSingle()
    .throwOnError();
  if (!data) throw new ChangedMeanwhile();
  return data as Tables[Table]['Row'];
}

/** A forbidden delete returns no error, so a delete that finds nothing checks whether the record is really gone. */
export async function deleteRecord(table: Corrected, id: string, chartId: string): Promise<void> {
  const { data: deleted } = await recordsIn(table).delete().eq('id', id).select('id').throwOnError();
  if (deleted.length > 0) return;
  const { data: chart } = await getDataClient()
    .from('charts')
    .select(`id, ${table} (id)`)
    .eq('id', chartId)
    .eq(`${table}.id`, id)
    .maybeSingle<{ [records in Corrected]?: unknown[] }>()
    .throwOnError();
  if (chart?.[table]?.length !== 0)
    throw Object.assign(new Error('It may still be there'), { code: '42501' });
}
