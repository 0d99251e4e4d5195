import { formatDayLocally } from '@/lib/time/days';
import { formatShortAge } from '@/lib/time/relativeTime';

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

/** A short time for lists of conversations, such as "5m ago". After a week it is the date. */
export function formatRelativeTime(instant: string, now = Date.now()): string {
  if (now - Date.parse(instant) < WEEK_MS) return formatShortAge(instant, now);
  return formatDayLocally(instant, '1/5/2026');
}
