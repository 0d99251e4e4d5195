/*
 * Collects what a shift needs at its end: it looks the shift up, shows the state of its charts,
 * takes notes and a name, and saves them. The outer component finds the shift and hands it to the
 * form, which keeps both texts in one report object. Pressing the button runs the check, then the
 * wrap-up, and the step in the result decides where the navigation goes. The button stays disabled
 * until the charts are known to be closed and a name is entered.
 */
import { useState } from 'react';

import { openCharts } from '@/api/charts/openCharts';
import type { Shift } from '@/api/shifts/shift';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useSave } from '@/components/forms/useSave';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Section } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useMayLeave } from '@/contexts/shifts/useMayLeave';
import { useOneShift } from '@/contexts/shifts/useOneShift';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';

import { NoShift } from '../NoShift';
import type { ShiftRoutes } from '../routes';
import { ChartStatus } from './ChartStatus';
import { useWrapUp, type WrapUpReport } from './useWrapUp';

type Props = ScreenProps<ShiftRoutes, 'ShiftWrapUp'>;

/** What some shifts need at their end: no open charts, and the name of who released the provider. */
export function ShiftWrapUpScreen({ route: { params }, navigation }: Props) {
  // What the hook returns besides the shift goes to NoShift, which takes the form's place as long
  // as there is no shift.
  const { shift, ...reading } = useOneShift(params.shiftId);
  if (shift)
    return (
      <WrapUp
        shift={shift}
        eventId={shift.eventId ?? params.eventId}
        isOut={shift.status === 'checked_out' && !params.isLeaving}
        navigation={navigation}
      />
    );
  return (
    <Screen header={<ScreenHeader title="Shift Wrap-Up" onBack={navigation.goBack} />}>
      <NoShift {...reading} />
    </Screen>
  );
}

interface WrapUpProps extends Pick<Props, 'navigation'> {
  shift: Shift;
  /**
   * Undefined when neither the shift nor the route names an event. Then there are no charts to
   * wait for.
   */
  eventId: string | undefined;
  /**
   * True if the hours are already in, so that saving ends without a check-out. A route with
   * isLeaving makes it false even for a shift that reads checked_out, so the check-out still runs.
   */
  isOut: boolean;
}

function WrapUp({ shift, eventId, isOut, navigation }: WrapUpProps) {
  const { shiftId } = shift;
  const charts = useLoaded(eventId ? openCharts(eventId) : null);
  // Starts from what the shift already holds. A later reload of the shift doesn't reset it, so
  // edits survive while this component stays mounted.
  const [report, setReport] = useState<WrapUpReport>({
    notes: shift.wrapUpNotes ?? '',
    releasedBy: shift.wrapUpReleasedBy ?? '',
  });
  const { notes, releasedBy } = report;
  const complete = useWrapUp(shift, isOut);
  const mayLeave = useMayLeave();
  const { save, isSending } = useSave(() => complete(report), {
    // With isOut the provider isn't asked whether they may leave, since no check-out follows. A
    // falsy answer from mayLeave becomes null.
    check: async () => isOut || (await mayLeave()) || null,
    // The report still shows after it was sent, since it is the wrap-up of this shift.
    entry: [report, setReport, () => {}],
    draftKey: `wrap-up of ${shiftId}`,
    failureTitle: 'Could not save wrap-up',
    then(end) {
      // Replaces this screen, so that going back from the off-time form doesn't lead to a wrap-up
      // that is already saved.
      if (end.step === 'enter off-time') return navigation.replace('MissedCheckOut', end.checkOut);
      if (end.step === 'stay') return;
      // After a check-out attempt the screen closes once OK is pressed. A wrap-up without one has
      // no message and closes at once.
      if (end.after) showAlert(...end.after, [{ text: 'OK', onPress: navigation.goBack }]);
      else navigation.goBack();
    },
  });

  // Only the server knows whether all charts are closed. A kept copy isn't enough.
  const isChecked = !eventId || (charts.data !== undefined && charts.oldSince === null);
  // Not knowing blocks just like an open chart: without a fresh answer isChecked is false, and a
  // fresh count of 2 blocks through the second half. With a fresh count of 0 the name alone
  // decides.
  const isBlocked = !isChecked || (charts.data?.count ?? 0) > 0;

  return (
    <Screen
      header={<ScreenHeader title="Shift Wrap-Up" onBack={navigation.goBack} />}
      refresh={charts.refresh}
      isRefreshing={charts.isRefreshing}
      footer={
        <Button
          kind="stop"
          icon="checkmark-circle"
          label={isOut ? 'Complete Wrap-Up' : 'Complete Wrap-Up & Check Out'}
          busy={isSending}
          disabled={isBlocked || !releasedBy.trim()}
          onPress={() => void save()}
        />
      }
    >
      <Text color="textSecondary">
        {isOut
          ? 'Your hours are in. Now confirm that all charts are closed, add any non-patient-care notes, and document who released you.'
          : 'Quick review before check-out: confirm all charts are closed, add any non-patient-care notes, and document who released you.'}
      </Text>
      <Section title="Chart Status">
        <ChartStatus charts={eventId ? charts : null} timeZone={shift.timeZone} />
      </Section>
      <Section title="Wrap-Up Notes">
        <TextEditorRow
          label="Notes (optional)"
          icon="document-text-outline"
          value={notes}
          placeholder="Unusual occurrences, comments, etc."
          disabled={isSending}
          fieldKey="wrapUpNotes"
          title="Wrap-Up Notes"
          editorPlaceholder="Unusual occurrences, non-patient-care notes…"
          maxLength={2000}
          onEdited={(text) => setReport({ ...report, notes: text })}
        />
      </Section>
      <Section title="Released By">
        <TextEditorRow
          label="Name (required)"
          icon="person-outline"
          value={releasedBy}
          placeholder="Who cleared you to leave?"
          disabled={isSending}
          fieldKey="wrapUpReleasedBy"
          title="Released By"
          editorPlaceholder="Name of person who cleared you to leave"
          multiline={false}
          maxLength={200}
          onEdited={(name) => setReport({ ...report, releasedBy: name })}
        />
      </Section>
    </Screen>
  );
}
