import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { fetchDestination, receivePatient } from '@/api/charts/handOff';
import type { HandOff } from '@/api/charts/rules/handOffCode';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { explainError, formatErrorForUser, messageOf, UNREACHABLE_SENTENCE } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { whenConnected } from '@/services/connection';
import { changed } from '@/services/data/reads';

interface Options {
  facilityName?: string;
  open: (chartId: string) => void;
  /** Another way to the patient, when the code leads nowhere. */
  browse?: () => void;
}

/**
 * Takes a patient over. One whom the server couldn't be asked about waits here until the network is back, and is still
 * there when the app has ended meanwhile.
 */
export function useReceivePatient({ facilityName, open, browse }: Options) {
  const [isReceiving, setReceiving] = useState(false);
  const [waiting, setWaiting] = useState<HandOff | null>(null);
  const isBusy = useRef(false);
  const dropDraft = useDraft('patient-to-receive', waiting, setWaiting);
  const leaveFreely = useLeaveGuard(waiting !== null, {
    title: 'Leave without this patient?',
    message: "The unit's patient is not received yet.",
    stay: 'Stay',
    onDiscard: dropDraft,
  });

  async function receive(patient: HandOff): Promise<void> {
    if (isBusy.current) return;
    isBusy.current = true;
    setReceiving(true);
    try {
      const chartId = await receivePatient({ ...patient, facilityName });
      setWaiting(null);
      if (chartId) {
        changed('charts');
        changed('incidents');
        dropDraft();
        leaveFreely(() => open(chartId));
        void tellOfOtherTent(patient, facilityName);
      } else {
        tellNotFound(browse);
      }
    } catch (error) {
      console.warn('[ReceiveFromUnit] receive failed:', messageOf(error));
      if (formatErrorForUser(error) === UNREACHABLE_SENTENCE) {
        setWaiting(patient);
      } else {
        setWaiting(null);
        showAlert('Patient not received', explainError(error, 'Please try again.'));
      }
    } finally {
      isBusy.current = false;
      setReceiving(false);
    }
  }

  const tryAgain = useEffectEvent(() => waiting && void receive(waiting));
  const isWaiting = waiting !== null;
  useEffect(() => (isWaiting ? whenConnected(tryAgain) : undefined), [isWaiting]);

  return {
    receive,
    isReceiving,
    waiting,
    giveUp: () => setWaiting(null),
  };
}

/** Two tents may take over the same patient at once, or one of them the wrong patient. */
async function tellOfOtherTent({ incidentId }: HandOff, facilityName: string | undefined): Promise<void> {
  const destination = incidentId && facilityName && (await fetchDestination(incidentId).catch(() => null));
  if (!destination || destination === facilityName) return;
  showAlert(
    'Is this the right patient?',
    `The call says that they went to ${destination}. You are on their care team now.`,
  );
}

function tellNotFound(browse?: () => void): void {
  showAlert('Patient not found', 'Could not find a chart for that code. Try again or use Browse.', [
    ...(browse ? [{ text: 'Browse', onPress: browse }] : []),
    { text: 'OK' },
  ]);
}
