import { useState } from 'react';

import { patientDraftOf, type OfCall } from '@/api/charts/uncharted';
import { newFieldChartIds, type FieldChartIds, type FieldChartRecord } from '@/api/crew/fieldChart';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAuth } from '@/contexts/session/AuthProvider';
import { explainError } from '@/lib/text/errorText';
import { formatTime24 } from '@/lib/time/time24';
import { showAlert } from '@/services/alert';
import { ask } from '@/services/ask';
import { feel } from '@/services/device/feel';
import { drafts } from '@/services/unsent/drafts';
import { serverNow } from '@/services/serverClock';

import { findBegun, useCreatePatient } from './begunCharts';
import {
  findFieldChart,
  isFieldPatientShown,
  showTransferCode,
  startFieldChart,
  whoIs,
} from './patientOfCall';

interface Asked {
  call: OfCall;
  sex?: string;
  ids?: FieldChartIds;
  /** The time of the first try. A second try doesn't mean that the patient came later. */
  triedAt?: string;
}

/**
 * Shows the code with which a tent takes over the patient. For a patient without a chart one is created, for which the
 * patient's sex is enough.
 */
export function useShowCode(leaveFor: (open: () => void) => void) {
  const createPatient = useCreatePatient();
  const { user } = useAuth();
  const { incident, unitIdSearchable } = useActiveAssignment();
  const [step, setStep] = useState<'idle' | 'asksSex' | 'busy'>('idle');
  /** What was asked, with its call: the next call may come while the question shows. */
  const [asked, setAsked] = useState<Asked | null>(null);

  function show(call: OfCall, chart: FieldChartRecord, next?: () => void) {
    setStep('idle');
    leaveFor(() => {
      // By the time the sheet has closed, somebody may be filling in a form, which the code must not cover.
      if (!isFieldPatientShown()) showTransferCode(call, chart);
      next?.();
    });
  }

  async function showCode() {
    if (!incident || step !== 'idle') return;
    const call = { incident, unitIdSearchable: unitIdSearchable ?? '' };
    setStep('busy');
    try {
      const { chart, isSure } = await findFieldChart(call, user?.userId ?? '');
      if (chart && ((isSure && chart.metByUnit === call.unitIdSearchable) || (await isForSame(chart)))) {
        show(call, chart);
      } else if (await drafts.read(patientDraftOf(call.incident.id))) {
        // The phone keeps entries about the patient that weren't sent. The form opens again with them.
        setStep('idle');
        leaveFor(() => startFieldChart(call));
      } else {
        setAsked({ call });
        setStep('asksSex');
      }
    } catch (error) {
      setStep('idle');
      showAlert('No transfer code yet', explainError(error, 'Please try again.'));
    }
  }

  async function createWith(patientSex: string) {
    if (!asked || step === 'busy') return;
    const { call, triedAt: intakeTime = serverNow() } = asked;
    // If another sex is chosen, it may be another patient, who needs a chart of their own.
    const ids = (patientSex === asked.sex && asked.ids) || newFieldChartIds();
    setAsked({ call, sex: patientSex, ids, triedAt: intakeTime });
    setStep('busy');
    try {
      const begun = await findBegun(call, ids, { inCare: true });
      if (!begun) return setStep('asksSex');
      const patient = { patientName: 'Unknown Unknown', patientSex, intakeTime };
      const { chart, tellOfOlder } = await createPatient(call, patient, ids, begun);
      feel('success');
      // The notice about an older chart comes last, or the code would cover it.
      show(call, chart, () => void tellOfOlder());
    } catch (error) {
      setStep('asksSex');
      showAlert('No transfer code yet', explainError(error, 'Please try again.'));
    }
  }

  return { step, showCode, createWith, cancel: () => setStep('idle') };
}

/**
 * Asks whether a code is still for the present patient: the next one must not get it too. Without a network, the phone
 * doesn't hear that a tent has taken over the patient. And a user on another unit's care team may now be bringing somebody
 * else.
 */
function isForSame(chart: FieldChartRecord) {
  const met = chart.intakeTime ? `, met at ${formatTime24(chart.intakeTime)}` : '';
  return ask(
    'Still the same patient?',
    `This code is for ${whoIs(chart)}${met}. Another patient needs their own code.`,
    { yes: 'Same patient', no: 'Another patient' },
  );
}
