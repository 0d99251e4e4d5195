import { ApproveConfirmSheet } from '../../../components/timesheets/ApproveConfirmSheet';
import { RejectReasonSheet } from '../../../components/timesheets/RejectReasonSheet';

import { ApproveAllSheet } from './ApproveAllSheet';
import { pendingOf, secondsOf } from './decisions';
import type { Decisions } from './useDecisions';

/** Ask before anything is decided. */
export function ReviewSheets({ question, acting, close, approve, reject, approveAll }: Decisions) {
  const approved = question?.about === 'approve' ? question : null;
  const rejected = question?.about === 'reject' ? question : null;
  const group = question?.about === 'approveAll' ? question.group : null;
  const pending = pendingOf(group?.entries ?? []);
  return (
    <>
      <ApproveConfirmSheet
        visible={approved !== null}
        acting={acting}
        count={1}
        providerName={approved?.group.provider.name ?? ''}
        totalSeconds={approved?.entry.durationSeconds ?? 0}
        onClose={close}
        onConfirm={() => approved && void approve(approved.entry)}
      />
      <RejectReasonSheet
        visible={rejected !== null}
        acting={acting}
        onClose={close}
        onSubmit={(_id, title) => rejected && void reject(rejected.entry, title)}
      />
      {group && (
        <ApproveAllSheet
          visible
          acting={acting}
          provider={group.provider}
          entries={pending}
          totalSeconds={secondsOf(pending)}
          onClose={close}
          onConfirm={() => void approveAll(group)}
        />
      )}
    </>
  );
}
