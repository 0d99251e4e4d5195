/** @jest-environment ./src/testing/withBackend.ts */
import { ChangedMeanwhile } from '@/services/unsent/writeUnlessChanged';
import { backend, signIn } from '@/testing/backend';
import { MAYA } from '@/testing/people';

import { chooseInColumn } from './chartColumn';

const charts = () => backend.serviceClient().from('charts');
let chartId: string;

beforeEach(async () => {
  await signIn('maya@sentrova.test');
  const chart = { patient_record: 'Kim Ode', patient_care_team: [MAYA], triage_level: 'green' };
  chartId = (await charts().insert(chart).select('id').single().throwOnError()).data!.id;
});
afterEach(() => backend.liftFaults());

const change = (changes: object) => charts().update(changes).eq('id', chartId).throwOnError();
const stored = async () =>
  (await charts().select('triage_level, drug_names').eq('id', chartId).single().throwOnError()).data;

test('an older choice leaves a newer one alone, and only a colleague’s is told', async () => {
  const toYellow = chooseInColumn(chartId, 'triage_level', 'yellow', 'green');
  await backend.fault({ kind: 'refuse', path: '/rest/v1/charts', method: 'PATCH' });
  await expect(toYellow()).rejects.toBeTruthy();
  await chooseInColumn(chartId, 'triage_level', 'red', 'green')();
  await toYellow();
  expect(await stored()).toMatchObject({ triage_level: 'red' });

  await change({ triage_level: 'purple' });
  await expect(chooseInColumn(chartId, 'triage_level', 'blue', 'red')()).rejects.toThrow(ChangedMeanwhile);
  await chooseInColumn(chartId, 'triage_level', 'blue', 'purple')();
  expect(await stored()).toMatchObject({ triage_level: 'blue' });
});

test('whoever saw no answer has not seen a colleague’s “No”, but an empty column shows as a switch that is off', async () => {
  await change({ decisional_capacity_bool: false });
  const yes = chooseInColumn(chartId, 'decisional_capacity_bool', true, null);
  await expect(yes()).rejects.toThrow(ChangedMeanwhile);
  await chooseInColumn(chartId, 'alcohol_involved', true, false)();
  const columns = 'decisional_capacity_bool, alcohol_involved';
  const { data } = await charts().select(columns).eq('id', chartId).single().throwOnError();
  expect(data).toEqual({ decisional_capacity_bool: false, alcohol_involved: true });
});

test('whoever adds and removes drugs keeps what a colleague has added meanwhile', async () => {
  await change({ drug_names: ['Alcohol', 'Cannabis', 'MDMA'] });
  await chooseInColumn(chartId, 'drug_names', ['Cannabis', 'Ketamine'], ['Alcohol', 'Cannabis'])();
  expect(await stored()).toMatchObject({ drug_names: ['Cannabis', 'MDMA', 'Ketamine'] });
});
