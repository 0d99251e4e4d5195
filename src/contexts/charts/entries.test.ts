/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';

import * as careTeam from '@/api/charts/careTeam';
import { fetchChartText } from '@/api/charts/chart';
import * as dictation from '@/api/charts/dictation';
import * as vitals from '@/api/charts/vitals';
import type { VitalFields } from '@/api/charts/vitals';
import { randomUuid } from '@/lib/randomUuid';
import { dropAlerts, waitingAlerts } from '@/services/alertQueue';
import { draftFiles } from '@/services/unsent/drafts';
import { endQuestions } from '@/services/waitingQuestions';
import { backend, signIn } from '@/testing/backend';
import { GRACE, MAYA } from '@/testing/people';

import { dictations } from './dictations';
import { entries, removeEntry, sendEntry } from './entries';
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

const set = (fields: Partial<VitalFields>, id = randomUuid()): VitalsEntry => ({
  ...entryOf(id),
  steps: [{ act: 'create', fields: { recordedAt: AT, ...fields }, team: [] }],
});
/** Corrects `fields` of a set of vital signs that held `was` before. */
const correction = (
  id: string,
  fields: Partial<VitalFields>,
  was: Partial<VitalFields> = {},
): VitalsEntry => ({
  ...entryOf(id),
  steps: [{ act: 'correct', fields, was: { recordedAt: AT, ...was }, team: [] }],
});
const entryOf = (id: string) => ({ kind: 'vitals', id, chartId, writer: maya }) as const;
const stored = async () =>
  (
    await service
      .from('chart_vitals')
      .select('spo2, heart_rate, entered_by, changed_by')
      .eq('chart_id', chartId)
  ).data;
const whatWaits = async () => (await AsyncStorage.getAllKeys()).filter((key) => key.includes('_entry_'));
const cutOff = () => backend.fault({ kind: 'fail', path: '/rest/v1/', times: null });

test('a set that was taken while the database restarts reaches the chart by itself', async () => {
  const body = { code: 'PGRST002', message: 'Could not query the database for the schema cache. Retrying.' };
  await backend.fault({ kind: 'fail', path: '/rest/v1/', times: null, body });
  expect(await sendEntry(set({ spo2: 93 }))).toBe('kept');
  await backend.liftFaults();
  await waitFor(async () => expect(await stored()).toMatchObject([{ spo2: 93 }]));
  expect(await whatWaits()).toEqual([]);
});

