import { formatDay } from '@/lib/time/days';
import { dateKeyInTz, formatDateShort } from '@/lib/time/time24';
import type { EventActivityAck, EventActivityEntry } from '@/api/dispatch/activityLog';

export type LogLine = { day: string; label: string } | { entry: EventActivityEntry };

export interface LogDay {
  key: string;
  label: string;
  /** The index of the day's heading among the lines. */
  line: number;
}

/** The entries under their days. */
export function toLines(entries: readonly EventActivityEntry[]): { lines: LogLine[]; days: LogDay[] } {
  const lines: LogLine[] = [];
  const days = new Map<string, LogDay>();
  let lastKey: string | undefined;
  for (const entry of entries) {
    const key = dateKeyInTz(entry.logged_at);
    if (key !== lastKey) {
      if (!days.has(key)) days.set(key, { key, label: formatDateShort(entry.logged_at), line: lines.length });
      lines.push({ day: key, label: formatDay(entry.logged_at, 'Monday, January 5, 2026').toUpperCase() });
      lastKey = key;
    }
    lines.push({ entry });
  }
  return { lines, days: [...days.values()] };
}

/** "Jo, Sam and 2 others" */
export function namesOf(acks: readonly EventActivityAck[]): string {
  const names = acks.map(({ user_name: name }) => name ?? '');
  if (names.length <= 2) return names.join(', ');
  return `${names.slice(0, 2).join(', ')} and ${names.length - 2} others`;
}
