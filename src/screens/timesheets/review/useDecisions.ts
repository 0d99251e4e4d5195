/*
 * Keeps the question that a reviewer is being asked and carries out the answer. A decision is sent
 * first, and only what the server accepted is then written into the cached week, so a failure
 * leaves nothing to take back. Single decisions report errors through decide, while bulk ones go
 * through decideAll, which separates refused entries from the rest.
 */
import { useState } from 'react';

import type { ReviewGroup, ReviewWeek } from '../../../api/timesheets/queries';
import {
  approveAllForProvider,
  approveTimesheet,
  rejectAll,
  rejectEntry,
  type Refusal,
} from '../../../api/timesheets/review';
import type { Timesheet } from '../../../api/timesheets/timesheet';
import { explainError } from '../../../lib/text/errorText';
import { showAlert } from '../../../services/alert';
import { queries, type Read } from '../../../services/data/reads';

import { describeRefusals, pendingOf, withDecision } from './decisions';

/** What the reviewer is being asked about. */
export type Question =
  | { about: 'approve'; entry: Timesheet; group: ReviewGroup }
  | { about: 'reject'; entry: Timesheet }
  | { about: 'approveAll'; group: ReviewGroup };

/**
 * These words serve both as the status written to entries and, in lower case, as the end of an
 * alert's title.
 */
type Verdict = 'Approved' | 'Rejected';

/** Decides on entries of the week that shows. What is decided shows at once. */
export function useDecisions(week: Read<ReviewWeek> | null) {
  const [question, setQuestion] = useState<Question | null>(null);
  const [acting, setActing] = useState(false);
  const close = () => setQuestion(null);

  function show(entryIds: readonly string[], verdict: Verdict) {
    // Needs a week that isn't null, so decisions may be made only while one shows. If the cache
    // holds no data for it, nothing is written.
    queries.setQueryData<ReviewWeek>(week!.name, (held) => held && withDecision(held, entryIds, verdict));
  }

  /** The question stays open after a failure, for another try. */
  async function decide(entry: Timesheet, verdict: Verdict, act: () => Promise<void>, failure: string) {
    setActing(true);
    try {
      // The order matters: if act throws, the entry keeps its status and the question stays open.
      await act();
      show([entry.id], verdict);
      close();
    } catch (error) {
      showAlert('Error', explainError(error, failure));
    } finally {
      // Runs after success and failure alike, so the buttons can't stay blocked by a failed
      // request.
      setActing(false);
    }
  }

  /** Answers whether any was decided on. */
  async function decideAll(
    entries: readonly Timesheet[],
    verdict: Verdict,
    act: (entries: readonly Timesheet[]) => Promise<Refusal[]>,
  ): Promise<boolean> {
    const refusals = await act(entries);
    const refused = new Set(refusals.map(({ entryId }) => entryId));
    // Whatever wasn't refused counts as decided. With 2 of 5 refused, three change at once, the
    // alert says '2 of 5 not approved' and the answer is true.
    const done = entries.filter(({ id }) => !refused.has(id));
    show(
      done.map(({ id }) => id),
      verdict,
    );
    if (refusals.length > 0) {
      const title = `${refusals.length} of ${entries.length} not ${verdict.toLowerCase()}`;
      showAlert(title, describeRefusals(refusals, entries));
    }
    // False if every entry was refused, and also if there were none to decide on.
    return done.length > 0;
  }

  async function approveAll(group: ReviewGroup) {
    setActing(true);
    const approve = (entries: readonly Timesheet[]) => approveAllForProvider(entries.map(({ id }) => id));
    // One success is enough to close the question; the alert has named the refused entries by
    // then.
    if (await decideAll(pendingOf(group.entries), 'Approved', approve)) close();
    setActing(false);
  }

  function askRejectAll({ provider, entries }: ReviewGroup) {
    showAlert(
      `Reject all for ${provider.name.split(' ')[0]}?`,
      'This will reject all pending entries. Each provider will be notified.',
      [
        { text: 'Cancel', style: 'cancel' },
        {
          text: 'Reject All',
          style: 'destructive',
          // This path opens no question of its own, so the answer of decideAll isn't needed and
          // there is nothing to close.
          onPress: () => void decideAll(pendingOf(entries), 'Rejected', (pending) => rejectAll(pending)),
        },
      ],
    );
  }

  return {
    question,
    acting,
    ask: setQuestion,
    askRejectAll,
    close,
    approve: (entry: Timesheet) =>
      decide(
        entry,
        'Approved',
        () => approveTimesheet(entry.id),
        'Could not approve the timesheet. Please try again.',
      ),
    reject: (entry: Timesheet, reason: string) =>
      decide(
        entry,
        'Rejected',
        () => rejectEntry(entry, reason),
        'Could not reject the timesheet. Please try again.',
      ),
    approveAll,
  };
}

export type Decisions = ReturnType<typeof useDecisions>;
