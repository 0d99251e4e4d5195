import { isAuthUuid } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import { findByIds } from './batches';
import type { Timesheet } from './timesheet';

type Links = Pick<Timesheet, 'sourceShiftId' | 'linkedEventId'>;
type Found = Pick<Timesheet, 'scheduledStart' | 'scheduledEnd' | 'eventName' | 'venueName' | 'eventTimeZone'>;

/** Adds what shifts, events and venues know, in a handful of requests however many entries there are. */
export async function enrichTimesheets(entries: readonly (Links & Found)[]): Promise<void> {
  const shifts = await findShifts(entries.map(({ sourceShiftId }) => sourceShiftId));
  const shiftById = new Map(
    shifts.flatMap((shift) => [[shift.id, shift] as const, [shift.bubble_id, shift] as const]),
  );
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

/** Older entries name their shift by its legacy id: asked for among the hosted ones it would spoil the whole answer. */
async function findShifts(ids: readonly (string | null)[]) {
  const isHosted = (id: string | null) => id !== null && isAuthUuid(id);
  const selectShifts = () =>
    getDataClient().from('shifts').select('id, bubble_id, shift_start_date, shift_end_date, event');
  const found = await Promise.all([
    findByIds(ids.filter(isHosted), (some) => selectShifts().in('id', some)),
    findByIds(
      ids.filter((id) => !isHosted(id)),
      (some) => selectShifts().in('bubble_id', some),
    ),
  ]);
  return found.flat();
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
