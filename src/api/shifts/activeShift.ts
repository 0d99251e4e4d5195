import { instantOf } from '../../lib/instants';

import { isCurrentShift, isEngagementExpired } from './phase';
import type { Shift } from './shift';

/** Shifts that nobody is to work: drafts and those that were called off. */
const NOT_ON = ['Pending', 'Unpublished', 'Cancelled'];

export function isOn({ bubbleStatus }: Shift): boolean {
  return !NOT_ON.includes(bubbleStatus ?? '');
}

/**
 * What a refresh makes the active shift. The server answered with one or with null; undefined means that it couldn't be
 * asked, and the phone goes by what it knows.
 */
export function settleActiveShift(
  answer: Shift | null | undefined,
  known: Shift | null,
  shifts: Shift[],
): Shift | null {
  if (answer && !isEngagementExpired(answer)) {
    const listed = shifts.find(
      ({ shiftId, status }) => shiftId === answer.shiftId && status === answer.status,
    );
    // Some fields, such as the announced arrival, are known only here.
    const own = known?.shiftId === answer.shiftId ? known : null;
    const { isActive, isUpcoming } = answer;
    return normalizeShiftFlags({ ...own, ...(listed ?? answer), isActive, isUpcoming });
  }
  if (answer === undefined && known) {
    return pickActiveShift([known, ...shifts.filter(({ shiftId }) => shiftId !== known.shiftId)]);
  }
  return pickActiveShift(shifts);
}

/** The shift that the provider is engaged in; else the one that runs now; else the next. */
export function pickActiveShift(shifts: Shift[], now = Date.now()): Shift | null {
  const offered = shifts.filter(isOn);
  const [engaged] = offered
    .filter((shift) => isCurrentShift(shift, now))
    .sort(latestFirst('clockInTime', 'enrouteTime', 'startDate'));
  const [running] = offered
    .filter(({ startDate, endDate }) => Date.parse(startDate) <= now && now <= Date.parse(endDate))
    .sort(latestFirst('startDate'));
  const current = engaged ?? running;
  if (current) return normalizeShiftFlags({ ...current, isActive: true, isUpcoming: false });

  const [next] = shiftsAhead(offered, now);
  return next ? normalizeShiftFlags({ ...next, isActive: false, isUpcoming: true }) : null;
}

/** Those that nobody has called off, the earliest first. */
export function shiftsAhead(shifts: Shift[], now = Date.now()): Shift[] {
  return shifts
    .filter((shift) => isOn(shift) && Date.parse(shift.startDate) > now)
    .sort((a, b) => instantOf(a.startDate) - instantOf(b.startDate));
}

/** A shift that is worked is active whatever the clock says, and one that is done is neither active nor ahead. */
export function normalizeShiftFlags(shift: Shift): Shift {
  if (shift.status === 'checked_in') return { ...shift, isActive: true, isUpcoming: false };
  if (shift.status === 'checked_out') return { ...shift, isActive: false, isUpcoming: false };
  return shift;
}

/** By the first of these times that differs; a missing one counts as the oldest. */
function latestFirst(...times: ('clockInTime' | 'enrouteTime' | 'startDate')[]) {
  return (a: Shift, b: Shift) => {
    const gaps = times.map((time) => instantOf(b[time]) - instantOf(a[time]));
    return gaps.find((gap) => gap !== 0) ?? 0;
  };
}
