import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { dayHeading } from '@/lib/time/dayHeading';
import { formatDayLocally } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';

const MINUTE_MS = 60_000;
const WEEK_MS = 7 * 24 * 60 * MINUTE_MS;

/** When a message came, as lists show it: "14:05", "Yesterday", "Mon" or "Jan 5". */
export function formatSmsTime(instant: string, now: number): string {
  const day = dayHeading(instant, undefined, now);
  if (day === 'Today') return formatTime24(instant);
  if (day === 'Yesterday') return day;
  const isThisWeek = now - Date.parse(instant) < WEEK_MS;
  return isThisWeek ? day.slice(0, 3) : formatDayLocally(instant, 'Jan 5');
}

/** Such as "2d left". */
export function formatSnoozeRemaining(until: string, now: number): string {
  const minutes = Math.floor((Date.parse(until) - now) / MINUTE_MS);
  if (minutes < 0) return 'Expired';
  if (minutes < 60) return `${minutes}m left`;
  const hours = Math.floor(minutes / 60);
  return hours < 24 ? `${hours}h left` : `${Math.floor(hours / 24)}d left`;
}

/** The name of the person to whom a number belongs or, if nobody knows it, the number. */
export function nameOfPhone(
  phone: string,
  contact: { displayName: string | null } | null | undefined,
): string {
  return contact?.displayName || formatPhoneNumber(phone);
}
