import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import { Button } from '@/components/basics/Button';
import { Card } from '@/components/basics/Card';
import { Text } from '@/components/basics/Text';
import { TextEditorRow } from '@/components/editors/TextEditorRow';
import { FormFields } from '@/components/forms/FormFields';
import { useForm } from '@/components/forms/useForm';
import { useSending } from '@/components/forms/useSending';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useBlockAutoReload } from '@/contexts/useBlockAutoReload';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';
import { ask } from '@/services/ask';
import { serverNow } from '@/services/serverClock';
import { colors } from '@/theme/tokens';
import { Remark } from '@/components/states/Remark';

import { entryKey } from '../entry/draftKeys';
import { useChartAsRead } from '../entry/useChartAsRead';
import { LoadedChart } from '../LoadedChart';
import type { ChartRoutes } from '../routes';
import { CloseOutScreen } from './CloseOutScreen';

const TITLE = 'Request Facility Transfer';
const ACTIVE_TITLE = 'Transfer Request Active';

/** Asks for a place at a facility that can do more for the patient, or takes the request back. */
export function TransferRequestScreen({ route, navigation }: ScreenProps<ChartRoutes, 'TransferRequest'>) {
  const { chartId, isActive } = route.params;
  return (
    <LoadedChart chartId={chartId} title={isActive ? ACTIVE_TITLE : TITLE} onBack={navigation.goBack}>
      {(chart) => (isActive ? <ActiveRequest chart={chart} /> : <TransferRequestForm chart={chart} />)}
    </LoadedChart>
  );
}

type Request = ReturnType<typeof requestIn>;

/** The chart's open transfer request. The texts of an ended one may still be stored, but don't count. */
const requestIn = ({ transferRequested, transferReason, transferNotes }: NativeChart) => ({
  reason: (transferRequested && transferReason) || '',
  notes: (transferRequested && transferNotes) || '',
});

const isSame = (one: Request, other: Request) => one.reason === other.reason && one.notes === other.notes;

function TransferRequestForm({ chart }: { chart: NativeChart }) {
  const { goBack } = useNavigation();
  const { isCompleted } = useChart();
  useBlockAutoReload();
  const { readAgain, patchAsRead } = useChartAsRead(chart, requestIn);
  const form = useForm(
    requestIn(chart),
    (_, { reason, notes }) =>
      patchAsRead({
        transfer_requested: true,
        transfer_requested_at: serverNow(),
        transfer_reason: reason || null,
        transfer_notes: notes || null,
      }),
    {
      draftKey: entryKey('transfer', chart.id),
      labels: { reason: 'Reason for Transfer', notes: 'Notes' },
      readAgain,
      mustWait: isCompleted,
      failureTitle: 'Error',
      failureMessage: 'Failed to save transfer request.',
      then: goBack,
    },
  );
  const { reason, notes } = form.values!;

  return (
    <CloseOutScreen
      title={TITLE}
      footer={
        <Button
          label="Submit Transfer Request"
          busy={form.isSaving}
          disabled={isCompleted}
          onPress={() => void form.save()}
        />
      }
    >
      <FormFields isSaving={form.isSaving} gap="sm">
        <TextEditorRow
          label="Reason for Transfer"
          icon="swap-horizontal"
          placeholder="Tap to enter reason (e.g. ALS level of care required)"
          fieldKey="transferReason"
          value={reason}
          onEdited={(text) => form.set('reason', text)}
        />
        <TextEditorRow
          multiline
          label="Notes"
          icon="document-text-outline"
          title="Transfer Notes"
          placeholder="Tap to add notes"
          maxPreviewLines={3}
          fieldKey="transferNotes"
          value={notes}
          onEdited={(text) => form.set('notes', text)}
        />
      </FormFields>
    </CloseOutScreen>
  );
}

function ActiveRequest({ chart }: { chart: NativeChart }) {
  const navigation = useNavigation();
  const { isCompleted } = useChart();
  const { isSending, run } = useSending();
  const { readAgain, latest, patchAsRead } = useChartAsRead(chart, requestIn);
  const [isTakingBack, setTakingBack] = useState(false);
  const isOver = !chart.transferRequested && !isTakingBack;
  // The reason and the notes still show after the request was cancelled.
  const [shown, setShown] = useState(() => requestIn(chart));
  if (chart.transferRequested && !isSame(shown, requestIn(chart))) setShown(requestIn(chart));

  async function takeBack() {
    const now = await readAgain();
    if (now && latest().transferRequested && !isSame(shown, now)) {
      const said = [now.reason, now.notes].filter(Boolean).join(' · ');
      const says = said ? `It says: ${said}` : 'No reason was given.';
      const question = `A colleague has requested a new transfer. ${says}\nCancel that one?`;
      if (!(await ask('Already changed', question, { yes: 'Cancel it', no: 'Keep it', isDestructive: true })))
        return false;
    }
    setTakingBack(true);
    return patchAsRead({ transfer_requested: false, transfer_reason: null, transfer_notes: null });
  }
  const cancel = () =>
    run(takeBack, {
      failureTitle: 'Error',
      failureMessage: 'Failed to cancel transfer request.',
      then: ifStillHere(navigation, navigation.goBack),
    });

  return (
    <CloseOutScreen
      title={ACTIVE_TITLE}
      footer={
        <Button
          kind="destructive"
          label="Cancel Transfer Request"
          busy={isSending}
          disabled={isCompleted || isOver}
          onPress={() => void cancel()}
        />
      }
    >
      <Remark icon="information-circle" color={colors.hvBlue}>
        {isOver ? 'Somebody has cancelled this transfer request.' : 'Transfer request is active.'}
      </Remark>
      {shown.reason && <Stored label="Reason for Transfer" text={shown.reason} />}
      {shown.notes && <Stored label="Notes" text={shown.notes} />}
    </CloseOutScreen>
  );
}

const Stored = ({ label, text }: { label: string; text: string }) => (
  <Card accessible gap="xs">
    <Text size="caption" weight="semiBold" color="textSecondary" capitals>
      {label}
    </Text>
    <Text>{text}</Text>
  </Card>
);
