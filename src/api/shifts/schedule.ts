import { serverTime } from '@/services/serverClock';

import type { Shift } from './shift';

type Scheduled = Pick<Shift, 'startDate' | 'endDate'>;

const MINUTE_MS = 60_000;
/** Whole minutes after the start in which nobody has to explain themselves. */
const FREE_MINUTES_AFTER_START = 5;
const FREE_MINUTES_BEFORE_END = 30;

/** Whole minutes past the start that a check-in has to be explained for, or null. */
export function lateCheckInMinutes({ startDate }: Scheduled, now = serverTime()): number | null {
  const minutes = Math.floor((now - Date.parse(startDate)) / MINUTE_MS);
  return minutes > FREE_MINUTES_AFTER_START ? minutes : null;
}

/** Minutes before the end that a check-out may be explained for, or null. */
export function earlyCheckOutMinutes({ endDate }: Scheduled, now = serverTime()): number | null {
  const minutes = -Math.floor((now - Date.parse(endDate)) / MINUTE_MS);
  return minutes > FREE_MINUTES_BEFORE_END ? minutes : null;
}

/** Whoever checks out after the end is asked when they really finished. */
export function isPastCheckOut({ endDate }: Scheduled, leewayMs = 0, now = serverTime()): boolean {
  const past = now - Date.parse(endDate);
  return past > 0 && past >= leewayMs;
}
