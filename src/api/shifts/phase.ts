/*
 * Works out from a shift's times, not from its status, where its provider stands. The phase comes
 * first; the other checks combine it with a grace period after the end, past which a shift no
 * longer counts as current. They take the same "now", so that one decision rests on one moment.
 */
import { SHIFT_ENGAGEMENT_GRACE_MS } from '@sentrova/api';

import { instantOf } from '@/lib/time/instants';
import { serverTime } from '@/services/serverClock';

import type { Shift } from './shift';

export type ShiftPhase = 'upcoming' | 'in_progress' | 'working' | 'missed_check_in' | 'done';

type PhaseFields = Partial<
  Pick<Shift, 'endDate' | 'clockInTime' | 'clockOutTime' | 'enrouteTime' | 'lastExtendedAt'>
>;

/**
 * A shift stays upcoming until its provider sets out or clocks in, so only providers who were on the way can miss a
 * check-in.
 */
export function getShiftPhase(shift: PhaseFields, now = serverTime()): ShiftPhase {
  // The order matters: a finished shift still has its clock-in, and a running one may still have
  // its enrouteTime.
  if (shift.clockOutTime) return 'done';
  if (shift.clockInTime) return 'working';
  if (!shift.enrouteTime) return 'upcoming';
  return now > endOf(shift) ? 'missed_check_in' : 'in_progress';
}

export function isEngagementExpired(shift: PhaseFields, now = serverTime()): boolean {
  const isEngaged = !shift.clockOutTime && Boolean(shift.clockInTime || shift.enrouteTime);
  return isEngaged && isPastGrace(shift, now);
}

export function isPastGrace(shift: PhaseFields, now = serverTime()): boolean {
  // The later of scheduled end and last extension counts. Without a readable end the difference is
  // -Infinity, so the grace never runs out.
  return now - Math.max(endOf(shift), instantOf(shift.lastExtendedAt)) > SHIFT_ENGAGEMENT_GRACE_MS;
}

export function isCurrentShift(shift: PhaseFields, now = serverTime()): boolean {
  const phase = getShiftPhase(shift, now);
  // A missed check-in stays current until the grace is over.
  return phase !== 'upcoming' && phase !== 'done' && !isEngagementExpired(shift, now);
}

export function isMissedCheckIn(shift: PhaseFields, now = serverTime()): boolean {
  return getShiftPhase(shift, now) === 'missed_check_in';
}

/** A shift without a readable end never ends. */
function endOf({ endDate }: PhaseFields): number {
  const end = Date.parse(endDate ?? '');
  return Number.isNaN(end) ? Infinity : end;
}
