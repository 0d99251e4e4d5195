import {
  EMPTY_INTAKE,
  missingItems,
  toBlankIntake,
  toChartIntake,
  type IntakeWizardData,
} from './intakeForm';

const creation = { eventId: 'event', userId: 'maya', now: '2026-06-14T08:00:00.000Z' };
const charted = (data: Partial<IntakeWizardData>, pseudonym?: string) =>
  toChartIntake({ ...EMPTY_INTAKE, ...data }, { ...creation, pseudonym });

beforeEach(() => jest.useFakeTimers({ now: new Date('2026-06-14T08:00:00') }));
afterEach(() => jest.useRealTimers());

test.each([
  ['on the 18th birthday', { dateOfBirth: '2008-06-14' }, 18, '2008-06-14', false],
  ['on the day before it', { dateOfBirth: '2008-06-15' }, 17, '2008-06-15', true],
  ['a baby whose age was guessed', { estimatedAge: '0' }, 0, null, true],
  ['a guess invents no date', { estimatedAge: '30' }, 30, null, false],
  ['nothing known', {}, null, null, false],
])('age, date of birth and minor: %s', (_, data, patient_age, patient_dob, minor) => {
  expect(charted(data)).toMatchObject({ patient_age, patient_dob, minor });
});

test('whoever is charted afterwards has the age and the time of then', () => {
  const seenAt = '2026-06-10T12:00:00.000Z';
  expect(charted({ seenAt, dateOfBirth: '2008-06-14' })).toMatchObject({
    intake_time: seenAt,
    patient_age: 17,
    minor: true,
  });
});

test.each<[Partial<IntakeWizardData>, string | undefined, object]>([
  [
    { firstName: ' Sam ', lastName: 'Reyes' },
    undefined,
    { patient_record: 'Sam Reyes', search_name: 'sam reyes' },
  ],
  [{ patientClassification: 'talent' }, undefined, { patient_record: 'Unknown Talent' }],
  [{ noId: true, gender: 'Male', firstName: 'Sam' }, undefined, { patient_record: 'Unknown Male' }],
  [
    { noId: true, unknownDescriptor: 'Blue clothing' },
    'Blue Patient 3',
    { patient_record: 'Blue Patient 3', patient_first_name: 'Blue', patient_last_name: 'Patient 3' },
  ],
])('a patient is called by what is known: %j', (data, pseudonym, names) => {
  expect(charted(data, pseudonym)).toMatchObject(names);
});

test.each<[Partial<IntakeWizardData>, string | null]>([
  [{ isAlert: true }, 'green'],
  [{ isAlert: false }, null],
  [{ isAlert: false, triageLevel: 'red' }, 'red'],
])('nobody who is not alert is green unless somebody has chosen it: %j', (data, triage_level) => {
  expect(charted(data)).toMatchObject({ triage_level });
});

test('allergies without a list stay allergies, and what was never asked stays open', () => {
  expect(charted({ allergyStatus: 'yes' }).allergies).toBe('Yes (not specified)');
  expect(charted({}).allergies).toBeUndefined();
  const blank = toBlankIntake({ ...EMPTY_INTAKE, linkedUnitId: 'cart' }, creation);
  expect(blank).toMatchObject({
    is_alert: null,
    triage_level: null,
    linked_unit: 'cart',
    patient_record: 'Unknown Patient 1',
    unknown_pseudonym: 'Unknown Patient 1',
  });
  expect(missingItems(EMPTY_INTAKE)).toHaveLength(6);
});

test('what was entered for staff stays out of the chart of a guest', () => {
  const staff = { staffDepartment: 'Security', managerNotified: true };
  expect(charted({ ...staff, patientClassification: 'staff' })).toMatchObject({
    staff_department: 'Security',
  });
  expect(charted({ ...staff, patientClassification: 'guest' })).not.toHaveProperty('staff_department');
});
