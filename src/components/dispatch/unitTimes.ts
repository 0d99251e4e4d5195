import { formatDayLocally } from '@/lib/time/days';
import { formatTime24, formatTimeRange24 } from '@/lib/time/time24';
import { serverTime } from '@/services/serverClock';

/** All times in this file are shown in the phone's own time zone: dispatchers work where the event is. */
type Time = string | null | undefined;

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

const isValid = (time: Time): time is string => !!time && !Number.isNaN(Date.parse(time));

const minutesSince = (time: string, now: number) => Math.floor((now - Date.parse(time)) / MINUTE_MS);

/** The color of the theme that says how far a unit's position can be trusted. */
export function getGpsColor(lastFix: Time, now = serverTime()): 'success' | 'alert' | 'destructive' {
  if (!isValid(lastFix)) return 'destructive';
  const minutes = (now - Date.parse(lastFix)) / MINUTE_MS;
  if (minutes < 5) return 'success';
  return minutes < 30 ? 'alert' : 'destructive';
}

/** Such as "4m" or "2h5m". */
export function formatGpsAge(lastFix: Time, now = serverTime()): string {
  if (!isValid(lastFix) || Date.parse(lastFix) > now) return '--';
  const minutes = minutesSince(lastFix, now);
  if (minutes < 1) return '<1m';
  if (minutes < 60) return `${minutes}m`;
  const rest = minutes % 60;
  return `${Math.floor(minutes / 60)}h${rest ? `${rest}m` : ''}`;
}

/** Such as "4m" or "2h 0m". */
export function formatElapsed(since: Time, now = serverTime()): string {
  if (!isValid(since) || Date.parse(since) > now) return '';
  const minutes = minutesSince(since, now);
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

export function formatShiftEnd(end: Time, now = serverTime()): string {
  return isValid(end) ? `Off ${formatComing(end, now)}` : '';
}

export function formatNextShift(start: Time, now = serverTime()): string {
  return isValid(start) && Date.parse(start) >= now
    ? `Next ${formatComing(start, now)}`
    : 'No upcoming shift';
}

/** Such as "20:00", or "Jan 5 20:00" if that is a day or more away. */
export function formatComing(time: string, now = serverTime()): string {
  const clock = formatTime24(time);
  return Date.parse(time) - now < 24 * HOUR_MS ? clock : `${shortDate(time)} ${clock}`;
}

export function formatCrewShiftTimes(start: Time, end: Time): string {
  if (!isValid(start) || !isValid(end)) return '';
  return `${shortDate(start)} · ${formatTimeRange24(start, end, undefined, '–')}`;
}

const shortDate = (time: string) => formatDayLocally(time, 'Jan 5');
