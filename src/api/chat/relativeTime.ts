import { formatDayLocally } from '@/lib/time/days';
import { formatShortAge } from '@/lib/time/relativeTime';

const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

/** As short as a list of conversations needs it: 5m ago. After a week the date. */
export function formatRelativeTime(instant: string, now = Date.now()): string {
  if (now - Date.parse(instant) < WEEK_MS) return formatShortAge(instant, now);
  return formatDayLocally(instant, '1/5/2026');
}
