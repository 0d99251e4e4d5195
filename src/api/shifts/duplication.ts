import { isBefore } from '@/lib/time/instants';
import { dayOfLateEnd } from '@/lib/time/time24';
import { utcToZonedWallTime, zonedWallTimeToUtc } from '@/lib/time/zoneTime';
import { inBatches } from '@/services/data/inBatches';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { manyChanged } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';

/** New limits for an event, as its settings take them. */
export interface EventRangePatch {
  start_date?: string;
  end_date?: string;
}

export interface DuplicatePreview {
  /** How many copies would lie outside their event. */
  outOfRangeCount: number;
  /** How many last a day or more, if any do. */
  longCount?: number;
  extensionsByEvent: Record<string, EventRangePatch>;
  eventNamesById: Record<string, string>;
  /** Why the preview could not be made: then nothing should be duplicated. */
  error?: string;
}

interface DuplicateOptions {
  offsetDays?: number;
}

interface CopyOptions extends DuplicateOptions {
  /** From `newCopiesId()`. The same shifts sent again with the same id aren't copied twice. */
  id?: string;
}

const NO_ZONE =
  'Cannot duplicate: this shift’s event has no timezone set. Set the venue state on the event first.';

/** Tells by how much events must grow before these shifts are copied to a later day. */
export async function previewDuplicateRanges(
  shiftIds: string[],
  { offsetDays = 1 }: DuplicateOptions = {},
): Promise<DuplicatePreview> {
  const preview: DuplicatePreview = { outOfRangeCount: 0, extensionsByEvent: {}, eventNamesById: {} };
  if (shiftIds.length === 0) return preview;
  try {
    const shifts = await inBatches(shiftIds, (some) =>
      getDataClient()
        .from('shifts')
        .select('event, shift_start_date, shift_end_date')
        .in('bubble_id', some)
        .throwOnError(),
    );
    const events = await eventFacts(shifts.map(({ event }) => event));
    for (const shift of shifts) {
      const event = events.get(shift.event);
      if (!event) continue;
      const { eventId, eventName, timeZone, startDate, endDate } = event;
      if (!timeZone) {
        throw new Error(`Event "${eventName ?? eventId}" has no timezone set. Set the venue state first.`);
      }
      if (!shift.shift_start_date || !shift.shift_end_date) continue;
      if (dayOfLateEnd(shift.shift_start_date, shift.shift_end_date)) {
        preview.longCount = (preview.longCount ?? 0) + 1;
      }

      const start = moveByDays(shift.shift_start_date, offsetDays, timeZone);
      const end = moveByDays(shift.shift_end_date, offsetDays, timeZone);
      const patch = preview.extensionsByEvent[eventId] ?? {};
      const isEarly = isBefore(start, startDate);
      const isLate = isBefore(endDate, end);
      if (!isEarly && !isLate) continue;
      if (isEarly && !isBefore(patch.start_date, start)) patch.start_date = start;
      if (isLate && !isBefore(end, patch.end_date)) patch.end_date = end;
      preview.outOfRangeCount += 1;
      preview.extensionsByEvent[eventId] = patch;
      preview.eventNamesById[eventId] = eventName ?? '';
    }
    return preview;
  } catch (error) {
    const message = (error as Error).message || 'Preview failed';
    return { outOfRangeCount: 0, extensionsByEvent: {}, eventNamesById: {}, error: message };
  }
}

/** Copies shifts as drafts that nobody works yet, at the same time of the event's day. */
export async function duplicateShifts(
  shiftIds: string[],
  { offsetDays = 1, id = newCopiesId() }: CopyOptions = {},
): Promise<{ success: true; duplicatedIds: string[] } | { success: false; error: string }> {
  if (shiftIds.length === 0) return { success: true, duplicatedIds: [] };
  try {
    const shifts = await inBatches(shiftIds, (some) =>
      getDataClient()
        .from('shifts')
        .select(
          'bubble_id, event, type, shift_start_date, shift_end_date, shift_notes, state_visibility, assigned_facility, mode, tab',
        )
        .in('bubble_id', some)
        .throwOnError(),
    );
    if (shifts.length === 0) throw new Error('No source shifts found');
    const events = await eventFacts(shifts.map(({ event }) => event));
    const copies = shifts.map((shift) => {
      const zone = events.get(shift.event)?.timeZone;
      if (!zone) throw new Error(NO_ZONE);
      return {
        ...shift,
        bubble_id: copyIdOf(id, shiftIds.indexOf(shift.bubble_id)),
        shift_start_date: shift.shift_start_date && moveByDays(shift.shift_start_date, offsetDays, zone),
        shift_end_date: shift.shift_end_date && moveByDays(shift.shift_end_date, offsetDays, zone),
        provider: null,
        status: 'Unpublished',
        sync_source: 'local',
      };
    });
    await sendAgainIfLost(() =>
      getDataClient()
        .from('shifts')
        .upsert(copies, { onConflict: 'bubble_id', ignoreDuplicates: true })
        .throwOnError(),
    );
    return { success: true, duplicatedIds: copies.map(({ bubble_id }) => bubble_id) };
  } catch (error) {
    return { success: false, error: (error as Error).message || 'Duplicate failed' };
  } finally {
    // Also after a failure: only the answer may have been lost.
    manyChanged('marketplace');
  }
}

/** Keeps the time of day where clocks change in between. */
function moveByDays(instant: string, days: number, zone: string): string {
  const wallTime = utcToZonedWallTime(new Date(instant), zone);
  wallTime.setDate(wallTime.getDate() + days);
  return zonedWallTimeToUtc(wallTime, zone).toISOString();
}

/** An id from which the ids of a set of copies are made. */
export function newCopiesId(): string {
  const random = Math.random().toString(36).slice(2, 8).padEnd(6, '0');
  return `mob_${Date.now()}_${random}`;
}

function copyIdOf(id: string, place: number): string {
  const [kind, time, random] = id.split('_');
  return `${kind}_${Number(time) + place}_${random}`;
}
