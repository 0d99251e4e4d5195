import { isAuthUuid } from '@/lib/ids';
import { explainError, messageOf } from '@/lib/text/errorText';
import { getDataClient } from '@/services/supabaseData';

import type { Shift } from '../shifts/shift';
import { resolveShiftTimesheet } from './offTime';

/** What a screen needs to ask a provider when they really finished. */
export async function missedCheckOutOf({ shiftId, startDate, endDate, clockInTime, timeZone }: Shift) {
  return {
    timesheetId: await resolveShiftTimesheet(shiftId),
    scheduledEnd: endDate,
    checkInTime: clockInTime ?? startDate,
    eventTimeZone: timeZone,
  };
}

export type MissedCheckOut = Awaited<ReturnType<typeof missedCheckOutOf>>;

/** A shift whose hours are in, but whose wrap-up is still missing. */
export interface MissingWrapUp {
  shiftId: string;
  eventId: string | undefined;
}

/** Looks for a missing wrap-up after an unusual check-out. Never throws: the hours are in, whatever this returns. */
export async function findMissingWrapUp(
  by: { timesheetId: string } | { shiftId: string },
): Promise<MissingWrapUp | null> {
  const client = getDataClient();
  try {
    const named = 'shiftId' in by ? by.shiftId : await sourceOf(by.timesheetId);
    if (!named) return null;
    const { data: shift } = await client
      .from('shifts')
      .select('bubble_id, event, requires_wrap_up, wrap_up_completed')
      .eq(isAuthUuid(named) ? 'id' : 'bubble_id', named)
      .maybeSingle()
      .throwOnError();
    if (!shift?.requires_wrap_up || shift.wrap_up_completed) return null;
    return { shiftId: shift.bubble_id, eventId: shift.event ?? undefined };
  } catch {
    return null;
  }
}

async function sourceOf(timesheetId: string): Promise<string | null> {
  const { data } = await getDataClient()
    .from('timesheets')
    .select('source_shift')
    .eq('id', timesheetId)
    .maybeSingle()
    .throwOnError();
  return data?.source_shift ?? null;
}

/** Providers who finished past the scheduled end give a reason. */
export function isPastEnd(offTime: Date, scheduledEnd: string): boolean {
  return offTime.getTime() > Date.parse(scheduledEnd);
}

/** Why nobody can have finished at this time, or null. */
export function offTimeProblem(offTime: Date, checkInTime: string, now: number): string | null {
  if (offTime.getTime() <= Date.parse(checkInTime)) return 'Off-time must be after your check-in time.';
  return offTime.getTime() > now ? 'Off-time cannot be in the future.' : null;
}

const ALREADY_CLOSED =
  'This timesheet was already closed somewhere else. Pull to refresh on the previous screen and try again if needed.';

/** What people read about a refusal, by a part of the server's message. */
const REFUSALS: readonly [part: string, title: string, message?: string][] = [
  ['already has an end time', 'Already Checked Out', ALREADY_CLOSED],
  ['reason is required', 'Reason Required'],
  ['in the future', 'Invalid Off-Time'],
  ['later than', 'Off-Time Too Late'],
  ['Permission denied', 'Permission Denied'],
  ['after check-in', 'Invalid Off-Time'],
];

export function explainOffTimeFailure(error: unknown): { title: string; message: string } {
  const said = messageOf(error);
  const [, title, message] = REFUSALS.find(([part]) => said.includes(part)) ?? [];
  if (title) return { title, message: message ?? said };
  return { title: 'Error', message: explainError(error, 'Could not save. Please try again.') };
}
