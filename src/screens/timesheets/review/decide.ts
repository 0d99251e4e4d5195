import type { ReviewGroup, ReviewWeek } from '@/api/timesheets/queries';
import {
  approveAllForProvider,
  approveTimesheet,
  rejectAll,
  rejectEntry,
  type Refusal,
} from '@/api/timesheets/review';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';
import { queries, type Read } from '@/services/data/reads';

import { describeRefusals, pendingOf, withDecision } from './reviewQueue';

/** The week that shows: what is decided shows in it at once. */
type Week = Read<ReviewWeek>;
type Verdict = 'Approved' | 'Rejected';

/** These answer whether anything was decided. If not, the question stays open for another try. */
export const approve = (week: Week, { id }: Timesheet) =>
  attempt(() => approveTimesheet(id), {
    failureTitle: 'Error',
    failureMessage: 'Could not approve the timesheet. Please try again.',
    then: () => show(week, [id], 'Approved'),
  });

export const reject = (week: Week, entry: Timesheet, reason: string) =>
  attempt(() => rejectEntry(entry, reason), {
    failureTitle: 'Error',
    failureMessage: 'Could not reject the timesheet. Please try again.',
    then: () => show(week, [entry.id], 'Rejected'),
  });

export async function approveAll(week: Week, { entries }: ReviewGroup): Promise<boolean> {
  const pending = pendingOf(entries);
  return tell(week, pending, 'Approved', await approveAllForProvider(pending.map(({ id }) => id)));
}

export function askRejectAll(week: Week, { provider, entries }: ReviewGroup): void {
  const pending = pendingOf(entries);
  askFirst(
    `Reject all for ${provider.name.split(' ')[0]}?`,
    'This will reject all pending entries. Each provider will be notified.',
    {
      yes: 'Reject All',
      isDestructive: true,
      then: () => rejectAll(pending).then((refusals) => tell(week, pending, 'Rejected', refusals)),
    },
  );
}

function tell(
  week: Week,
  entries: readonly Timesheet[],
  verdict: Verdict,
  refusals: readonly Refusal[],
): boolean {
  const refused = new Set(refusals.map(({ entryId }) => entryId));
  const done = entries.flatMap(({ id }) => (refused.has(id) ? [] : id));
  show(week, done, verdict);
  if (refusals.length > 0) {
    const title = `${refusals.length} of ${entries.length} not ${verdict.toLowerCase()}`;
    showAlert(title, describeRefusals(refusals, entries));
  }
  return done.length > 0;
}

function show({ name }: Week, entryIds: readonly string[], verdict: Verdict): void {
  queries.setQueryData<ReviewWeek>(name, (held) => held && withDecision(held, entryIds, verdict));
}
