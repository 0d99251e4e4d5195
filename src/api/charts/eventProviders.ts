import type { AccountId, LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

/** Somebody who cares for patients at an event. */
export interface CareProvider {
  bubbleUserId: LegacyUserId;
  supabaseUuid: AccountId;
  fullName: string;
  role: string;
}

export const eventProviders = (eventId: string): Read<CareProvider[]> => ({
  name: ['charts', eventId, 'providers'],
  load: () => fetchEventProviders(eventId),
  isKept: true,
});

async function fetchEventProviders(eventId: string): Promise<CareProvider[]> {
  const { data } = await getDataClient().rpc('get_event_providers', { p_event_id: eventId }).throwOnError();
  return data
    .map((row) => ({
      bubbleUserId: row.bubble_user_id ?? '',
      supabaseUuid: row.supabase_uuid ?? '',
      fullName: row.full_name ?? '',
      role: row.primary_role ?? '',
    }))
    .sort((one, other) => one.fullName.localeCompare(other.fullName));
}
