import { secondsOf } from '@/api/timesheets/duration';
import type { ReviewGroup } from '@/api/timesheets/reviewGroups';
import type { ReviewStore } from '@/api/timesheets/reviewWeek';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { ApproveConfirmSheet } from '@/components/timesheets/ApproveConfirmSheet';
import { RejectReasonSheet } from '@/components/timesheets/RejectReasonSheet';
import { useLoaded } from '@/contexts/data/useLoaded';
import { createStore, useStore } from '@/lib/state/store';
import { useOneAtATime } from '@/lib/state/useOneAtATime';

import { ApproveAllSheet } from './ApproveAllSheet';
import { approve, approveAll, reject } from './decide';
import { pendingOf } from './reviewQueue';

/** What the reviewer is asked to confirm: one of these at most. */
interface Question {
  approving?: { entry: Timesheet; group: ReviewGroup };
  rejecting?: Timesheet;
  approvingAll?: ReviewGroup;
}

const NOTHING: Question = { approving: undefined, rejecting: undefined, approvingAll: undefined };

export type Questions = ReturnType<typeof createQuestions>;

/** The open question is kept apart from the long list, so that a sheet can open without drawing the list again. */
export function createQuestions() {
  return createStore(NOTHING);
}

interface ReviewSheetsProps {
  week: ReviewStore;
  questions: Questions;
}

/** The sheets in which the reviewer confirms a decision. */
export function ReviewSheets({ week, questions }: ReviewSheetsProps) {
  const { approving, rejecting, approvingAll } = useStore(questions);
  const [acting, runAlone] = useOneAtATime();
  const { data } = useLoaded(week);
  /** The timesheet as it is now, since somebody may correct it while the sheet is open. */
  const asNow = (entry: Timesheet) =>
    data?.groups.flatMap(({ entries }) => entries).find(({ id }) => id === entry.id) ?? entry;
  const approved = approving && asNow(approving.entry);
  const pending = pendingOf(approvingAll?.entries.map(asNow) ?? []);
  const close = () => questions.change(NOTHING);

  async function run(decide: () => Promise<boolean>) {
    const asked = questions.current();
    // The reviewer may have closed the sheet meanwhile and opened it for another timesheet.
    if ((await runAlone(decide)) && questions.current() === asked) close();
  }
  return (
    <>
      <ApproveConfirmSheet
        visible={approving !== undefined}
        acting={acting}
        count={1}
        providerName={approving?.group.provider.name ?? ''}
        totalSeconds={approved?.durationSeconds ?? 0}
        onClose={close}
        onConfirm={() => approved && void run(() => approve(week, approved))}
      />
      <RejectReasonSheet
        visible={rejecting !== undefined}
        acting={acting}
        onClose={close}
        onSubmit={(_id, reason) => rejecting && void run(() => reject(week, rejecting, reason))}
      />
      {approvingAll && (
        <ApproveAllSheet
          visible
          acting={acting}
          provider={approvingAll.provider}
          entries={pending}
          totalSeconds={secondsOf(pending)}
          onClose={close}
          onConfirm={() => void run(() => approveAll(week, pending))}
        />
      )}
    </>
  );
}
