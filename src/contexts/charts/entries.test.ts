/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';

import { fetchChartText } from '@/api/charts/chart';
import { chartRecord } from '@/api/charts/reads';
import * as vitals from '@/api/charts/vitals';
import { randomUuid } from '@/lib/randomUuid';
import { waitingAlerts } from '@/services/alertQueue';
import { queries } from '@/services/data/reads';
import { endQuestions } from '@/services/waitingQuestions';
import { backend, signIn } from '@/testing/backend';
import { MAYA } from '@/testing/people';

import { entries, sendEntry } from './entries';
import { noteKey, notes } from './notes';
import { sendWaiting } from './sendWaiting';
import { withUnsent, type VitalsEntry } from './unsentEntry';

const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');
const AT = '2026-06-06T14:05:00.000Z';
const service = backend.serviceClient();
let maya: string;
let chartId: string;
let leave: () => void;

beforeAll(async () => {
  jest.spyOn(console, 'warn').mockImplementation();
  maya = await signIn('maya@sentrova.test');
});
beforeEach(async () => {
  const chart = { patient_record: 'Kim Ode', patient_care_team: [MAYA], disposition: 'Treated & Released' };
  chartId = (await service.from('charts').insert(chart).select('id').single().throwOnError()).data!.id;
  leave = entries.follow(maya);
});
afterEach(async () => {
  leave();
  await AsyncStorage.clear();
  await backend.liftFaults();
});

const set = (fields: VitalsEntry['fields'], id = randomUuid(), isCorrection = false): VitalsEntry => ({
  kind: 'vitals',
  id,
  chartId,
  at: AT,
  isCorrection,
  fields: isCorrection ? fields : { recordedAt: AT, ...fields },
  writer: maya,
  team: [],
});
const stored = async () =>
  (
    await service
      .from('chart_vitals')
      .select('spo2, heart_rate, entered_by, changed_by')
      .eq('chart_id', chartId)
  ).data;
const whatWaits = async () => (await AsyncStorage.getAllKeys()).filter((key) => key.includes('_entry_'));
const cutOff = () => backend.fault({ kind: 'fail', path: '/rest/v1/', times: null });

test('a set that was taken and corrected without a network reaches the chart after a restart, once', async () => {
  await cutOff();
  const first = set({ spo2: 88, heartRate: 80 });
  expect(await sendEntry(first)).toBe('kept');
  expect(await sendEntry(set({ heartRate: 90 }, first.id, true))).toBe('kept');
  leave();
  await backend.liftFaults();

  // Somebody else uses the phone meanwhile.
  entries.follow('somebody')();
  expect(await stored()).toEqual([]);
  leave = entries.follow(maya);
  await waitFor(async () =>
    expect(await stored()).toEqual([{ spo2: 88, heart_rate: 90, entered_by: maya, changed_by: null }]),
  );
  await waitFor(async () => expect(await whatWaits()).toEqual([]));
});

test('vitals are sent on a network that the phone has not confirmed', async () => {
  setNetwork(true, false);
  expect(await sendEntry(set({ spo2: 94 }))).toBe('sent');
  expect(await stored()).toMatchObject([{ spo2: 94 }]);
  setNetwork(true);
});

test('a correction leaves alone what a colleague has corrected meanwhile', async () => {
  const { id } = set({});
  await sendEntry(set({ spo2: 98, heartRate: 80 }, id));
  await service.from('chart_vitals').update({ spo2: 88 }).eq('id', id).throwOnError();
  expect(await sendEntry(set({ heartRate: null }, id, true))).toBe('sent');
  expect(await stored()).toEqual([{ spo2: 88, heart_rate: null, entered_by: maya, changed_by: maya }]);
});

test('a correction of what a colleague has deleted meanwhile still shows, to be discarded', async () => {
  const { id } = set({});
  const lost = set({ spo2: 88 }, id, true);
  await expect(sendEntry(lost)).rejects.toBeTruthy();
  const { vitals } = withUnsent({ vitals: [], treatments: [] }, [lost]);
  expect(vitals).toMatchObject([{ id, spo2: 88, recordedAt: AT, enteredBy: maya }]);
});

test('what waits for a chart is there before somebody completes it', async () => {
  await cutOff();
  await sendEntry(set({ spo2: 95 }));
  notes.open(noteKey(chartId, 'treatment_notes'), '');
  notes.write(noteKey(chartId, 'treatment_notes'), 'Ice');
  await backend.liftFaults();
  await backend.fault({ kind: 'fail', path: '/rest/v1/chart_vitals' });
  await sendWaiting(chartId);
  expect(await stored()).toMatchObject([{ spo2: 95 }]);
  expect(await fetchChartText(chartId, 'treatment_notes')).toBe('Ice');
});

test('what came too late for a completed chart waits until somebody opens it again', async () => {
  await cutOff();
  await sendEntry(set({ spo2: 97 }));
  await backend.liftFaults();
  await service.from('charts').update({ chart_status: 'completed' }).eq('id', chartId).throwOnError();
  entries.sendAll();
  await waitFor(async () => {
    const [key] = await whatWaits();
    expect(await AsyncStorage.getItem(key!)).toMatch('This chart is completed');
  });
  // Its writer has gone on to the next patient.
  const [told, ...others] = waitingAlerts();
  expect(told).toMatchObject({ title: 'Not in the chart', message: expect.stringMatching('is completed') });
  expect(others).toEqual([]);
  // What is refused while somebody waits for it stays in their form instead.
  await expect(sendEntry(set({ spo2: 96 }))).rejects.toThrow('This chart is completed');
  expect(await whatWaits()).toHaveLength(1);
  expect(waitingAlerts()).toEqual([told]);

  // Whoever signs out without having read it is told again.
  endQuestions();
  expect(waitingAlerts()).toEqual([]);
  await new Promise((done) => setTimeout(done, 150));
  entries.sendAll();
  await waitFor(() => expect(waitingAlerts()).toMatchObject([{ title: 'Not in the chart' }]));

  await service.from('charts').update({ chart_status: 'in_progress' }).eq('id', chartId).throwOnError();
  entries.sendAll();
  await waitFor(async () => expect(await stored()).toMatchObject([{ spo2: 97 }]));
});

test('a correction whose answer got lost undoes none that a colleague has made since', async () => {
  const first = set({ spo2: 98, heartRate: 80 });
  await sendEntry(first);
  await chartRecord(chartId)
    .load()
    .then((record) => queries.setQueryData(chartRecord(chartId).name, record));
  const update = jest.spyOn(vitals, 'updateVital').mockImplementationOnce(async (id, changes) => {
    await vitals.updateVital(id, changes);
    throw new TypeError('Network request failed');
  });
  const correction = sendEntry(set({ spo2: 88, heartRate: 81 }, first.id, true));
  await waitFor(async () => expect(await stored()).toMatchObject([{ spo2: 88, heart_rate: 81 }]));
  await service.from('chart_vitals').update({ spo2: 90 }).eq('id', first.id).throwOnError();
  await correction;
  await waitFor(async () => expect(await whatWaits()).toEqual([]), { timeout: 8_000 });
  expect(await stored()).toMatchObject([{ spo2: 90, heart_rate: 81 }]);
  update.mockRestore();
});
