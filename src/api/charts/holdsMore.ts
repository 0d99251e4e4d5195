import { changedFields } from '@/lib/changedFields';
import { getDataClient } from '@/services/supabaseData';

import type { ChartRow } from './chart';

const WITH_RECORDS = `*, chart_vitals (id), chart_treatments (id), chart_injuries (id), chart_signatures (id),
  chart_native_attachments (id), protocol_sessions (id), guardian_authorizations (id)`;

/** Whether anything was documented in a chart beyond what it was begun with. */
export async function holdsMore(asBegun: ChartRow): Promise<boolean> {
  const { data } = await getDataClient()
    .from('charts')
    .select(WITH_RECORDS)
    .eq('id', asBegun.id)
    .single<ChartRow>()
    .throwOnError();
  // Of records that it doesn't have there are empty lists.
  return Object.values(changedFields(asBegun, data)).flat().length > 0;
}
