import { compareAccounts, type PatientFacts } from './samePatient';

const SAM = { patient_first_name: 'Sam', patient_last_name: 'Ode' };

test.each<[string, PatientFacts, PatientFacts, PatientFacts, string[]]>([
  [
    'fills in what nobody had asked',
    { patient_sex: 'Unknown', is_alert: null },
    { patient_sex: 'Male', is_alert: false },
    { patient_sex: 'Male', is_alert: false },
    [],
  ],
  ['completes a name', { patient_first_name: 'sam ' }, SAM, SAM, []],
  ['makes no third person of two names', { patient_first_name: 'Max' }, SAM, {}, ['Name: Sam Ode']],
  [
    'joins no birthday to another age',
    { patient_age: '34' },
    { patient_age: '36', patient_dob: '1990-05-02' },
    {},
    ['Age: 36, born 05/02/1990'],
  ],
  [
    'adds the birthday that gives the age',
    { patient_age: '36' },
    { patient_age: '36', patient_dob: '1990-05-02' },
    { patient_age: '36', patient_dob: '1990-05-02' },
    [],
  ],
  ['takes nothing away', { ...SAM, is_alert: true }, { is_alert: null, patient_first_name: '' }, {}, []],
  [
    'keeps both of two answers',
    { is_alert: true, chief_complaint: 'FALL' },
    { is_alert: false, chief_complaint: 'Broken wrist' },
    {},
    ['Chief complaint: Broken wrist', 'Alert & oriented: No'],
  ],
])('a second account %s', (_, chart, second, added, otherwise) => {
  expect(compareAccounts(chart, second)).toEqual({ added, otherwise });
});
