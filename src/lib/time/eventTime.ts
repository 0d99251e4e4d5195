import {
  formatClocks,
  formatDateShort,
  formatDateTime24Full,
  formatTime24,
  formatTime24WithTz,
  formatTimeRange24,
} from './time24';
import type { TimeValue, Zone } from './zoneTime';

/** The last moment of an event, to find its last day: an event that ends at midnight doesn't reach into the next day. */
export function lastMomentOf(start: TimeValue, end: TimeValue): Date {
  return new Date(Math.max(new Date(start).getTime(), new Date(end).getTime() - 1));
}

/** Such as "Mon, Jan 5, 14:05 EST". */
export function formatEventTime(time: Date, timeZone: Zone): string {
  return timeZone
    ? `${formatDateShort(time, timeZone)}, ${formatTime24WithTz(time, timeZone)}`
    : `${formatDateTime24Full(time)} (Local)`;
}

/** Such as "14:05 EST". */
export function formatEventClock(instant: string, timeZone: Zone): string {
  if (Number.isNaN(Date.parse(instant))) return '—';
  return timeZone ? formatTime24WithTz(instant, timeZone) : `${formatTime24(instant)} (Local)`;
}

/**
 * Such as "18:00 – 02:00 EST". Without a time zone these are the device's clocks: then `local` follows in place of the
 * zone's name.
 */
export function formatEventHours(start: string, end: string, timeZone: Zone, local = ''): string {
  return timeZone ? formatClocks([start, end], timeZone) : formatTimeRange24(start, end) + local;
}
