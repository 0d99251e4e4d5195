import type { Timesheet } from '../../api/timesheets/timesheet';
import { formatDateShort, formatTime24WithTz, formatTimeRange24 } from '../../lib/time/time24';
import { shortZoneNameAt } from '../../lib/time/zoneTime';

import { adminTitleOf } from './adminLooks';
import { OFF_SCHEDULE_FLAGS } from './statusLooks';

export function firstLine(text: string | null | undefined): string {
  return (text ?? '').split('\n')[0]!.trim();
}

/** What was done. Lists that name the event beside it leave it out here. */
export function entryTitle({ type, category, task }: Timesheet): string {
  return type === 'admin' ? firstLine(adminTitleOf({ category, task })) : firstLine(task);
}

/** 14:05 – 16:30 EST: as the clocks at the event showed it, and without an event those of this device. */
export function entryTimes({ timeStart, timeEnd, eventTimeZone }: Timesheet): string {
  if (!timeStart) return timeEnd ? `— – ${formatTime24WithTz(timeEnd, eventTimeZone)}` : '—';
  if (!timeEnd) return formatTime24WithTz(timeStart, eventTimeZone);
  return `${formatTimeRange24(timeStart, timeEnd, eventTimeZone)} ${shortZoneNameAt(timeEnd, eventTimeZone)}`;
}

/** Tue, Mar 4: empty for an entry without any time. */
export function entryDay({ timesheetDate, timeStart, eventTimeZone }: Timesheet): string {
  const moment = timesheetDate || timeStart;
  return moment ? formatDateShort(moment, eventTimeZone) : '';
}

/** What the row of an entry says below a line: the notes of office work and calls, and why a shift went off schedule. */
export function entryNotes({ type, flags, notes }: Timesheet): string {
  if (!notes || type !== 'shift') return notes ?? '';
  if (!flags.some((flag) => OFF_SCHEDULE_FLAGS.includes(flag))) return '';
  const reasons = [...notes.matchAll(/\[((?:Late check-in|Late check-out|Early check-out)[^\]]*)\]/g)];
  return reasons.map(([, reason]) => reason).join(' · ') || notes;
}
