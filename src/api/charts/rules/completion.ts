import type { NativeChart } from '../chart';
import type { GuardianAuthorization } from '../guardians';
import type { ChartRecord } from '../reads';
import type { ChartSignature, SignatureType } from '../signatures';

import { DISPOSITIONS, isRefusal } from './dispositions';
import { evaluateGuardianRequirement } from './guardianRequirement';

/** One line of the list that is read before a chart is completed. */
export interface CompletionCheckItem {
  id: string;
  message: string;
  /** A blocker keeps the chart open; a warning only advises. */
  severity: 'blocker' | 'warning';
}

/** What the assistant has noticed. */
export interface AdvisoryItem {
  field: string;
  message: string;
}

const WITHOUT_SIGNATURES: (string | null)[] = [
  DISPOSITIONS.DISCHARGE,
  DISPOSITIONS.TRANSPORTED,
  DISPOSITIONS.ELOPED,
  DISPOSITIONS.DECEASED,
];

/** Whether nobody has to sign, such as for a patient who was released or transported, has left or has died. */
export function needsNoSignatures(chart: Pick<NativeChart, 'disposition' | 'patientDeceased'>): boolean {
  return chart.patientDeceased || WITHOUT_SIGNATURES.includes(chart.disposition);
}

export function hasSutures(treatments: { treatmentType: string }[]): boolean {
  return treatments.some(({ treatmentType }) => treatmentType === 'suture');
}

/** A record with neither a drawing nor a refusal to sign is no signature. */
const isGiven = ({ refusedToSign, signatureData }: ChartSignature) => refusedToSign || Boolean(signatureData);

/** Whoever signs again replaces what they signed before. */
export function latestSignature(
  signatures: ChartSignature[],
  type: SignatureType,
): ChartSignature | undefined {
  return signatures.findLast((signature) => signature.sigType === type && isGiven(signature));
}

/** Whether the patient has signed, or refused to. A signed consent to treatment doesn't count for a refusal of care. */
export function hasPatientAnswered(
  { disposition }: Pick<NativeChart, 'disposition'>,
  signatures: ChartSignature[],
): boolean {
  return signatures.some(
    (signature) =>
      signature.sigType === 'patient' &&
      isGiven(signature) &&
      !(isRefusal(disposition) && signature.statement?.startsWith('I consent')),
  );
}

/** Whether the guardian has answered, or somebody has decided to go on without them. */
export function isGuardianSettled(latest: Pick<GuardianAuthorization, 'status'> | null): boolean {
  return latest?.status === 'completed' || latest?.status === 'waived';
}

interface CheckedChart extends Pick<ChartRecord, 'chart' | 'vitals' | 'treatments' | 'signatures'> {
  guardian: Pick<GuardianAuthorization, 'status'> | null;
  /** Complaints that the assistant has found in the chart. */
  aiComplaintCategories?: string[];
}

/**
 * What is missing in the chart. The server enforces the blockers, too, except for a guardian's consent that only the
 * assistant finds necessary.
 */
export function checkChart(record: CheckedChart): CompletionCheckItem[] {
  const { chart, vitals, treatments, signatures, guardian, aiComplaintCategories } = record;
  const isExempt = needsNoSignatures(chart);
  const { required, reasons } = evaluateGuardianRequirement({ ...chart, treatments, aiComplaintCategories });
  const rules: [CompletionCheckItem['severity'], id: string, isRaised: boolean, message: string][] = [
    [
      'blocker',
      'no_disposition',
      !chart.disposition,
      'Patient disposition not set — set it before completing the chart',
    ],
    [
      'blocker',
      'no_patient_sig',
      !isExempt && !hasPatientAnswered(chart, signatures),
      'Patient signature required — collect from the Actions tab',
    ],
    [
      'blocker',
      'no_witness_sig',
      !isExempt && !latestSignature(signatures, 'witness'),
      'Witness signature required — collect from the Actions tab',
    ],
    ['warning', 'no_vitals', !chart.isFastTrack && vitals.length === 0, 'No vitals documented'],
    [
      'warning',
      'no_treatment_notes',
      !chart.isFastTrack && !chart.treatmentNotes && treatments.length === 0,
      'No treatment notes on a non-fast-track chart',
    ],
    [
      'blocker',
      'minor_guardian_required',
      required && !isGuardianSettled(guardian),
      `Guardian authorization required (${reasons.map(({ detail }) => detail).join('; ')}). ` +
        'Obtain consent or record an override from the Actions tab to discharge.',
    ],
    [
      'warning',
      'suture_no_release',
      hasSutures(treatments) && !latestSignature(signatures, 'suture_release'),
      'Sutures documented — suture release signature required',
    ],
  ];
  return rules.flatMap(([severity, id, isRaised, message]) => (isRaised ? { id, message, severity } : []));
}

/** Adds the assistant's advice as warnings, even what it calls a blocker. What the rules already say isn't repeated. */
export function withAdvice(items: CompletionCheckItem[], advice: AdvisoryItem[]): CompletionCheckItem[] {
  const known = new Set(items.map(({ id }) => id));
  return [
    ...items,
    ...advice
      .filter(({ field }) => !known.has(field))
      .map(({ field, message }) => ({ id: `ai_${field}`, message, severity: 'warning' as const })),
  ];
}
