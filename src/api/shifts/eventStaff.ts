import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

const AT_WORK = ['Assigned', 'Confirmed', 'In Progress', 'Completed'];
const MAX_SHIFTS = 500;

/** Who works at an event, each of them once. */
export async function fetchEventAssignedBubbleUserIds(legacyEventId: string): Promise<LegacyUserId[]> {
  const { data } = await getDataClient()
    .from('shifts')
    .select('provider')
    .eq('event', legacyEventId)
    .in('status', AT_WORK)
    .not('provider', 'is', null)
    .limit(MAX_SHIFTS)
    .throwOnError();
  return [...new Set(data.map(({ provider }) => provider!))];
}

/** For an event that is known by its hosted id. */
export const eventStaffCount = (eventId: string): Read<number> => ({
  name: ['shifts', eventId, 'staff count'],
  async load() {
    const { data } = await getDataClient()
      .from('events')
      .select('bubble_id')
      .eq('id', eventId)
      .single()
      .throwOnError();
    return data.bubble_id ? (await fetchEventAssignedBubbleUserIds(data.bubble_id)).length : 0;
  },
});
