import { useEffect } from 'react';

import { findUncharted, type OfCall } from '@/api/charts/uncharted';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useShift } from '@/contexts/shifts/ShiftProvider';
import { showAlert } from '@/services/alert';
import { drafts } from '@/services/unsent/drafts';

import { isFieldPatientShown, startFieldChart } from './patientOfCall';

/**
 * Offers entries about a patient that weren't sent. The phone keeps them under their call, and once that has ended, nobody
 * would find them.
 */
export function useKeptPatients(): void {
  const { incident, isTold } = useActiveAssignment();
  const { shiftAtWork, isLoadingShift } = useShift();
  // Right after the start nobody knows yet whether they are on a call.
  const isKnown = shiftAtWork ? isTold : !isLoadingShift;
  const isFree = isKnown && incident === null;
  useEffect(() => {
    if (!isFree) return;
    // Right after signing in, a user on a call can seem to be free for a moment.
    let isStillFree = true;
    void findUncharted().then((kept) => {
      if (!isStillFree || isFieldPatientShown()) return;
      for (const { key, form } of kept) if (form.kind === 'call') offerToContinue(key, form.call);
    });
    return () => {
      isStillFree = false;
    };
  }, [isFree]);
}

function offerToContinue(key: string, { incident, unitIdSearchable }: OfCall): void {
  const message = `What you entered for the patient on call #${incident.incidentNum} is only on this phone.`;
  showAlert('No chart yet', message, [
    { text: 'Later', style: 'cancel' },
    { text: 'Discard', style: 'destructive', onPress: () => void drafts.drop(key) },
    { text: 'Continue', onPress: () => startFieldChart({ incident, unitIdSearchable }) },
  ]);
}
