import { NOT_ON } from '@sentrova/api';

import { instantOf } from '@/lib/time/instants';
import { serverTime } from '@/services/serverClock';

import { mergeShiftForward } from './eventPage';
import { isCurrentShift, isMissedCheckIn } from './phase';
import type { Shift } from './shift';
import { isTooEarlyToCheckIn } from './timing';

export function isOn({ bubbleStatus }: Shift): boolean {
  return !NOT_ON.includes(bubbleStatus ?? '');
}

/**
 * The shift that the provider is engaged in; else the one that runs now; else the next; else one that was left early. A missed
 * check-in gives way to the next shift as soon as that takes check-ins.
 */
export function pickActiveShift(shifts: Shift[], now = serverTime()): Shift | null {
  const offered = shifts.filter(isOn);
  const [next] = shiftsAhead(offered, now);
  const isNextOpen = next !== undefined && !isTooEarlyToCheckIn(next, now);
  const [engaged] = offered
    .filter((shift) => isCurrentShift(shift, now) && !(isNextOpen && isMissedCheckIn(shift, now)))
    .sort(latestFirst('clockInTime', 'enrouteTime', 'startDate'));
  const running = offered.filter((shift) => isRunning(shift, now)).sort(latestFirst('startDate'));
  const picked = engaged ?? running.find(({ status }) => status !== 'checked_out') ?? next ?? running[0];
  return picked ? normalizeShiftFlags(picked, now) : null;
}

/**
 * The shifts to come, and those that have begun without their provider, the earliest first. Drafts and cancelled ones don't
 * count.
 */
export function shiftsAhead(shifts: readonly Shift[], now = serverTime()): Shift[] {
  return shifts
    .filter((shift) => isOn(shift) && (Date.parse(shift.startDate) > now || isAwaited(shift, now)))
    .sort((a, b) => instantOf(a.startDate) - instantOf(b.startDate));
}

/** A shift that is worked is active whatever the clock says, and one that is done is neither active nor ahead. */
export function normalizeShiftFlags(shift: Shift, now = serverTime()): Shift {
  if (shift.status === 'checked_out') return { ...shift, isActive: false, isUpcoming: false };
  if (shift.status === 'checked_in' || isCurrentShift(shift, now)) {
    return { ...shift, isActive: true, isUpcoming: false };
  }
  return { ...shift, isActive: isRunning(shift, now), isUpcoming: Date.parse(shift.startDate) > now };
}

/**
 * The server's version of a shift, but for a check-in that may not have reached the server yet. A check-in that the server
 * has listed before was taken back.
 */
export function settleShift(known: Shift | undefined, fresh: Shift): Shift {
  const isNewToServer =
    known?.status === 'checked_in' && !fresh.clockInTime && known.bubbleStatus !== 'In Progress';
  return isNewToServer ? mergeShiftForward(known, fresh) : fresh;
}

export function isRunning({ startDate, endDate }: Shift, now: number): boolean {
  return Date.parse(startDate) <= now && now <= Date.parse(endDate);
}

/** Whether the shift has begun without its provider, who may still be on an earlier shift. */
function isAwaited(shift: Shift, now: number): boolean {
  return isRunning(shift, now) && (shift.status === 'not_checked_in' || shift.status === 'in_route');
}

/** Sorts by the first of these times that differs. A missing time counts as the oldest. */
function latestFirst(...times: ('clockInTime' | 'enrouteTime' | 'startDate')[]) {
  return (a: Shift, b: Shift) => {
    const gaps = times.map((time) => instantOf(b[time]) - instantOf(a[time]));
    return gaps.find((gap) => gap !== 0) ?? 0;
  };
}
