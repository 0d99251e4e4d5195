import { LONGEST_WORK_MS } from '@sentrova/api';

import { dateKeyInTz } from '@/lib/time/time24';

import { APPROVED_STATUSES } from './status';
import type { Timesheet } from './timesheet';

const CLOSED: ReadonlySet<string> = new Set([...APPROVED_STATUSES, 'Rejected', 'Discarded']);

/** Whether the hours have no end yet, and still need one. */
export function lacksEnd({ status, timeEnd }: Pick<Timesheet, 'status' | 'timeEnd'>): boolean {
  return !timeEnd && !CLOSED.has(status);
}

/** Whether a clock without a schedule was forgotten, so that the work surely didn't end just now. */
export function isForgotten({ timeStart, scheduledEnd }: Timesheet, now: number): boolean {
  return !scheduledEnd && now - Date.parse(timeStart) > LONGEST_WORK_MS;
}

/** Whether the hours should have ended by now. A clock that runs without a schedule may do so until midnight. */
export function isEndOverdue(entry: Timesheet, now: number): boolean {
  const { status, scheduledEnd, timeStart } = entry;
  if (!lacksEnd(entry)) return false;
  if (scheduledEnd) return now > Date.parse(scheduledEnd);
  return timeStart !== '' && (status !== 'In Progress' || dateKeyInTz(timeStart) !== dateKeyInTz(now));
}
