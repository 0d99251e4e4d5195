import { isAuthUuid } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { inBatches, type MaybeId } from '@/services/data/inBatches';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts, type EventFacts } from '../events/facts';

import { findByIds } from './batches';
import { IN_REVIEW } from './status';
import type { Timesheet } from './timesheet';

type Links = Pick<Timesheet, 'sourceShiftId' | 'linkedEventId'>;
type Found = Pick<Timesheet, 'scheduledStart' | 'scheduledEnd' | 'eventName' | 'venueName' | 'eventTimeZone'>;

/** Adds each entry's schedule, event and venue, in a handful of requests however many entries there are. */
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
    const event = events.get(shift?.event || entry.linkedEventId);
    if (event) {
      entry.eventName = event.eventName ?? 'Event';
      entry.venueName = event.venueName;
      entry.eventTimeZone = event.timeZone;
    }
  }
}

/** Adds the questions that reviewers are to ask. A server that doesn't know of questions has none. */
export async function addQuestions(entries: readonly Timesheet[]): Promise<void> {
  const waiting = entries.filter(({ status }) => IN_REVIEW.includes(status));
  const asked = await inBatches(
    waiting.map(({ id }) => id),
    async (some) => {
      const { data, error } = await getDataClient().from('timesheets').select('id, questions').in('id', some);
      if (isUnanswered(error)) throw error;
      return { data: data ?? [] };
    },
  );
  const questions = new Map(asked.map((row) => [row.id, row.questions]));
  for (const entry of waiting) entry.questions = questions.get(entry.id) ?? [];
}

/** Older entries name their shift by its legacy id. Asked for among hosted ids, it would spoil the whole answer. */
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

/** Lists are shown without the events that can't be read. */
export async function findEvents(ids: readonly MaybeId[]): Promise<ReadonlyMap<MaybeId, EventFacts>> {
  try {
    return await eventFacts(ids);
  } catch (error) {
    console.warn('[Timesheets] Incomplete entries:', messageOf(error));
    return new Map();
  }
}
