import { useEffect, useEffectEvent } from 'react';

import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { showAlert } from '@/services/alert';
import { drafts } from '@/services/drafts';

import { isFieldPatientShown, patientDraftOf, startFieldChart, type OfCall } from './patientOfCall';

/** The unit and its call are known by then, also after a start of the app. */
const ASKED_AFTER_MS = 4_000;

/** What somebody entered of a patient and couldn't send waits with its call. Once that has ended, nobody would find it. */
export function useKeptPatients(): void {
  const { incident } = useActiveAssignment();
  const lookBack = useEffectEvent(async () => {
    const kept = await drafts.findAll<OfCall>(patientDraftOf(''));
    if (isFieldPatientShown()) return;
    for (const [key, call] of kept) offerToContinue(key, call);
  });
  const isFree = incident === null;
  useEffect(() => {
    if (!isFree) return;
    const timer = setTimeout(() => void lookBack(), ASKED_AFTER_MS);
    return () => clearTimeout(timer);
  }, [isFree]);
}

function offerToContinue(key: string, { incident, unitIdSearchable }: OfCall): void {
  const message = `What you entered of the patient of call #${incident.incidentNum} is still on this phone only.`;
  showAlert('No chart yet', message, [
    { text: 'Later', style: 'cancel' },
    { text: 'Discard', style: 'destructive', onPress: () => void drafts.drop(key) },
    { text: 'Continue', onPress: () => startFieldChart({ incident, unitIdSearchable }) },
  ]);
}
