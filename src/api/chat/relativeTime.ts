import { formatDayLocally } from '@/lib/time/days';

const MINUTE_MS = 60_000;

/** As short as a list of conversations needs it: 5m ago. After a week the date. */
export function formatRelativeTime(instant: string, now = Date.now()): string {
  const minutes = Math.floor((now - Date.parse(instant)) / MINUTE_MS);
  if (minutes < 1) return 'just now';
  if (minutes < 60) return `${minutes}m ago`;
  const hours = Math.floor(minutes / 60);
  if (hours < 24) return `${hours}h ago`;
  const days = Math.floor(hours / 24);
  return days < 7 ? `${days}d ago` : formatDayLocally(instant, '1/5/2026');
}
