import { getDataClient } from '../../services/supabaseData';

import { findByIds } from './batches';
import type { Timesheet } from './timesheet';

type Links = Pick<Timesheet, 'sourceShiftId' | 'linkedEventId'>;
type Found = Pick<Timesheet, 'scheduledStart' | 'scheduledEnd' | 'eventName' | 'venueName' | 'eventTimeZone'>;

/** Adds what shifts, events and venues know, in a handful of requests however many entries there are. */
export async function enrichTimesheets(entries: readonly (Links & Found)[]): Promise<void> {
  const shifts = await findByIds(
    entries.map(({ sourceShiftId }) => sourceShiftId),
    (ids) =>
      getDataClient().from('shifts').select('id, shift_start_date, shift_end_date, event').in('id', ids),
  );
  const shiftById = new Map(shifts.map((shift) => [shift.id, shift]));
  const events = await findEvents([
    ...shifts.map(({ event }) => event),
    ...entries.map(({ linkedEventId }) => linkedEventId),
  ]);
  for (const entry of entries) {
    const shift = shiftById.get(entry.sourceShiftId ?? '');
    if (shift) {
      entry.scheduledStart = shift.shift_start_date;
      entry.scheduledEnd = shift.shift_end_date;
    }
    Object.assign(entry, events.get(shift?.event || entry.linkedEventId || ''));
  }
}

export type EventFacts = Pick<Timesheet, 'eventName' | 'venueName' | 'eventTimeZone'>;

/** By the events' legacy ids. A venue knows its zone better than an event does. */
export async function findEvents(ids: readonly (string | null)[]): Promise<Map<string, EventFacts>> {
  const events = await findByIds(ids, (some) =>
    getDataClient().from('events').select('bubble_id, event_name, venue, time_zone').in('bubble_id', some),
  );
  const venues = await findByIds(
    events.map(({ venue }) => venue),
    (some) => getDataClient().from('venues').select('bubble_id, name, time_zone').in('bubble_id', some),
  );
  const venueById = new Map(venues.map((venue) => [venue.bubble_id, venue]));
  return new Map(
    events.map((event) => {
      const venue = venueById.get(event.venue ?? '');
      return [
        event.bubble_id!,
        {
          eventName: event.event_name ?? 'Event',
          venueName: venue?.name || null,
          eventTimeZone: venue?.time_zone || event.time_zone || null,
        },
      ];
    }),
  );
}
