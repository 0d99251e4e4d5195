import { dateKeyInTz, formatDateShort } from './time24';
import { formatInTz, type TimeValue, type Zone } from './zoneTime';

const MINUTE_MS = 60 * 1000;
const DAY_MS = 24 * 60 * MINUTE_MS;

/** Puts the day before a time of day, unless that is today: "14:05", "Yesterday, 14:05". */
export function withDay(clock: string, value: TimeValue, zone: Zone, now: number): string {
  const day = dayHeading(value, zone, now);
  return day === 'Today' ? clock : `${day}, ${clock}`;
}

/**
 * What stands above the entries of a day: "Today", "Tomorrow", "Yesterday", "Mon, Jan 5", "Mon, Jan 5, 2026". Screens pass
 * `now` from `useServerNow`. That may be a minute old, so a value that is less than a minute ahead is of today.
 */
export function dayHeading(value: TimeValue, zone: Zone, now: number): string {
  const ahead = new Date(value).getTime() - now;
  const day = dateKeyInTz(value, zone);
  const today = ahead > 0 && ahead < MINUTE_MS ? day : dateKeyInTz(now, zone);
  const days = (Date.parse(day) - Date.parse(today)) / DAY_MS;
  if (days === 0) return 'Today';
  if (days === 1) return 'Tomorrow';
  if (days === -1) return 'Yesterday';
  const isThisYear = day.slice(0, 4) === today.slice(0, 4);
  return isThisYear
    ? formatDateShort(value, zone)
    : formatInTz(new Date(value), zone, {
        weekday: 'short',
        month: 'short',
        day: 'numeric',
        year: 'numeric',
      });
}
