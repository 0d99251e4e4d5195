import {
  buildFastTrackChartPayload,
  EMPTY_FAST_TRACK,
  shownInterventions,
  withInterventions,
  type FastTrackForm,
} from './fastTrack';
import { encodeHandoffQR, parseHandoffQR } from './handOffCode';

const now = '2026-05-01T20:15:00.000Z';
const payload = (form: Partial<FastTrackForm>) =>
  buildFastTrackChartPayload({ ...EMPTY_FAST_TRACK, ...form }, { providerId: 'maya', now });

test.each<[Partial<FastTrackForm>, object]>([
  [{ age: '0' }, { patient_age: 0, patient_dob: null, minor: true }],
  [{ age: '18' }, { patient_age: 18, minor: false }],
  [{ age: '250' }, { patient_age: null, minor: false }],
  [{ dob: '2999-01-01' }, { patient_age: null, patient_dob: '2999-01-01', minor: false }],
  [{ classification: 'talent' }, { patient_record: 'Unknown Talent', search_name: 'unknown talent' }],
  [{ lastName: ' Quist ' }, { patient_record: 'Quist', patient_first_name: undefined }],
  [{ allergyStatus: 'yes', allergies: 'Aspirin' }, { allergies: 'Aspirin' }],
  [{ classification: 'staff' }, { staff_department: undefined, manager_notified: false }],
])('%j is charted as %j', (form, chart) => {
  expect(payload(form).chartData).toMatchObject(chart);
});

test('a department is only kept of staff', () => {
  expect(payload({ staffDepartment: 'Security' }).chartData).not.toHaveProperty('staff_department');
});

test('a medicine is a treatment of its own kind, and goes with its chip', () => {
  const interventions = ['Ice Pack', 'OTC Medication'];
  expect(payload({ interventions, otcMedName: 'Ibuprofen ', otcMedDose: '400 mg' }).treatments).toEqual([
    { performedAt: now, treatmentType: 'other', notes: 'Ice Pack' },
    {
      performedAt: now,
      treatmentType: 'otc',
      otcName: 'Ibuprofen',
      otcDose: '400 mg',
      notes: 'OTC Medication: Ibuprofen',
    },
  ]);
  expect(withInterventions(['Ice Pack'])).toMatchObject({ otcMedName: '', otcMedDose: '' });
});

test('what was chosen beyond the first eight shows too, and the medicine always', () => {
  const ten = [...'abcdefghij'];
  const first = [...'abcdefgh', 'OTC Medication'];
  expect(shownInterventions(ten, [])).toEqual({ shown: first, hiddenCount: 2 });
  expect(shownInterventions(ten, ['j'])).toEqual({ shown: [...first, 'j'], hiddenCount: 1 });
  expect(shownInterventions(undefined, ['mine'])).toEqual({ shown: ['mine'], hiddenCount: 0 });
});

test('the transfer code is written as other versions read it', () => {
  expect(encodeHandoffQR({ chartRef: 'c1', incidentId: '', mrn: '' })).toBe(
    '{"v":1,"chart":"c1","incident":""}',
  );
});

test.each([
  ['{"v":1,"chart":"c1","incident":"","mrn":"M1"}', { chartRef: 'c1', incidentId: '', mrn: 'M1' }],
  [' ABC123 ', { mrn: 'ABC123' }],
  ['{"chart":7,"mrn":"M1"}', { mrn: 'M1' }],
  ['{}', null],
  ['{bad', null],
  ['', null],
])('%s is read as %j', (text, handOff) => {
  expect(parseHandoffQR(text)).toEqual(handOff);
});
