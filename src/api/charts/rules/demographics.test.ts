import { mapRowToNativeChart, type ChartRow } from '../chart';

import { demographicsOf, demographicsPatch, withAge, withDob, type Demographics } from './demographics';

const chartOf = (name: string, row?: Partial<ChartRow>) =>
  mapRowToNativeChart({ patient_record: name, patient_age: '40', ...row } as ChartRow);
const before = demographicsOf(chartOf('Tom Hill'));
const tenYearsAgo = `${new Date().getFullYear() - 10}-01-01`;

test.each<[string, Partial<Demographics>, object]>([
  [
    'a new name is found by the search',
    { firstName: 'Pat ', lastName: 'de la Cruz' },
    {
      patient_record: 'Pat de la Cruz',
      patient_first_name: 'Pat',
      patient_last_name: 'de la Cruz',
      search_name: 'pat de la cruz',
    },
  ],
  [
    'a wrong name can be taken away',
    { firstName: '', lastName: '' },
    {
      patient_record: 'Unknown patient',
      patient_first_name: null,
      patient_last_name: null,
      search_name: 'unknown patient',
    },
  ],
  ['a typed age makes a minor', withAge('17'), { patient_age: '17', patient_dob: null, minor: true }],
  ['so does a baby’s', withAge('.5'), { patient_age: '0', minor: true }],
  ['so does a date', withDob(tenYearsAgo), { patient_age: '10', patient_dob: tenYearsAgo, minor: true }],
  [
    'an emptied age is told by the date again',
    { ...withDob(tenYearsAgo), ...withAge('', tenYearsAgo) },
    { patient_age: '10', patient_dob: tenYearsAgo, minor: true },
  ],
  [
    'a cleared date leaves the age',
    { ...withDob(tenYearsAgo), ...withDob('') },
    { patient_age: '10', patient_dob: null, minor: true },
  ],
])('%s', (_case, changes, patch) =>
  expect(demographicsPatch(changes, before, 'Tom Hill')).toMatchObject(patch),
);

test('what nobody touched stays as colleagues left it', () =>
  expect(demographicsPatch({ allergies: '' }, before, 'Tom Hill')).toEqual({ allergies: null }));

test('a chart with only a shown name begins with its words', () =>
  expect(before).toMatchObject({ firstName: 'Tom', lastName: 'Hill', age: '40', dob: '' }));

const patient1 = { patient_first_name: 'Male', patient_last_name: 'Patient 1' };
test.each<[string, Partial<ChartRow>]>([
  ['Unknown patient', {}],
  ['Unknown Guest', {}],
  ['Male Patient 1', { ...patient1, unknown_pseudonym: 'Male Patient 1' }],
])('nobody is called "%s"', (name, row) => {
  const nameless = demographicsOf(chartOf(name, row));
  expect(nameless).toMatchObject({ firstName: '', lastName: '' });
  expect(demographicsPatch({ age: '41' }, nameless, name)).toMatchObject({
    patient_record: name,
    patient_first_name: null,
    patient_last_name: null,
  });
  expect(demographicsPatch({ firstName: 'Lena' }, nameless, name)).toMatchObject({ patient_record: 'Lena' });
});
