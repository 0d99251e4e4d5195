import { EARLY_OUT_MS, LATE_MS } from '@sentrova/api';

import { serverTime } from '@/services/serverClock';

import type { Shift } from './shift';

type Scheduled = Pick<Shift, 'startDate' | 'endDate'>;

const MINUTE_MS = 60_000;

/** How many minutes late a check-in is, if that must be explained, else null. */
export function lateCheckInMinutes({ startDate }: Scheduled, now = serverTime()): number | null {
  const late = now - Date.parse(startDate);
  return late >= LATE_MS ? Math.floor(late / MINUTE_MS) : null;
}

/** How many minutes early a check-out is, if that may be explained, else null. */
export function earlyCheckOutMinutes({ endDate }: Scheduled, now = serverTime()): number | null {
  const early = Date.parse(endDate) - now;
  return early > EARLY_OUT_MS ? Math.ceil(early / MINUTE_MS) : null;
}

/** Providers who check out after the end are asked when they really finished. */
export function isPastCheckOut({ endDate }: Scheduled, leewayMs = 0, now = serverTime()): boolean {
  const past = now - Date.parse(endDate);
  return past > 0 && past >= leewayMs;
}
