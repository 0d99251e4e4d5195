import { resolveEvents, resolveVenues, type Id } from '../shifts/rows';

export interface EventPlace {
  eventName: string | null;
  venueName: string | null;
  /** The venue's, else the event's own. */
  timeZone: string | null;
}

const NOWHERE: EventPlace = { eventName: null, venueName: null, timeZone: null };

/** Tells for each event (by its legacy id) what it is called, where it is and by which clock. */
export async function placesOfEvents(eventIds: Id[]): Promise<(eventId: Id) => EventPlace> {
  const events = await resolveEvents(eventIds);
  const venues = await resolveVenues([...events.values()].map(({ venue }) => venue));
  return (eventId) => {
    const event = events.get(eventId);
    if (!event) return NOWHERE;
    const venue = venues.get(event.venue);
    return {
      eventName: event.event_name,
      venueName: venue?.name ?? null,
      timeZone: venue?.time_zone ?? event.time_zone,
    };
  };
}
