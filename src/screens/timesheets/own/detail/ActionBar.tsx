/*
 * Turns the step that `nextStepOf` chose into the buttons that carry it out. Withdrawing and
 * reinstating are single buttons, deciding opens a confirmation or a reason sheet, and the two
 * owner steps lead to `TimesEditor` or to another screen. Requests to approve, reject, withdraw or
 * reinstate go through one `useDetailActions` result, whose `running` value tells the buttons and
 * sheets which request is under way.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { TimesheetWithProvider } from '@/api/timesheets/queries';
import { parseRejectionReason } from '@/api/timesheets/timesheet';
import { Button } from '@/components/basics/Button';
import { ButtonPair } from '@/components/basics/ButtonPair';
import { Text } from '@/components/basics/Text';
import { ApproveConfirmSheet, askToApprove } from '@/components/timesheets/ApproveConfirmSheet';
import { RejectReasonSheet } from '@/components/timesheets/RejectReasonSheet';
import { instantOf } from '@/lib/time/instants';
import type { TimesheetRoutes } from '@/screens/timesheets/routes';
import { serverTime } from '@/services/serverClock';

import type { NextStep } from './rights';
import { TimesEditor } from './TimesEditor';
import { useDetailActions, type DetailActions } from './useDetailActions';

interface ActionBarProps {
  step: NextStep;
  entry: TimesheetWithProvider;
  queue: TimesheetRoutes['TimesheetDetail'];
}

/** The buttons for the next step of a timesheet. */
export function ActionBar({ step, entry, queue }: ActionBarProps) {
  // Called once, above the switch, because hooks must run in the same order on every render.
  // `Decision` receives this same result instead of calling the hook again, so its buttons and
  // sheets see one shared `running` value.
  const actions = useDetailActions(queue);
  const { running, withdraw, reinstate } = actions;
  switch (step) {
    case 'decide':
      return <Decision entry={entry} actions={actions} />;
    case 'correct':
      return <Correction entry={entry} />;
    case 'enterEnd':
      return <MissingEnd entry={entry} />;
    case 'withdraw':
      return (
        <Button
          kind="secondary"
          label="Withdraw submission"
          busy={running === 'withdraw'}
          onPress={() => withdraw(entry)}
        />
      );
    case 'reinstate':
      return (
        <Button
          kind="secondary"
          icon="refresh"
          label="Reinstate"
          busy={running === 'reinstate'}
          onPress={() => reinstate(entry)}
        />
      );
  }
}

interface DecisionProps {
  entry: TimesheetWithProvider;
  actions: DetailActions;
}

function Decision({ entry, actions: { running, approve, reject } }: DecisionProps) {
  // One value for both sheets, so they can't be open together. It isn't reset when a request
  // starts or fails: the sheet keeps showing its progress through `acting`, and after a failure
  // the user can submit again from the same place.
  const [asked, setAsked] = useState<'approve' | 'reject' | null>(null);
  const close = () => setAsked(null);
  return (
    <>
      <ButtonPair>
        <Button kind="secondary" label="Reject" disabled={!!running} onPress={() => setAsked('reject')} />
        <Button
          label="Approve & next"
          disabled={!!running}
          onPress={() => askToApprove(entry, () => setAsked('approve'))}
        />
      </ButtonPair>
      <ApproveConfirmSheet
        visible={asked === 'approve'}
        onClose={close}
        onConfirm={() => void approve(entry)}
        acting={running === 'approve'}
        count={1}
        providerName={entry.provider?.name ?? ''}
        totalSeconds={entry.durationSeconds}
      />
      <RejectReasonSheet
        visible={asked === 'reject'}
        onClose={close}
        onSubmit={(_id, title) => void reject(entry, title)}
        acting={running === 'reject'}
      />
    </>
  );
}

function Correction({ entry }: { entry: TimesheetWithProvider }) {
  const { navigate } = useNavigation();
  const [isEditing, setEditing] = useState(false);
  // The reason is read from the notes at the moment of the press, so the next screen can show what
  // the reviewer objected to.
  const resubmit = () =>
    navigate('ResubmitNote', { entryId: entry.id, rejectionReason: parseRejectionReason(entry.notes) });
  return (
    <>
      <Text size="note">
        {serverTime() < instantOf(entry.scheduledEnd)
          ? 'Still at work? Leave these hours as they are, and tell your scheduler.'
          : 'These hours count only once you resubmit them.'}
      </Text>
      <ButtonPair>
        <Button kind="secondary" label="Edit Times" onPress={() => setEditing(true)} />
        <Button label="Resubmit" onPress={resubmit} />
      </ButtonPair>
      {isEditing && <TimesEditor entry={entry} onClose={() => setEditing(false)} />}
    </>
  );
}

function MissingEnd({ entry }: { entry: TimesheetWithProvider }) {
  const { navigate } = useNavigation();
  // The dialog is mounted only while this is true. Each opening therefore starts from the entry's
  // current times, not from a draft that was cancelled before.
  const [isEditing, setEditing] = useState(false);
  const { id: timesheetId, scheduledEnd, timeStart: checkInTime, eventTimeZone } = entry;
  // A shift with a planned end goes to its own screen, which gets that end and the check-in time
  // as parameters. Without one, for example when `scheduledEnd` is null, there is nothing to pass
  // on, so the provider enters the end in the dialog.
  const enter = () =>
    scheduledEnd
      ? navigate('MissedCheckOut', { timesheetId, scheduledEnd, checkInTime, eventTimeZone })
      : setEditing(true);
  return (
    <>
      <Button icon="time-outline" label="Log Checkout Time" onPress={enter} />
      {isEditing && <TimesEditor isEndOnly entry={entry} onClose={() => setEditing(false)} />}
    </>
  );
}
