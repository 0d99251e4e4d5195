import { useEffect, useEffectEvent, useRef, useState } from 'react';

import { fetchDestination, receivePatient } from '@/api/charts/handOff';
import type { HandOff } from '@/api/charts/rules/handOffCode';
import { useDraft } from '@/components/forms/useDraft';
import { useLeaveGuard } from '@/components/forms/useLeaveGuard';
import { explainError, isUnreachable, messageOf } from '@/lib/text/errorText';
import { useNow } from '@/lib/time/useNow';
import { showAlert } from '@/services/alert';
import { whenConnected } from '@/services/connection';
import { changed } from '@/services/data/reads';
import { serverNow } from '@/services/serverClock';

/** A patient who couldn't be received yet, since the server can't be reached. */
interface Waiting {
  patient: HandOff;
  eventId?: string;
  /** The tent that takes the patient over. */
  facilityName?: string;
  since: string;
  /** The same moment as `since`, by the server's clock. */
  takenAt?: string;
}

/** After this time, the user is asked whether the patient must still be received. */
const FRESH_MS = 60 * 60_000;
const TRIED_AGAIN_MS = 15_000;

interface Options {
  eventId?: string;
  facilityName?: string;
  open: (chartId: string) => void;
  /** Opens the list of calls, in case a scanned code leads to no patient. */
  browse?: () => void;
}

/**
 * Receives a patient from a unit. If the server can't be reached, the patient waits on the phone, even if the app is closed
 * meanwhile.
 */
export function useReceivePatient({ eventId, facilityName, open, browse }: Options) {
  const [isReceiving, setReceiving] = useState(false);
  const [waiting, setWaiting] = useState<Waiting | null>(null);
  const isBusy = useRef(false);
  const dropDraft = useDraft('patient-to-receive', waiting, setWaiting);
  const age = useNow(waiting !== null) - Date.parse(waiting?.since ?? '');
  /** A patient from an hour ago or from another event is only received if the user says so. */
  const isFromBefore = waiting !== null && (waiting.eventId !== eventId || age > FRESH_MS);
  const leaveFreely = useLeaveGuard(waiting !== null, {
    title: 'Leave without this patient?',
    message: "The unit's patient has not been received yet.",
    stay: 'Stay',
    onDiscard: dropDraft,
  });

  const receive = (patient: HandOff) =>
    send({ patient, eventId, facilityName, since: new Date().toISOString(), takenAt: serverNow() });

  async function send(taken: Waiting): Promise<void> {
    if (isBusy.current) return;
    const { patient, facilityName: tent, takenAt } = taken;
    isBusy.current = true;
    setReceiving(true);
    try {
      const chartId = await receivePatient({ ...patient, facilityName: tent, takenAt });
      setWaiting(null);
      if (chartId) {
        changed('charts');
        changed('incidents');
        dropDraft();
        leaveFreely(() => open(chartId));
        void tellOfOtherTent(patient, tent);
      } else {
        tellNotFound(browse);
      }
    } catch (error) {
      console.warn('[ReceiveFromUnit] receive failed:', messageOf(error));
      if (isUnreachable(error)) {
        setWaiting(taken);
      } else {
        setWaiting(null);
        showAlert('Patient not received', explainError(error, 'Please try again.'));
      }
    } finally {
      isBusy.current = false;
      setReceiving(false);
    }
  }

  const tryAgain = useEffectEvent(() => waiting && void send(waiting));
  const isSentByItself = waiting !== null && !isFromBefore;
  useEffect(() => {
    if (!isSentByItself) return;
    const stop = whenConnected(tryAgain);
    // A bad signal comes and goes without the phone noticing.
    const timer = setInterval(tryAgain, TRIED_AGAIN_MS);
    return () => (stop(), clearInterval(timer));
  }, [isSentByItself]);

  return {
    receive,
    isReceiving,
    waiting,
    isFromBefore,
    tryAgain: () => waiting && void send(waiting),
    giveUp: () => setWaiting(null),
  };
}

/** Warns if the call names another tent: both may have received the same patient, or one of them the wrong one. */
async function tellOfOtherTent({ incidentId }: HandOff, facilityName: string | undefined): Promise<void> {
  const destination = incidentId && facilityName && (await fetchDestination(incidentId).catch(() => null));
  if (!destination || destination === facilityName) return;
  showAlert(
    'Is this the right patient?',
    `The call says that they went to ${destination}. You are on their care team now. If they aren't with you, correct the medical facility in their chart.`,
  );
}

function tellNotFound(browse?: () => void): void {
  showAlert('Patient not found', 'Could not find a chart for that code. Try again or use Browse.', [
    ...(browse ? [{ text: 'Browse', onPress: browse }] : []),
    { text: 'OK' },
  ]);
}
