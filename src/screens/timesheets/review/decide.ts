/*
 * Turns a reviewer's approvals and rejections into changes of the held week that show before the
 * server answers. Each entry point pairs a verdict, which computes the decided entry, with the
 * request to send, and both go through decide. Errors that are thrown travel on to attempt for
 * single decisions, while refusals in bulk come back as an ordinary answer that decideAll sorts
 * out.
 */
import {
  approveAllForProvider,
  approveTimesheet,
  BULK_REASON,
  rejectAll,
  rejectEntry,
  type Refusal,
} from '@/api/timesheets/review';
import { withEntry, type ReviewGroup, type ReviewWeek } from '@/api/timesheets/reviewGroups';
import type { ReviewStore } from '@/api/timesheets/reviewWeek';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { attempt } from '@/services/attempt';

import { describeRefusals, pendingOf } from './reviewQueue';

/** Decisions show at once. They resolve to false if none of them succeeded: then the sheet stays open for another try. */
export const approve = (week: ReviewStore, entry: Timesheet) =>
  attempt(() => decide(week, [entry], APPROVED, () => approveTimesheet(entry.id, entry)), {
    failureTitle: 'Error',
    failureMessage: 'Could not approve the timesheet. Please try again.',
  });

export const reject = (week: ReviewStore, entry: Timesheet, reason: string) =>
  attempt(() => decide(week, [entry], rejectedFor(reason), () => rejectEntry(entry, reason)), {
    failureTitle: 'Error',
    failureMessage: 'Could not reject the timesheet. Please try again.',
  });

export function approveAll(week: ReviewStore, pending: readonly Timesheet[]): Promise<boolean> {
  const ids = pending.map(({ id }) => id);
  return decideAll(week, pending, APPROVED, () => approveAllForProvider(ids, pending));
}

export function askRejectAll(week: ReviewStore, { provider, entries }: ReviewGroup): void {
  // The pending entries are picked before the question is asked, so the ones that are marked and
  // the ones that are sent stay the same while the reviewer thinks.
  const pending = pendingOf(entries);
  const rejected = pending.map(({ id, contractor }) => ({
    id,
    contractor: provider.authUserId ?? contractor,
  }));
  askFirst(
    `Reject all for ${provider.name.split(' ')[0]}?`,
    'This will reject all pending entries. Each provider will be notified.',
    {
      yes: 'Reject All',
      isDestructive: true,
      then: () => decideAll(week, pending, rejectedFor(BULK_REASON), () => rejectAll(rejected)),
    },
  );
}

type Verdict = (entry: Timesheet) => Timesheet;

const APPROVED: Verdict = (entry) => ({ ...entry, status: 'Approved' });

/**
 * The reason goes on a line of its own after the existing notes: 'Gate 4' and 'Wrong day' give
 * 'Gate 4', then '[Rejected: Wrong day]'. Empty notes are dropped, so no blank line comes first.
 */
const rejectedFor =
  (reason: string): Verdict =>
  (entry) => ({
    ...entry,
    status: 'Rejected',
    notes: [entry.notes, `[Rejected: ${reason}]`].filter(Boolean).join('\n'),
  });

async function decideAll(
  week: ReviewStore,
  entries: readonly Timesheet[],
  verdict: Verdict,
  send: () => Promise<Refusal[]>,
): Promise<boolean> {
  const refusals = await decide(week, entries, verdict, send);
  if (refusals.length === 0) return true;
  // Refusals don't throw, so only the refused entries are taken back here. With 1 of 3 refused,
  // two keep their verdict, the alert says '1 of 3 not approved' and the result is true.
  const refused = entries.filter(({ id }) => refusals.some(({ entryId }) => entryId === id));
  week.change(takingBack(refused, verdict));
  week.readAgain(refused.map(({ id }) => id));
  const done = verdict(entries[0]!).status.toLowerCase();
  showAlert(`${refusals.length} of ${entries.length} not ${done}`, describeRefusals(refusals, entries));
  return refusals.length < entries.length;
}

async function decide<Answer>(
  week: ReviewStore,
  entries: readonly Timesheet[],
  verdict: Verdict,
  send: () => Promise<Answer>,
): Promise<Answer> {
  try {
    return await week.changeAtOnce(
      (held) => entries.map(verdict).reduce(withEntry, held),
      takingBack(entries, verdict),
      send,
    );
  } catch (error) {
    // An error doesn't tell how far the request got, so the entries are read again before the
    // caller hears of it.
    week.readAgain(entries.map(({ id }) => id));
    throw error;
  }
}

/** Takes back a decision that failed, unless somebody else has decided meanwhile. */
const takingBack = (entries: readonly Timesheet[], verdict: Verdict) => (held: ReviewWeek) =>
  entries
    .filter((entry) => held.marks.get(entry.id)?.status === verdict(entry).status)
    .reduce(withEntry, held);
