import { formatDateTime24Full, formatTime24, formatTime24WithTz } from './time24';
import { shortZoneNameAt, type Zone } from './zoneTime';

/** Mon, Jan 5, 14:05 EST */
export function formatEventTime(time: Date, timeZone: Zone): string {
  const zoneName = timeZone ? shortZoneNameAt(time, timeZone) : '(Local)';
  return `${formatDateTime24Full(time, timeZone)} ${zoneName}`;
}

/** 14:05 EST */
export function formatEventClock(instant: string, timeZone: Zone): string {
  if (Number.isNaN(Date.parse(instant))) return '—';
  return timeZone ? formatTime24WithTz(instant, timeZone) : `${formatTime24(instant)} (Local)`;
}
