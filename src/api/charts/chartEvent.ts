/*
 * Describes one event's capabilities as a read: its loader fetches the event's facts and the
 * number of its facilities in parallel and merges them into one object.
 */
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';

export interface EventCapabilities {
  useCad: boolean;
  useQrBands: boolean;
  /** How many tents it has. */
  facilityCount: number;
}

export const eventCapabilities = (eventId: string): Read<EventCapabilities> => ({
  name: ['events', eventId, 'capabilities'],
  load: () => fetchEventCapabilities(eventId),
  isKept: true,
});

async function fetchEventCapabilities(eventId: string): Promise<EventCapabilities> {
  const [events, { count }] = await Promise.all([
    eventFacts([eventId]),
    getDataClient()
      .from('medical_facilities')
      .select('id', { count: 'exact', head: true })
      .eq('event', eventId)
      .throwOnError(),
  ]);
  const event = events.get(eventId);
  // An event that isn't found gives false for both flags instead of an error; a failed count has
  // thrown before this.
  return {
    useCad: event?.usesCad ?? false,
    useQrBands: event?.usesQrBands ?? false,
    facilityCount: count ?? 0,
  };
}
