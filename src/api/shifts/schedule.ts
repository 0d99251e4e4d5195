import { EARLY_OUT_MS, LATE_MS } from '@sentrova/api';

import { serverTime } from '@/services/serverClock';

import type { Shift } from './shift';

type Scheduled = Pick<Shift, 'startDate' | 'endDate'>;

const MINUTE_MS = 60_000;

/** Whole minutes past the start that a check-in has to be explained for, or null. */
export function lateCheckInMinutes({ startDate }: Scheduled, now = serverTime()): number | null {
  const late = now - Date.parse(startDate);
  return late >= LATE_MS ? Math.floor(late / MINUTE_MS) : null;
}

/** Minutes before the end that a check-out may be explained for, or null. */
export function earlyCheckOutMinutes({ endDate }: Scheduled, now = serverTime()): number | null {
  const early = Date.parse(endDate) - now;
  return early > EARLY_OUT_MS ? Math.ceil(early / MINUTE_MS) : null;
}

/** Whoever checks out after the end is asked when they really finished. */
export function isPastCheckOut({ endDate }: Scheduled, leewayMs = 0, now = serverTime()): boolean {
  const past = now - Date.parse(endDate);
  return past > 0 && past >= leewayMs;
}