test('a set that was taken and corrected without a network reaches the chart after a restart, once', async () => {
  await cutOff();
  const first = set({ spo2: 88, heartRate: 80 });
  expect(await sendEntry(first)).toBe('kept');
  expect(await sendEntry(correction(first.id, { heartRate: 90 }, { heartRate: 80 }))).toBe('kept');
  leave();
  await backend.liftFaults();

  // Somebody else uses the phone meanwhile.
  entries.follow('somebody')();
  expect(await stored()).toEqual([]);
  leave = entries.follow(maya);
  await waitFor(async () =>
    expect(await stored()).toEqual([{ spo2: 88, heart_rate: 90, entered_by: maya, changed_by: maya }]),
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
  expect(await sendEntry(correction(id, { heartRate: null }, { spo2: 98, heartRate: 80 }))).toBe('sent');
  expect(await stored()).toEqual([{ spo2: 88, heart_rate: null, entered_by: maya, changed_by: maya }]);
});

test('a correction of what a colleague has deleted meanwhile still shows, to be discarded', async () => {
  const { id } = set({});
  const lost = correction(id, { spo2: 88 });
  await expect(sendEntry(lost)).rejects.toThrow('has been deleted');
  const { vitals } = withUnsent({ vitals: [], treatments: [] }, [lost]);
  expect(vitals).toMatchObject([{ id, spo2: 88, recordedAt: AT, enteredBy: maya }]);
});

test('a correction without a change needs no network', async () => {
  const { id } = set({});
  await sendEntry(set({ spo2: 98 }, id));
  await cutOff();
  expect(await sendEntry(correction(id, {}, { spo2: 98 }))).toBe('sent');
  expect(await whatWaits()).toEqual([]);
});

test.each([
  ['a colleague has entered', { entered_by: null }, {}],
  ['the chart of another crew holds', {}, { patient_care_team: [] }],
])('the deletion of what %s is taken back with a word', async (_, changes, crew) => {
  const { id } = set({});
  await sendEntry(set({ spo2: 98 }, id));
  const chart = { vitals: await vitals.fetchVitalsForChart(chartId), treatments: [] };
  await service.from('chart_vitals').update(changes).eq('id', id);
  await service.from('charts').update(crew).eq('id', chartId);
  const shown = () => withUnsent(chart, [entries.find(id)!]).vitals.length;

  removeEntry('vitals', chartId, id);
  expect(shown()).toBe(0);
  await waitFor(() => expect(entries.find(id)?.refusal).toBe("You don't have permission to do that."));
  expect(shown()).toBe(1);
  expect(waitingAlerts()).toMatchObject([{ title: 'Not deleted' }]);
  dropAlerts();
});

test('whoever helped is on the care team, also when that got lost at first', async () => {
  jest.spyOn(careTeam, 'addToCareTeam').mockRejectedValueOnce(new TypeError('Network request failed'));
  const helped = set({ spo2: 98 });
  helped.steps[0]!.team = [GRACE];
  expect(await sendEntry(helped)).toBe('kept');
  expect(await entries.send(helped.id)).toBe('sent');
  const { data } = await service.from('charts').select('patient_care_team').eq('id', chartId).single();
  expect(data!.patient_care_team).toEqual([MAYA, GRACE]);
});

test('what waits for a chart is there before somebody completes it, or is named', async () => {
  await cutOff();
  await sendEntry(set({ spo2: 95 }));
  notes.open(noteKey(chartId, 'treatment_notes'), '');
  notes.write(noteKey(chartId, 'treatment_notes'), 'Ice');
  jest.spyOn(draftFiles, 'find').mockResolvedValue('file:///said.m4a');
  jest.spyOn(draftFiles, 'forget').mockResolvedValue();
  const transcribe = jest
    .spyOn(dictation, 'transcribe')
    .mockRejectedValue(new TypeError('Network request failed'));
  dictations.keep('said', { chartId, column: 'intake_notes' });
  expect((await sendWaiting(chartId)).records).toEqual(['a dictation', 'vital signs', 'treatment notes']);
  transcribe.mockResolvedValue('Calm.');
  dropAlerts();
  await backend.liftFaults();
  await backend.fault({ kind: 'fail', path: '/rest/v1/chart_vitals' });
  await backend.fault({ kind: 'fail', path: '/rest/v1/rpc/save_chart_text' });
  expect((await sendWaiting(chartId)).records).toEqual([]);
  expect(await stored()).toMatchObject([{ spo2: 95 }]);
  expect(await fetchChartText(chartId, 'treatment_notes')).toBe('Ice');
  expect(await fetchChartText(chartId, 'intake_notes')).toBe('Calm.');

  // A dictation that the server can't transcribe is told of each time the chart is to be completed, and may be discarded.
  transcribe.mockRejectedValue(new Error('Too busy.'));
  dictations.keep('unclear', { chartId, column: 'intake_notes' });
  const isTold = async () => {
    dropAlerts();
    expect((await sendWaiting(chartId)).records).toEqual(['a dictation']);
    expect(waitingAlerts()).toMatchObject([{ title: 'Transcription Error' }]);
  };
  await isTold();
  await isTold();
  waitingAlerts()[0]!.buttons.find(({ text }) => text === 'Discard')!.onPress!();
  expect((await sendWaiting(chartId)).records).toEqual([]);
  dropAlerts();
});

test('a line that never answers holds nobody up for long, and what waits is named and kept', async () => {
  const never = new Promise<never>(() => {});
  jest.spyOn(vitals, 'addVital').mockReturnValueOnce(never);
  jest.spyOn(dictation, 'transcribe').mockReturnValueOnce(never);
  jest.spyOn(draftFiles, 'find').mockResolvedValueOnce('file:///said.m4a');
  const entry = set({ spo2: 95 });
  entries.keep(entry.id, entry);
  dictations.keep('unheard', { chartId, column: 'intake_notes' });
  jest.useFakeTimers();
  const told = jest.fn();
  void sendWaiting(chartId).then(told);
  await jest.advanceTimersByTimeAsync(20_000);
  jest.useRealTimers();
  expect(told).toHaveBeenCalledWith({ records: ['a dictation', 'vital signs'], hasPhotos: false });
  expect(await whatWaits()).toHaveLength(1);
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
  // The writer has gone on to the next patient, so an alert tells them.
  const [told, ...others] = waitingAlerts();
  expect(told).toMatchObject({ title: 'Not in the chart', message: expect.stringMatching('is completed') });
  expect(others).toEqual([]);
  // If the server refuses an entry while its form is open, the form keeps it and shows why. There is no alert.
  await expect(sendEntry(set({ spo2: 96 }))).rejects.toThrow('This chart is completed');
  await waitFor(async () => expect(await whatWaits()).toHaveLength(1));
  expect(waitingAlerts()).toEqual([told]);

  // A writer who signs out before reading the alert is told again.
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
  const update = jest.spyOn(vitals, 'updateVital').mockImplementationOnce(async (id, changes) => {
    await vitals.updateVital(id, changes);
    throw new TypeError('Network request failed');
  });
  const sending = sendEntry(correction(first.id, { spo2: 88, heartRate: 81 }, { spo2: 98, heartRate: 80 }));
  await waitFor(async () => expect(await stored()).toMatchObject([{ spo2: 88, heart_rate: 81 }]));
  await service.from('chart_vitals').update({ spo2: 90 }).eq('id', first.id).throwOnError();
  await sending;
  await waitFor(async () => expect(await whatWaits()).toEqual([]), { timeout: 8_000 });
  expect(await stored()).toMatchObject([{ spo2: 90, heart_rate: 81 }]);
  update.mockRestore();
});
