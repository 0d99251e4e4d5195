import { formatDayLocally } from '@/lib/time/days';

/** "Today", "Yesterday" or "Mar 3". */
export function formatDate(value: string, now = new Date()): string {
  const date = new Date(value);
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (date.toDateString() === now.toDateString()) return 'Today';
  if (date.toDateString() === yesterday.toDateString()) return 'Yesterday';
  return formatDayLocally(date, 'Jan 5');
}
