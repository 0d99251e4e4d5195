import type { EventActivityAck, EventActivityEntry } from '@/api/dispatch/activityLog';

/** In the phone's time zone. */
const inEnglish = (time: string, format: Intl.DateTimeFormatOptions) =>
  new Date(time).toLocaleDateString('en-US', format);

const toDateKey = (time: string) => inEnglish(time, { year: 'numeric', month: '2-digit', day: '2-digit' });

/** TUESDAY, MARCH 4, 2025 */
const toDateSeparatorLabel = (time: string) =>
  inEnglish(time, { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' }).toUpperCase();

/** Tue, Mar 4 */
const toDateLabel = (time: string) => inEnglish(time, { weekday: 'short', month: 'short', day: 'numeric' });

export type LogLine = { day: string; label: string } | { entry: EventActivityEntry };

export interface LogDay {
  key: string;
  label: string;
  /** Where its heading stands among the lines. */
  line: number;
}

/** The entries under their days. */
export function toLines(entries: readonly EventActivityEntry[]): { lines: LogLine[]; days: LogDay[] } {
  const lines: LogLine[] = [];
  const days = new Map<string, LogDay>();
  let lastKey: string | undefined;
  for (const entry of entries) {
    const key = toDateKey(entry.logged_at);
    if (key !== lastKey) {
      if (!days.has(key)) days.set(key, { key, label: toDateLabel(entry.logged_at), line: lines.length });
      lines.push({ day: key, label: toDateSeparatorLabel(entry.logged_at) });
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
