/*
 * Finds the providers who hold shifts at an event in one of the listed statuses, and offers their
 * number as a read.
 */
import type { LegacyUserId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';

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
  // Somebody with three shifts counts once. The query leaves out rows without a provider, which is
  // why the assertion holds.
  return [...new Set(data.map(({ provider }) => provider!))];
}

export const eventStaffCount = (eventId: string): Read<number> => ({
  name: ['shifts', eventId, 'staff count'],
  async load() {
    // Shifts are looked up by the eventId from the facts, not by the id passed in. An unknown
    // event counts 0.
    const event = (await eventFacts([eventId])).get(eventId);
    return event ? (await fetchEventAssignedBubbleUserIds(event.eventId)).length : 0;
  },
});
