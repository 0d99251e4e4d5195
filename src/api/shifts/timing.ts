import { EARLY_CHECKIN_CEILING_MS, EARLY_IN_MS, EARLY_OUT_MS, ON_MY_WAY_LEAD_MS } from '@sentrova/api';

import { countOf } from '@/lib/text/countOf';
import { serverTime } from '@/services/serverClock';

import type { Shift } from './shift';

type TimedShift = Partial<
  Pick<Shift, 'startDate' | 'endDate' | 'status' | 'confirmed' | 'eventConfirmationWindowHours'>
>;

export type ConfirmationUrgency = 'none' | 'low' | 'medium' | 'high';

export interface ShiftActionVisibility {
  showConfirm: boolean;
  showOnMyWay: boolean;
  showCheckIn: boolean;
  showCheckOut: boolean;
  showGetDirections: boolean;
}

const MINUTE_MS = 60 * 1000;
const HOUR_MS = 60 * MINUTE_MS;

const DEFAULT_CONFIRMATION_WINDOW_HOURS = 48;
const CONFIRM_ALERT_MS = 24 * HOUR_MS;

// Components pass `now` from `useServerNow` to these functions: what is drawn is kept for as long as no argument changes.

/** Infinite without a start. For a start that can't be read it is NaN, which is neither near nor far. */
export function getMsUntilShiftStart({ startDate }: TimedShift, now = serverTime()): number {
  return msUntil(startDate, now);
}

export function getHoursUntilShiftStart(shift: TimedShift, now = serverTime()): number {
  return getMsUntilShiftStart(shift, now) / HOUR_MS;
}

export function getMinutesUntilShiftStart(shift: TimedShift, now = serverTime()): number {
  return getMsUntilShiftStart(shift, now) / MINUTE_MS;
}

function msUntil(instant: string | undefined, now: number): number {
  return instant ? Date.parse(instant) - now : Infinity;
}

export function isConfirmWindowOpen(shift: TimedShift, now = serverTime()): boolean {
  return awaitsConfirmation(shift, confirmationWindowHours(shift) * HOUR_MS, now);
}

export function isConfirmAlertRequired(shift: TimedShift, now = serverTime()): boolean {
  return awaitsConfirmation(shift, CONFIRM_ALERT_MS, now);
}

/** Whether the shift starts within this time and the provider has neither confirmed nor set out. */
function awaitsConfirmation(shift: TimedShift, withinMs: number, now: number): boolean {
  const isAhead = !shift.status || shift.status === 'not_checked_in';
  const untilStart = getMsUntilShiftStart(shift, now);
  return !shift.confirmed && isAhead && untilStart > 0 && untilStart <= withinMs;
}

function confirmationWindowHours({ eventConfirmationWindowHours }: TimedShift): number {
  return eventConfirmationWindowHours ?? DEFAULT_CONFIRMATION_WINDOW_HOURS;
}

/** When confirming will open. Null once it has, or if the shift is confirmed. */
export function getPreConfirmLabel(shift: TimedShift, now = serverTime()): string | null {
  const hours = confirmationWindowHours(shift);
  if (shift.confirmed || getMsUntilShiftStart(shift, now) <= hours * HOUR_MS || hasShiftStarted(shift, now))
    return null;
  return hours < 24 ? `Confirm ${hours}h before` : `Confirm ${countOf(Math.floor(hours / 24), 'day')} before`;
}

export function getConfirmationAlertMessage(shift: TimedShift, now = serverTime()): string {
  const hours = Math.floor(getHoursUntilShiftStart(shift, now));
  const startsIn = (time: string) => `Your shift starts in ${time}. Please confirm your attendance.`;
  if (hours < 1) return startsIn(countOf(Math.floor(getMinutesUntilShiftStart(shift, now)), 'minute'));
  if (hours < 24) return startsIn(countOf(hours, 'hour'));
  return 'Please confirm your attendance for your upcoming shift.';
}

export function getConfirmationUrgency(shift: TimedShift, now = serverTime()): ConfirmationUrgency {
  const hours = getHoursUntilShiftStart(shift, now);
  if (shift.confirmed || hours <= 0) return 'none';
  if (hours <= 2) return 'high';
  if (hours <= 24) return 'medium';
  return hours <= 72 ? 'low' : 'none';
}

/** Stays true after the start: late providers are on the way too. */
export function canMarkEnRoute(shift: TimedShift, now = serverTime()): boolean {
  return getMsUntilShiftStart(shift, now) <= ON_MY_WAY_LEAD_MS;
}

export function getOnMyWayLockLabel(): string {
  return `Available ${Math.round(ON_MY_WAY_LEAD_MS / HOUR_MS)}h before start`;
}

export function isTooEarlyToCheckIn(shift: TimedShift, now = serverTime()): boolean {
  return Boolean(shift.startDate) && getMsUntilShiftStart(shift, now) > EARLY_CHECKIN_CEILING_MS;
}

export function hasShiftStarted(shift: TimedShift, now = serverTime()): boolean {
  return getMsUntilShiftStart(shift, now) <= 0;
}

const NO_ACTIONS: ShiftActionVisibility = {
  showConfirm: false,
  showOnMyWay: false,
  showCheckIn: false,
  showCheckOut: false,
  showGetDirections: false,
};

export function getActionButtonVisibility(shift: TimedShift, now = serverTime()): ShiftActionVisibility {
  switch (shift.status) {
    case 'checked_out':
      return NO_ACTIONS;
    case 'checked_in':
      return { ...NO_ACTIONS, showCheckOut: msUntil(shift.endDate, now) <= EARLY_OUT_MS };
    case 'in_route':
      return { ...NO_ACTIONS, showCheckIn: true, showGetDirections: true };
    default:
      return {
        ...NO_ACTIONS,
        showConfirm: isConfirmWindowOpen(shift, now),
        showOnMyWay: canMarkEnRoute(shift, now),
        showCheckIn: getMsUntilShiftStart(shift, now) <= EARLY_IN_MS,
      };
  }
}
