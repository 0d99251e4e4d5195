import { mapRowToNativeChart, type ChartRow, type NativeChart } from '../chart';
import type { ChartSignature } from '../signatures';
import type { Treatment } from '../treatments';

import { checkChart, withAdvice } from './completion';

const blank = mapRowToNativeChart({ id: 'chart' } as ChartRow);

const signed = (sigType: ChartSignature['sigType'], more: Partial<ChartSignature> = {}): ChartSignature => ({
  id: sigType,
  sigType,
  signerName: null,
  signerRelation: null,
  signatureData: 'data:image/png;base64,AA',
  signedAt: '2026-07-04T20:00:00Z',
  refusedToSign: false,
  refusedToSignReason: null,
  statement: null,
  ...more,
});
const refusedToSign = signed('patient', { refusedToSign: true, signatureData: null });
const consented = signed('patient', { statement: 'I consent to medical evaluation and treatment.' });

interface Given {
  signatures?: ChartSignature[];
  treatments?: string[];
  guardian?: 'completed' | 'waived' | 'pending';
  ai?: string[];
}

function idsFor(chart: Partial<NativeChart>, given: Given = {}): string[] {
  const { signatures = [], treatments = [], guardian, ai } = given;
  return checkChart({
    chart: { ...blank, ...chart },
    vitals: [],
    treatments: treatments.map((treatmentType) => ({ treatmentType }) as Treatment),
    signatures,
    guardian: guardian ? { status: guardian } : null,
    aiComplaintCategories: ai,
  })
    .filter(({ severity }) => severity === 'blocker')
    .map(({ id }) => id);
}

const released = { disposition: 'Treated & Released' };
const refused = { disposition: 'Refused Care' };
const witnessed = signed('witness');

test.each<[string, string[], Partial<NativeChart>, Given]>([
  ['an open end', ['no_disposition', 'no_patient_sig', 'no_witness_sig'], {}, {}],
  ['a release', [], released, {}],
  ['a death', [], { disposition: 'Patient Deceased' }, {}],
  ['a refusal nobody has witnessed', ['no_witness_sig'], refused, { signatures: [refusedToSign] }],
  ['a refusal', [], refused, { signatures: [refusedToSign, witnessed] }],
  [
    'a refusal after a Fast Track',
    ['no_patient_sig', 'no_witness_sig'],
    { ...refused, isFastTrack: true },
    {},
  ],
  ['a consent in place of a refusal', ['no_patient_sig'], refused, { signatures: [consented, witnessed] }],
  ['a minor with a sprain', [], { ...released, minor: true, chiefComplaint: 'Ankle sprain' }, {}],
  [
    'a minor whom the assistant finds drunk',
    ['minor_guardian_required'],
    { ...released, minor: true },
    { ai: ['Intoxication'], guardian: 'pending' },
  ],
  [
    'a minor without their guardian',
    [],
    { ...released, minor: true, isAlert: false },
    { guardian: 'waived' },
  ],
])('%s is kept open by %j', (_name, blockers, chart, given) => {
  expect(idsFor(chart, given)).toEqual(blockers);
});

test('the assistant never blocks, and repeats nothing', () => {
  const items = checkChart({
    chart: { ...blank, ...released },
    vitals: [],
    treatments: [],
    signatures: [],
    guardian: null,
  });
  const advised = withAdvice(items, [
    { field: 'no_vitals', message: 'No vitals' },
    { field: 'allergies', message: 'Allergies are missing' },
  ]);
  expect(advised.map(({ id, severity }) => [id, severity])).toEqual([
    ['no_vitals', 'warning'],
    ['no_treatment_notes', 'warning'],
    ['ai_allergies', 'warning'],
  ]);
});
