import { formatDobUS } from '@/api/charts/rules/birthDates';

import { EMPTY_PATIENT, toFieldPatient, withTypedAge } from './patientForm';

test.each([
  ['1.5', '1'],
  ['0,5', '0'],
  ['.5', '0'],
  ['15', '15'],
])('an age typed as %s is stored as %s, with the date of birth that gives it', (typed, patientAge) => {
  const patientDob = `${new Date().getFullYear() - Number(patientAge)}-01-01`;
  let form = { ...EMPTY_PATIENT, dateOfBirth: formatDobUS(patientDob) };
  for (const key of typed) form = { ...form, ...withTypedAge(form, form.age + key) };
  expect(toFieldPatient(form)).toMatchObject({ patientAge, patientDob });
});
