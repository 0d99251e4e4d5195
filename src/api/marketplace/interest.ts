import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { placesOfEvents } from './places';
import type { ResponseState } from './responses';

// Where a function returns a number, it is how many shifts took the answer.

interface Pool {
  /** The shifts' row ids. */
  poolShiftIds: string[];
}

/** The times that the provider saw. If the shifts were moved since, the answer fails. */
export interface SeenTimes {
  startDate?: string | null;
  endDate?: string | null;
}

/** Puts the provider among the bidders, whatever they answered before. */
export function setShiftInterestGroup({ poolShiftIds, ...seen }: Pool & SeenTimes): Promise<number> {
  return answer('express_interest_group', poolShiftIds, { seen });
}

export function declineShiftGroup({
  poolShiftIds,
  state,
}: Pool & { state: 'not_interested' }): Promise<number> {
  return answer('decline_shift_group', poolShiftIds, { state });
}

/** Also blocks the shifts' hours in the provider's availability. */
export function markUnavailableForShifts({ poolShiftIds, ...seen }: Pool & SeenTimes): Promise<number> {
  return answer('mark_unavailable_for_shifts', poolShiftIds, { seen });
}

/** Takes answers back, and frees the time that only they have blocked. */
export function clearShiftResponses({ shiftIds }: { shiftIds: string[] }): Promise<number> {
  return answer('clear_shift_response', shiftIds);
}

/** The provider still wants these shifts at their new times. */
export function reaffirmInterestGroup({
  shiftIds,
  ...seen
}: { shiftIds: string[] } & SeenTimes): Promise<number> {
  return answer('reaffirm_interest_group', shiftIds, { seen });
}

/** Answers one shift or all of a pool. */
export function answerShifts(
  poolShiftIds: string[],
  state: ResponseState,
  { startDate, endDate }: SeenTimes = {},
): Promise<number> {
  if (state === 'interested') return setShiftInterestGroup({ poolShiftIds, startDate, endDate });
  if (state === 'not_available') return markUnavailableForShifts({ poolShiftIds, startDate, endDate });
  return declineShiftGroup({ poolShiftIds, state });
}

export async function setShiftInterest({
  shiftId,
  state,
  ...seen
}: SeenTimes & { shiftId: string; shiftBubbleId?: string; state: ResponseState }): Promise<void> {
  if ((await answerShifts([shiftId], state, seen)) === 0) throw new Error('This shift is no longer open.');
}

type Answer =
  | 'express_interest_group'
  | 'decline_shift_group'
  | 'mark_unavailable_for_shifts'
  | 'clear_shift_response'
  | 'reaffirm_interest_group';

async function answer(
  procedure: Answer,
  shiftIds: string[],
  { state, seen }: { state?: ResponseState; seen?: SeenTimes } = {},
): Promise<number> {
  if (shiftIds.length === 0) return 0;
  try {
    return await sendAgainIfLost(async (isAgain) => {
      const call = getDataClient().rpc(procedure, {
        p_shift_ids: shiftIds,
        ...(state && { p_state: state }),
      });
      if (seen?.startDate) call.setHeader('if-match', `"${seen.startDate}/${seen.endDate}"`);
      const { data: taken } = await call.throwOnError();
      // If the first attempt arrived without an answer, the second finds nothing left to take back.
      const isTakenBack = procedure === 'clear_shift_response' && taken === 0 && isAgain;
      return isTakenBack ? shiftIds.length : taken;
    });
  } finally {
    // Even after a failure: the answer may have been stored, or the shifts may have been moved.
    changed('marketplace');
  }
}

export interface SimilarOpenShift {
  shiftId: string;
  shiftBubbleId: string;
  eventBubbleId: string;
  eventName: string | null;
  venueName: string | null;
  eventTimeZone: string | null;
  startDate: string;
  endDate: string;
  type: string;
  interestedCount: number;
}

/** Other open shifts for providers who want this one. Takes the shift's row id. */
export async function fetchSimilarOpenShifts(sourceShiftId: string, limit = 5): Promise<SimilarOpenShift[]> {
  const { data } = await getDataClient()
    .rpc('similar_open_shifts', { p_source_shift_id: sourceShiftId, p_lim: limit })
    .throwOnError();
  const placeOf = await placesOfEvents(data.map(({ event }) => event));
  return data.map((row) => {
    const { eventName, venueName, timeZone } = placeOf(row.event);
    return {
      shiftId: row.id,
      shiftBubbleId: row.bubble_id,
      eventBubbleId: row.event,
      eventName,
      venueName,
      eventTimeZone: timeZone,
      startDate: row.shift_start_date,
      endDate: row.shift_end_date,
      type: row.type ?? '',
      interestedCount: row.interested_count ?? 0,
    };
  });
}

/** How many providers want each of these shifts, by their row ids. */
export async function fetchInterestedCounts(shiftIds: string[]): Promise<Map<string, number>> {
  const client = getDataClient();
  const counts = await Promise.all(
    shiftIds.map(async (id) => {
      const { data } = await client.rpc('shift_interest_count', { p_shift_id: id }).throwOnError();
      return [id, data] as const;
    }),
  );
  return new Map(counts);
}

/** A shift that was moved after the provider had asked for it. */
export interface PendingReaffirmation {
  shiftId: string;
  shiftBubbleId: string;
  eventName: string | null;
  venueName: string | null;
  eventTimeZone: string | null;
  oldStart: string | null;
  oldEnd: string | null;
  newStart: string | null;
  newEnd: string | null;
  reaffirmRequiredAt: string;
}

export async function fetchMyReaffirmationPending(): Promise<PendingReaffirmation[]> {
  const { data } = await getDataClient().rpc('reaffirmation_pending_for_me').throwOnError();
  return data.map((row) => ({
    shiftId: row.shift_id,
    shiftBubbleId: row.shift_bubble_id,
    eventName: row.event_name,
    venueName: row.venue_name,
    eventTimeZone: row.time_zone,
    oldStart: row.old_start,
    oldEnd: row.old_end,
    newStart: row.new_start,
    newEnd: row.new_end,
    reaffirmRequiredAt: row.reaffirm_required_at,
  }));
}
