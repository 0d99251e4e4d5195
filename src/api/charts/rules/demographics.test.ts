import { mapRowToNativeChart, type ChartRow } from '../chart';

import { demographicsOf, demographicsPatch, withAge, withDob, type Demographics } from './demographics';

const chart = mapRowToNativeChart({ patient_record: 'Unknown Male', patient_age: '40' } as ChartRow);
const before = demographicsOf(chart);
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
])('%s', (_case, changes, patch) => expect(demographicsPatch(changes, before)).toMatchObject(patch));

test('what nobody touched stays as colleagues left it', () =>
  expect(demographicsPatch({ allergies: '' }, before)).toEqual({ allergies: null }));

test('a chart with only a shown name begins with its words', () =>
  expect(before).toMatchObject({ firstName: 'Unknown', lastName: 'Male', age: '40', dob: '' }));
