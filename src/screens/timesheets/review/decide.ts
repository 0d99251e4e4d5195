import type { ReviewGroup, ReviewWeek } from '@/api/timesheets/queries';
import {
  approveAllForProvider,
  approveTimesheet,
  rejectAll,
  rejectEntry,
  type Refusal,
} from '@/api/timesheets/review';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { queries, type Read } from '@/services/data/reads';

import { describeRefusals, pendingOf, withDecision } from './reviewQueue';

/** The week that shows: what is decided shows in it at once. */
type Week = Read<ReviewWeek>;
type Verdict = 'Approved' | 'Rejected';

/** These answer whether anything was decided. If not, the question stays open for another try. */
export async function approve(week: Week, { id }: Timesheet): Promise<boolean> {
  try {
    await approveTimesheet(id);
  } catch (error) {
    showAlert('Error', explainError(error, 'Could not approve the timesheet. Please try again.'));
    return false;
  }
  show(week, [id], 'Approved');
  return true;
}

export async function reject(week: Week, entry: Timesheet, reason: string): Promise<boolean> {
  try {
    await rejectEntry(entry, reason);
  } catch (error) {
    showAlert('Error', explainError(error, 'Could not reject the timesheet. Please try again.'));
    return false;
  }
  show(week, [entry.id], 'Rejected');
  return true;
}

export async function approveAll(week: Week, { entries }: ReviewGroup): Promise<boolean> {
  const pending = pendingOf(entries);
  return tell(week, pending, 'Approved', await approveAllForProvider(pending.map(({ id }) => id)));
}

export function askRejectAll(week: Week, { provider, entries }: ReviewGroup): void {
  const pending = pendingOf(entries);
  showAlert(
    `Reject all for ${provider.name.split(' ')[0]}?`,
    'This will reject all pending entries. Each provider will be notified.',
    [
      { text: 'Cancel', style: 'cancel' },
      {
        text: 'Reject All',
        style: 'destructive',
        onPress: () => void rejectAll(pending).then((refusals) => tell(week, pending, 'Rejected', refusals)),
      },
    ],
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
