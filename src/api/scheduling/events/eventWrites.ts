import { removeAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import { needsLegacyRoad } from '@/api/marketplace/legacyRoad';
import { lookAgainAtVenues } from '@/api/venues/directory';

import { addToLegacyEvent, legacyTime, writeLegacyRecord } from '../legacyRecords';

export interface EventCreateInput {
  eventName: string;
  startDate: string;
  endDate: string;
  /** Counts only if the event's venue has no time zone. */
  timeZone?: string;
  /** The venue's zone, as far as the form knew when its times were entered. */
  enteredIn?: string | null;
  /** The venue's legacy id. */
  venueId?: string;
  /** If left out, all divisions see the event. */
  division?: string;
  state?: string;
  notes?: string;
  /** Either id of the client's project that it belongs to. */
  projectId?: string;
}

/** A shift that an event begins with. */
export interface FirstShift {
  shiftType: string;
  startDate: string;
  endDate: string;
}

interface Refusable {
  ok: boolean;
  error?: { code?: string; message?: string };
}

/** Makes an event with draft shifts. An event that has this id (from `newLocalId('event')`) already stays as it is. */
export async function createEvent(
  id: string,
  event: EventCreateInput,
  shifts: FirstShift[] = [],
): Promise<{ eventId: string; shiftIds: string[] }> {
  if (needsLegacyRoad()) return createLegacyEvent(id, event, shifts);
  const { data } = await getDataClient()
    .rpc('create_event_with_shifts', {
      p_event: {
        bubble_id: id,
        event_name: event.eventName,
        start_date: event.startDate,
        end_date: event.endDate,
        time_zone: event.timeZone ?? null,
        entered_in: event.enteredIn ?? null,
        venue: event.venueId ?? null,
        division_visibility: event.division ? [event.division] : null,
        state: event.state ?? null,
        notes: event.notes ?? null,
        project: event.projectId ?? null,
      },
      p_shifts: shifts.map(({ shiftType, startDate, endDate }) => ({
        type: shiftType,
        shift_start_date: startDate,
        shift_end_date: endDate,
      })),
    })
    .throwOnError();
  const { ok, error, event_id, shift_ids } = data as unknown as Refusable & {
    event_id: string;
    shift_ids: string[];
  };
  if (!ok) {
    lookAgainAtVenues();
    throw new Error(error?.message || 'Failed to create event');
  }
  changed('marketplace');
  return { eventId: event_id, shiftIds: shift_ids };
}

/** What the legacy back end has stored so far of each event, by the id that the form gave. */
const begunLegacyEvents = new Map<string, { eventId: string; shiftIds: string[] }>();

/** The legacy back end knows no projects, and makes one record after the other: a second try makes what is missing. */
async function createLegacyEvent(id: string, event: EventCreateInput, shifts: FirstShift[]) {
  const eventFields = {
    'Event Name': event.eventName,
    'Start Date': legacyTime(event.startDate),
    'End Date': legacyTime(event.endDate),
    Venue: event.venueId,
    'Division Visibility': event.division ? [event.division] : undefined,
    Notes: event.notes,
  };
  const made = begunLegacyEvents.get(id) ?? {
    eventId: await writeLegacyRecord('event', eventFields),
    shiftIds: [],
  };
  begunLegacyEvents.set(id, made);
  for (const [index, { shiftType, startDate, endDate }] of shifts.entries()) {
    const shiftFields = {
      Event: made.eventId,
      Type: shiftType,
      'Shift StartDate': legacyTime(startDate),
      'Shift EndDate': legacyTime(endDate),
      Status: 'Unpublished',
    };
    made.shiftIds[index] ??= await writeLegacyRecord('shift', shiftFields);
  }
  if (made.shiftIds.length > 0) await addToLegacyEvent(made.eventId, made.shiftIds);
  changed('marketplace');
  return made;
}

const STILL_REFERRED_TO = '23503';

/** Removes an event without shifts. */
export async function deleteEvent(eventId: string): Promise<void> {
  await removeAgainIfLost(
    () => sendDeletion(eventId),
    () => isStored(eventId),
  );
  changed('marketplace');
}

async function isStored(eventId: string): Promise<boolean> {
  const { data } = await getDataClient().from('events').select('id').eq('bubble_id', eventId).throwOnError();
  return data.length > 0;
}

async function sendDeletion(eventId: string): Promise<void> {
  const { data, error } = await getDataClient()
    .from('events')
    .delete()
    .eq('bubble_id', eventId)
    .select('bubble_id');
  if (error?.code === STILL_REFERRED_TO) {
    throw new Error(
      /"shifts"/.test(`${error.message} ${error.details}`)
        ? 'This event still has shifts. Delete every shift on the event first, then delete the event.'
        : "This event has patient, call or equipment records, or hours, and can't be deleted.",
    );
  }
  if (error) throw error;
  if (data.length === 0) {
    throw new Error("You don't have permission to delete this event, or it no longer exists.");
  }
}
