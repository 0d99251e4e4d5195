import { useState } from 'react';

import { fetchFieldChart, newFieldChartIds, type FieldChartRecord } from '@/api/crew/fieldChart';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { feel } from '@/services/device/feel';
import { drafts } from '@/services/drafts';

import {
  callOf,
  findBegun,
  knownFieldChart,
  patientDraftOf,
  showTransferCode,
  startFieldChart,
  useCreatePatient,
} from './patientOfCall';

/** Shows the code by which a tent takes over the patient. One without a chart gets one, for which the sex is enough. */
export function useShowCode(leaveFor: (open: () => void) => void) {
  const createPatient = useCreatePatient();
  const { incident, unitIdSearchable } = useActiveAssignment();
  const [step, setStep] = useState<'idle' | 'asksSex' | 'busy'>('idle');
  const [ids] = useState(newFieldChartIds);
  const call = incident && { incident, unitIdSearchable: unitIdSearchable ?? '' };

  function show(chart: FieldChartRecord) {
    setStep('idle');
    if (call) leaveFor(() => showTransferCode(call, chart));
  }

  async function showCode() {
    if (!call || step !== 'idle') return;
    setStep('busy');
    try {
      const chart = knownFieldChart(call) ?? (await fetchFieldChart(callOf(call)));
      if (chart) {
        show(chart);
      } else if (await drafts.read(patientDraftOf(call.incident.id))) {
        // Somebody has written down who it is, and couldn't send it.
        setStep('idle');
        leaveFor(() => startFieldChart(call));
      } else {
        setStep('asksSex');
      }
    } catch (error) {
      setStep('idle');
      showAlert('No transfer code yet', explainError(error, 'Please try again.'));
    }
  }

  async function createWith(patientSex: string) {
    if (!call || step === 'busy') return;
    setStep('busy');
    try {
      const begun = await findBegun(call, ids);
      if (!begun) return setStep('asksSex');
      const patient = { patientName: 'Unknown Unknown', patientSex };
      const { final } = await createPatient(call, patient, ids, begun);
      const chart = await final;
      feel('success');
      show(chart);
    } catch (error) {
      setStep('asksSex');
      showAlert('No transfer code yet', explainError(error, 'Please try again.'));
    }
  }

  return { step, showCode, createWith, cancel: () => setStep('idle') };
}
