import { useState } from 'react';

import { openCharts } from '@/api/charts/openCharts';
import type { Shift } from '@/api/shifts/shift';
import { Button } from '@/components/basics/Button';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { Section } from '@/components/basics/SectionTitle';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useOneShift } from '@/contexts/shifts/useOneShift';
import type { ScreenProps } from '@/lib/navigation/routes';

import { NoShift } from '../NoShift';
import type { ShiftRoutes } from '../routes';
import { ChartStatus } from './ChartStatus';
import { useWrapUp } from './useWrapUp';

type Props = ScreenProps<ShiftRoutes, 'ShiftWrapUp'>;

/** What some shifts ask for before one may go: no patient left open, and who released the provider. */
export function ShiftWrapUpScreen({ route: { params }, navigation }: Props) {
  const { shift, ...reading } = useOneShift(params.shiftId);
  if (shift)
    return <WrapUp shift={shift} eventId={shift.eventId ?? params.eventId} navigation={navigation} />;
  return (
    <Screen header={<ScreenHeader title="Shift Wrap-Up" onBack={navigation.goBack} />}>
      <NoShift {...reading} />
    </Screen>
  );
}

interface WrapUpProps extends Pick<Props, 'navigation'> {
  shift: Shift;
  eventId: string | undefined;
}

function WrapUp({ shift, eventId, navigation }: WrapUpProps) {
  const { shiftId } = shift;
  const charts = useLoaded(eventId ? openCharts(eventId) : null);
  const [notes, setNotes] = useState(shift.wrapUpNotes ?? '');
  const [releasedBy, setReleasedBy] = useState(shift.wrapUpReleasedBy ?? '');
  const dropNotes = useDraft(`wrap-up notes ${shiftId}`, notes, setNotes);
  const dropName = useDraft(`wrap-up released by ${shiftId}`, releasedBy, setReleasedBy);
  function dropDrafts() {
    dropNotes();
    dropName();
  }

  const hasChanges = notes !== (shift.wrapUpNotes ?? '') || releasedBy !== (shift.wrapUpReleasedBy ?? '');
  const leave = useLeaveGuard(hasChanges, { onDiscard: dropDrafts });
  const { isSubmitting, complete } = useWrapUp(shift, {
    onSaved: dropDrafts,
    onDone: () => leave(navigation.goBack),
    onMissed: (checkOut) => leave(() => navigation.replace('MissedCheckOut', checkOut)),
  });

  // Nobody can say that all is closed while the server can't be asked.
  const isChecked = !eventId || (charts.data !== undefined && charts.oldSince === null);
  const isBlocked = !isChecked || (charts.data?.count ?? 0) > 0;

  return (
    <Screen
      header={<ScreenHeader title="Shift Wrap-Up" onBack={navigation.goBack} />}
      onRefresh={charts.refresh}
      refreshing={charts.isRefreshing}
      footer={
        <Button
          kind="stop"
          icon="checkmark-circle"
          label="Complete Wrap-Up & Check Out"
          busy={isSubmitting}
          disabled={isBlocked || !releasedBy.trim()}
          onPress={() => void complete({ notes: notes.trim() || null, releasedBy: releasedBy.trim() })}
        />
      }
    >
      <Text color="textSecondary">
        Quick review before check-out: confirm all charts are closed, add any non-patient-care notes, and
        document who released you.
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
          disabled={isSubmitting}
          fieldKey="wrapUpNotes"
          title="Wrap-Up Notes"
          editorPlaceholder="Unusual occurrences, non-patient-care notes…"
          maxLength={2000}
          onEdited={setNotes}
        />
      </Section>
      <Section title="Released By">
        <TextEditorRow
          label="Name (required)"
          icon="person-outline"
          value={releasedBy}
          placeholder="Who cleared you to leave?"
          disabled={isSubmitting}
          fieldKey="wrapUpReleasedBy"
          title="Released By"
          editorPlaceholder="Name of person who cleared you to leave"
          multiline={false}
          maxLength={200}
          onEdited={setReleasedBy}
        />
      </Section>
    </Screen>
  );
}
