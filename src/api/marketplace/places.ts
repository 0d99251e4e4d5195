import type { MaybeId } from '@/services/data/inBatches';

import { eventFacts, type EventFacts } from '../events/facts';

export type EventPlace = Pick<EventFacts, 'eventName' | 'venueName' | 'timeZone'>;

const NOWHERE: EventPlace = { eventName: null, venueName: null, timeZone: null };

/** Tells for each event what it is called, where it is and by which clock. */
export async function placesOfEvents(eventIds: MaybeId[]): Promise<(eventId: MaybeId) => EventPlace> {
  const events = await eventFacts(eventIds);
  return (eventId) => events.get(eventId) ?? NOWHERE;
}
