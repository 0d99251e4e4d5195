import {
  formatClocks,
  formatDateShort,
  formatDateTime24Full,
  formatTime24,
  formatTime24WithTz,
  formatTimeRange24,
} from './time24';
import type { TimeValue, Zone } from './zoneTime';

/** For the name of an event's last day: one that ends at midnight has no part in the day that begins then. */
export function lastMomentOf(start: TimeValue, end: TimeValue): Date {
  return new Date(Math.max(new Date(start).getTime(), new Date(end).getTime() - 1));
}

/** Mon, Jan 5, 14:05 EST */
export function formatEventTime(time: Date, timeZone: Zone): string {
  return timeZone
    ? `${formatDateShort(time, timeZone)}, ${formatTime24WithTz(time, timeZone)}`
    : `${formatDateTime24Full(time)} (Local)`;
}

/** 14:05 EST */
export function formatEventClock(instant: string, timeZone: Zone): string {
  if (Number.isNaN(Date.parse(instant))) return '—';
  return timeZone ? formatTime24WithTz(instant, timeZone) : `${formatTime24(instant)} (Local)`;
}

/** 18:00 – 02:00 EST. By the device's clock the zone goes without saying, unless `local` tells. */
export function formatEventHours(start: string, end: string, timeZone: Zone, local = ''): string {
  return timeZone ? formatClocks([start, end], timeZone) : formatTimeRange24(start, end) + local;
}
