let monthAndDay: Intl.DateTimeFormat | undefined;

/** "Today", "Yesterday" or "Mar 3". */
export function formatDate(value: string, now = new Date()): string {
  const date = new Date(value);
  const yesterday = new Date(now.getFullYear(), now.getMonth(), now.getDate() - 1);
  if (date.toDateString() === now.toDateString()) return 'Today';
  if (date.toDateString() === yesterday.toDateString()) return 'Yesterday';
  monthAndDay ??= new Intl.DateTimeFormat(undefined, { month: 'short', day: 'numeric' });
  return monthAndDay.format(date);
}
