import type { MaybeId } from '@/services/data/inBatches';

import { eventFacts, type EventFacts } from '../events/facts';

export type EventPlace = Pick<EventFacts, 'eventName' | 'venueName' | 'timeZone'>;

const NOWHERE: EventPlace = { eventName: null, venueName: null, timeZone: null };

/** Loads the names, venues and time zones of these events. Returns a function that gives them for an event's id. */
export async function placesOfEvents(eventIds: MaybeId[]): Promise<(eventId: MaybeId) => EventPlace> {
  const events = await eventFacts(eventIds);
  return (eventId) => events.get(eventId) ?? NOWHERE;
}
