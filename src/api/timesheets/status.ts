import { dateKeyInTz } from '@/lib/time/time24';

export type TimesheetStatus =
  | 'In Progress'
  | 'Pending'
  | 'Ready to Submit'
  | 'Submitted'
  | 'Approved'
  | 'Exported for Payout'
  | 'Rejected'
  | 'Discarded';

/** What a provider still waits for. */
export const PENDING_STATUSES: ReadonlySet<string> = new Set<TimesheetStatus>([
  'In Progress',
  'Pending',
  'Ready to Submit',
  'Submitted',
]);
export const APPROVED_STATUSES: ReadonlySet<string> = new Set<TimesheetStatus>([
  'Approved',
  'Exported for Payout',
]);

/** What stands in the reviewers' queue. */
export const IN_REVIEW: readonly string[] = ['Pending', 'Ready to Submit', 'Submitted', 'Rejected'];

/** Whether a reviewer can decide on hours with this status: they can't on running hours. */
export function isPendingStatus(status: string): boolean {
  return status !== 'In Progress' && PENDING_STATUSES.has(status);
}

export interface DaySummary {
  /** YYYY-MM-DD where the event is. */
  date: string;
  pending: number;
  approved: number;
}

export interface WeekSummary {
  approvedCount: number;
  days: DaySummary[];
}

interface Dated {
  timesheetDate: string | null;
  status: string;
  eventTimeZone: string | null;
}

/** Counts for the provider: hours that are paid out count as approved. */
export function computeDaySummary(entries: readonly (Dated & { timeStart: string })[]): DaySummary[] {
  return countByDay(
    entries,
    ({ timesheetDate, timeStart }) => timesheetDate || timeStart,
    (status) => APPROVED_STATUSES.has(status),
  );
}

/** Counts for reviewers: hours that are paid out no longer concern them. */
export function computeWeekSummary(rows: readonly Dated[]): WeekSummary {
  const isApproved = (status: string) => status === 'Approved';
  const days = countByDay(rows, ({ timesheetDate }) => timesheetDate, isApproved);
  return { approvedCount: days.reduce((sum, { approved }) => sum + approved, 0), days };
}

function countByDay<Entry extends Dated>(
  entries: readonly Entry[],
  momentOf: (entry: Entry) => string | null,
  isApproved: (status: string) => boolean,
): DaySummary[] {
  const days = new Map<string, DaySummary>();
  for (const entry of entries) {
    const moment = momentOf(entry);
    if (!moment) continue;
    const date = dateKeyInTz(moment, entry.eventTimeZone);
    const day = days.get(date) ?? { date, pending: 0, approved: 0 };
    days.set(date, day);
    if (PENDING_STATUSES.has(entry.status)) day.pending++;
    if (isApproved(entry.status)) day.approved++;
  }
  return [...days.values()];
}
