/*
 * Offers the patient's details and the things linked to a chart as rows. Some rows navigate to a
 * screen, while attaching a file and scanning a wristband open overlays that share one state, so
 * at most one of them is visible. A scanned code closes the scanner and is saved to the chart. If
 * the band turns out to be taken, its wearer is looked up so that the alert can say whose it is.
 */
import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';

import type { NativeChart } from '@/api/charts/chart';
import type { EventCapabilities } from '@/api/charts/chartEvent';
import { latestGuardianAuth } from '@/api/charts/guardians';
import { wearerOf } from '@/api/charts/openCharts';
import { isGuardianSettled } from '@/api/charts/rules/completion';
import { evaluateGuardianRequirement } from '@/api/charts/rules/guardianRequirement';
import { RowGroup } from '@/components/lists/RowGroup';
import { useChart } from '@/contexts/charts/ChartProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

import { ActionRow, DONE } from './ActionRow';
import { AttachSheet } from './AttachSheet';
import { guardianRow } from './guardianRow';
import { useNotSaved } from './notSaved';
import { WristbandScanner } from './WristbandScanner';

/** The database's error code if the wristband belongs to another patient. */
const ALREADY_TAKEN = '23505';

interface DocumentRowsProps {
  chart: NativeChart;
  event: EventCapabilities | undefined;
}

/** The patient's details, and what is linked to the chart, such as files and the wristband. */
export function DocumentRows({ chart, event }: DocumentRowsProps) {
  const { isCompleted: isLocked, patchChart } = useChart();
  const { navigate } = useNavigation();
  const [open, setOpen] = useState<'attach' | 'scanner' | null>(null);
  const { id: chartId, wristbandId, linkedIncident, patientRecord } = chart;
  const unsavedDemographics = useNotSaved('demographics', chartId);
  const close = () => setOpen(null);

  // Success and a failed save both end in an alert here, so the scanner isn't left to deal with a
  // rejected save.
  async function handleWristbandScanned(code: string) {
    // Closing comes before the save, so the outcome is told over the chart and not over the
    // camera.
    close();
    try {
      await patchChart({ wristband_id: code });
      showAlert('Wristband Linked', `Wristband ${code} has been linked to this chart.`);
    } catch (error) {
      // The cast is needed because a caught value has no known type. An error without a code
      // simply compares unequal and gets the general explanation.
      const isTaken = (error as { code?: string }).code === ALREADY_TAKEN;
      showAlert(
        'Error',
        isTaken
          ? await explainTaken(code, chart.referenceEvent)
          : explainError(error, 'Failed to link wristband. Please try again.'),
      );
    }
  }

  // Both overlays stay mounted and are shown through `visible`. The wristband and CAD rows are
  // absent while `event` is undefined, and the guardian's row is rendered only for a minor.
  return (
    <>
      <RowGroup title="Info & Documents">
        <ActionRow
          icon="person-outline"
          title="Edit Demographics"
          subtitle="Name, age, sex, allergies, chief complaint"
          disabled={isLocked}
          onPress={() => navigate('EditDemographics', { chartId })}
          {...unsavedDemographics}
        />
        <ActionRow
          icon="attach-outline"
          title="Attach File"
          subtitle="Patient ID, injury photo, EKG, paper chart, or other"
          disabled={isLocked}
          onPress={() => setOpen('attach')}
        />
        {event?.useQrBands && (
          <ActionRow
            icon="qr-code-outline"
            title="Scan Wristband"
            subtitle={wristbandId ? `Wristband: ${wristbandId}` : 'Link wristband QR to this chart'}
            isDone={Boolean(wristbandId)}
            disabled={isLocked}
            onPress={() => setOpen('scanner')}
          />
        )}
        {event?.useCad && (
          <ActionRow
            icon="link-outline"
            iconColor={linkedIncident ? DONE : undefined}
            title="Link CAD Incident"
            subtitle={
              linkedIncident
                ? 'Linked to a dispatch record — tap to change'
                : 'Link this chart to a CAD/dispatch incident'
            }
            isDone={Boolean(linkedIncident)}
            disabled={isLocked}
            onPress={() => navigate('LinkCad', { chartId })}
          />
        )}
        {chart.minor && (
          <GuardianRow
            chart={chart}
            disabled={isLocked}
            onPress={() => navigate('GuardianAuth', { chartId, patientName: patientRecord })}
          />
        )}
      </RowGroup>
      <AttachSheet chartId={chartId} visible={open === 'attach'} onClose={close} />
      <WristbandScanner visible={open === 'scanner'} onCode={handleWristbandScanned} onClose={close} />
    </>
  );
}

async function explainTaken(code: string, eventId: string): Promise<string> {
  // A failed lookup counts as no wearer. The user then still learns that the band is taken, just
  // without a name, instead of the error replacing that message.
  const wearer = await wearerOf(code, eventId).catch(() => null);
  return wearer
    ? `Wristband ${code} belongs to ${wearer}. If it isn't theirs, scan their own band in their chart first.`
    : `Wristband ${code} belongs to another patient at this event. Check the band, and scan again.`;
}

interface GuardianRowProps {
  chart: NativeChart;
  disabled: boolean;
  onPress: () => void;
}

/**
 * A component of its own, so that its hooks, which load the guardian's authorization and look for
 * drafts, run only for charts of minors.
 */
function GuardianRow({ chart, ...row }: GuardianRowProps) {
  const { treatments } = useChart();
  const guardian = useLoaded(latestGuardianAuth(chart.id));
  const unsaved = useNotSaved('guardian', chart.id);
  // The treatments come from the chart context and not from `chart`, so they are merged in for the
  // rule.
  const { required } = evaluateGuardianRequirement({ ...chart, treatments });
  // The order of the spreads matters, since later props win. An unsaved notice replaces what
  // `guardianRow` gives for the same props, and `disabled` and `onPress` from the parent come
  // last. Until the authorization has loaded it is treated as null, the same as having none.
  return (
    <ActionRow
      icon="shield-checkmark-outline"
      title="Minor Authorization"
      {...guardianRow(required, guardian.data ?? null)}
      // An unsaved verbal answer or override is of no use once the guardian's consent is settled.
      {...(!isGuardianSettled(guardian.data ?? null) && unsaved)}
      {...row}
    />
  );
}
