import { secondsOf } from '@/api/timesheets/duration';
import { APPROVED_STATUSES, PENDING_STATUSES } from '@/api/timesheets/status';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { entryDay, entryTimes, entryTitle, firstLine } from '@/components/timesheets/entryTexts';
import { dateKeyInTz } from '@/lib/time/time24';

export function summarize(entries: readonly Timesheet[]) {
  const countOf = (statuses: ReadonlySet<string>) =>
    entries.filter(({ status }) => statuses.has(status)).length;
  return {
    totalSeconds: secondsOf(entries),
    approvedCount: countOf(APPROVED_STATUSES),
    pendingCount: countOf(PENDING_STATUSES),
    entryCount: entries.length,
  };
}

/** The entry's title: for a shift the event's name, if it is known. */
export function titleOf(entry: Timesheet): string {
  return (entry.type === 'shift' && firstLine(entry.eventName)) || entryTitle(entry);
}

/**
 * The entry's times. The day is added if the event's clocks show another day than the one under which the entry is listed.
 */
export function timesInList(entry: Timesheet): string {
  const { timesheetDate, timeStart, eventTimeZone } = entry;
  const times = entryTimes(entry);
  const isOtherDay =
    timeStart && dateKeyInTz(timeStart, eventTimeZone) !== dateKeyInTz(timesheetDate || timeStart);
  return isOtherDay ? `${entryDay({ ...entry, timesheetDate: null })}, ${times}` : times;
}
