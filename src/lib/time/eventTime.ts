import { formatDateShort, formatDateTime24Full, formatTime24, formatTime24WithTz } from './time24';
import type { Zone } from './zoneTime';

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
