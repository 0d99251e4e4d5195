import { formatDuration } from '@/api/timesheets/duration';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { onceFor } from '@/lib/state/onceFor';
import { formatClocks, formatDateShort } from '@/lib/time/time24';

import { adminTitleOf } from './adminLooks';
import { OFF_SCHEDULE_FLAGS, statusLookOf } from './statusLooks';

export function firstLine(text: string | null | undefined): string {
  return (text ?? '').split('\n')[0]!.trim();
}

/** What was done in an entry. The event is left out, since lists name it beside this. */
export function entryTitle({ type, category, task }: Timesheet): string {
  return type === 'admin' ? firstLine(adminTitleOf({ category, task })) : firstLine(task);
}

export const entryTimes = onceFor(({ timeStart, timeEnd, eventTimeZone }: Timesheet) =>
  formatClocks(timeEnd ? [timeStart, timeEnd] : [timeStart], eventTimeZone),
);

/** Such as "Tue, Mar 4". Empty for an entry without any time. */
export const entryDay = onceFor(({ timesheetDate, timeStart, eventTimeZone }: Timesheet) => {
  const moment = timesheetDate || timeStart;
  return moment ? formatDateShort(moment, eventTimeZone) : '';
});

/** What a screen reader adds to the name of an entry: when it was, how long, and how it stands. */
export function entryHint(entry: Timesheet, status: string = entry.status): string {
  const length = entry.durationSeconds > 0 && formatDuration(entry.durationSeconds);
  const times = entry.timeStart !== '' && entryTimes(entry);
  return [entryDay(entry), times, length, statusLookOf(status).label].filter(Boolean).join(', ');
}

/** What the row of an entry says below a line: the notes of office work and calls, and why a shift went off schedule. */
export function entryNotes({ type, flags, notes }: Timesheet): string {
  if (!notes || type !== 'shift') return notes ?? '';
  if (!flags.some((flag) => OFF_SCHEDULE_FLAGS.includes(flag))) return '';
  const reasons = [...notes.matchAll(/\[((?:Late check-in|Late check-out|Early check-out)[^\]]*)\]/g)];
  return reasons.map(([, reason]) => reason).join(' · ') || notes;
}
