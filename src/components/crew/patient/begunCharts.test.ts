/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';

import type { OfCall } from '@/api/charts/uncharted';
import { fieldChart, newFieldChartIds, updateFieldChart } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { noteKey, sendNote } from '@/contexts/charts/notes';
import { randomUuid } from '@/lib/randomUuid';
import type { AlertButton } from '@/services/alertQueue';
import { forgetReads, loadNow, queries } from '@/services/data/reads';
import { drafts, writeAs } from '@/services/drafts';
import { navigationRef } from '@/services/navigation';
import { backend, signIn } from '@/testing/backend';
import { hushConsole } from '@/testing/hushConsole';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA, OWEN } from '@/testing/people';
import { setShifts } from '@/testing/shifts';

import { findBegun, joinOldest, useCreatePatient, useOpenFieldChart } from './begunCharts';
import {
  callOf,
  closeFieldPatient,
  knownFieldChart,
  showTransferCode,
  startFieldChart,
  useFieldPatientView,
} from './patientOfCall';
import { useShowCode } from './useShowCode';

const mockMaya = { user: { userId: MAYA, firstName: 'Maya' }, userProfile: { fullName: 'Maya Torres' } };
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => mockMaya }));
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual<object>('@react-navigation/native'),
  useNavigation: () => ({ navigate: () => {} }),
}));
let mockCall: OfCall;
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({ useActiveAssignment: () => mockCall }));
const mockAlerts: string[] = [];
let mockButtons: string[] = [];
let mockAnswer = 'Same patient';
let mockMeanwhile: () => PromiseLike<unknown> = async () => {};
jest.mock('@/services/alert', () => ({
  async showAlert(title: string, message: string, buttons: AlertButton[] = []) {
    mockAlerts.push(`${title}: ${message}`);
    mockButtons = buttons.map(({ text }) => text);
    const answer = buttons.find(({ text }) => text === mockAnswer);
    if (answer) await mockMeanwhile();
    answer?.onPress?.();
  },
}));

const service = backend.serviceClient();
const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

beforeAll(async () => {
  hushConsole();
  await signIn('maya@sentrova.test');
  await setShifts({ bubble_id: 'worked', at: -1, provider: MAYA });
  const cart = {
    bubble_id: 'cart',
    event_id: 'fair',
    unit_id_searchable: 'CART 9',
    crew_1: MAYA,
    crew_2: OWEN,
  };
  await service.from('cad_units').insert(cart).throwOnError();
});

async function newCall(incident_num: number) {
  const { data: incident } = await service
    .from('cad_incidents')
    .insert({ event_id: 'fair', incident_num })
    .select('id')
    .single()
    .throwOnError();
  return {
    incident: { id: incident.id, eventId: 'fair' } as ActiveIncident,
    unitIdSearchable: 'CART 9',
  };
}

/** A colleague's chart of the call's patient. */
async function begin({ incident, unitIdSearchable }: OfCall, fields: object = {}) {
  const { data } = await service
    .from('charts')
    .insert({
      reference_event: 'fair',
      incident_record: incident.id,
      patient_record: 'Milo',
      arrival_method: 'field_contact',
      transport_unit_id: unitIdSearchable,
      wristband_id: randomUuid(),
      created_at: new Date(Date.now() - 1_000),
      ...fields,
    })
    .select('id')
    .single()
    .throwOnError();
  return data;
}

/** The oldest first. */
const chartsOf = async (...ids: string[]) =>
  (await service.from('charts').select().in('id', ids).order('created_at').throwOnError()).data;
const discharge = (id: string) =>
  service.from('charts').update({ discharge_time: new Date() }).eq('id', id).throwOnError();
const owen = () => backend.signedIn('owen@sentrova.test');
const pulse = (chart_id: string) =>
  service.from('chart_vitals').insert({ chart_id, recorded_at: new Date(), heart_rate: 80 }).throwOnError();

test.each<[string, (own: string) => PromiseLike<unknown>, 'pending' | null]>([
  ['and hers holds no more: it can go', async () => {}, 'pending'],
  ['and hers has a pulse by then', pulse, null],
  [
    'and he has written of an allergy in hers by then',
    async (id) => (await owen()).from('charts').update({ allergies: 'Nuts' }).eq('id', id).throwOnError(),
    null,
  ],
  [
    'and he has joined hers by then',
    async (id) =>
      (await owen()).rpc('join_care_team', { p_chart_id: id, p_bubble_user_id: OWEN }).throwOnError(),
    null,
  ],
  [
    'and dispatch has renamed their unit for a while: it can go',
    async () => {
      const dario = await backend.signedIn('dario@sentrova.test');
      for (const unit_id_searchable of ['CART 8', 'CART 9'])
        await dario.from('cad_units').update({ unit_id_searchable }).eq('bubble_id', 'cart').throwOnError();
    },
    'pending',
  ],
  ['and a pulse for hers waits on her phone', (id) => drafts.keep(`chart:${id}:vitals:new`, '{}'), null],
])('Owen has begun the same patient at the same moment, %s', async (_, meanwhile, deletion_status) => {
  const call = await newCall(1);
  const first = await begin(call, { patient_care_team: [OWEN] });
  const ids = newFieldChartIds();
  mockAlerts.length = 0;
  mockMeanwhile = () => meanwhile(ids.chart);

  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, { patientAge: '61' }, ids, { chart: null, known: [] });
  // What she documents from now on goes where Owen reads it.
  expect(await settle()).toMatchObject({ id: first.id, patientAge: '61' });
  expect(await chartsOf(first.id, ids.chart)).toMatchObject([
    { patient_care_team: [OWEN, MAYA], deletion_status: null },
    { deletion_status },
  ]);
  expect(mockAlerts[0]).toMatch(/You then join their care team/);
  expect(mockAlerts.slice(1)).toEqual(
    deletion_status ? [] : [expect.stringMatching(/^Still two charts: .* in yours meanwhile/)],
  );
});

test('nobody goes on in a chart that a colleague puts up for deletion while the question stands there', async () => {
  const call = await newCall(2);
  const ids = newFieldChartIds();
  let { id } = await begin(call);
  mockMeanwhile = () =>
    service.from('charts').update({ deletion_status: 'pending' }).eq('id', id).throwOnError();
  const begun = await findBegun(call, ids);
  expect(begun).toMatchObject({ chart: null });

  ({ id } = await begin(call));
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, { patientAge: '30' }, ids, begun!);
  expect(await settle()).toMatchObject({ id: ids.chart });
  const { data: own } = await service.from('charts').select().eq('id', ids.chart).single().throwOnError();
  expect(own.deletion_status).toBeNull();
  // Nor just after it.
  const late = create(call, { patientAge: '30' }, ids, { chart: { id, patientRecord: 'Milo' }, known: [] });
  await expect(late).rejects.toThrow(/asked to delete/);
});

test('whose chart goes while the question stands there, their earlier one is asked about next', async () => {
  const call = await newCall(3);
  const first = await begin(call, { created_at: new Date(Date.now() - 2_000) });
  let { id } = await begin(call, { patient_record: 'Bo', intake_time: null });
  mockMeanwhile = () => {
    mockAnswer = 'Same patient';
    return service.from('charts').update({ deletion_status: 'pending' }).eq('id', id).throwOnError();
  };
  mockAnswer = 'Bo';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: { id: first.id } });

  ({ id } = await begin(call));
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, { patientAge: '30' }, ids, { chart: null, known: [] });
  expect(await settle()).toMatchObject({ id: first.id });
  const { data: own } = await service.from('charts').select().eq('id', ids.chart).single().throwOnError();
  expect(own.deletion_status).toBe('pending');
});

test.each([
  ['Owen', 'pending'],
  ['Maya', null],
])('whose answer got lost goes on in the oldest chart too: %s came first', async (first, deletion_status) => {
  const call = await newCall(4);
  const create = renderHook(useCreatePatient).result.current;
  const ids = newFieldChartIds();
  const begun = (await findBegun(call, ids))!;
  const owens = first === 'Owen' && (await begin(call));
  loseAnswer('charts', 3);
  await expect(create(call, { patientAge: '61' }, ids, begun)).rejects.toThrow();
  if (!owens) await begin(call);

  mockMeanwhile = async () => {};
  const corrected = newFieldChartIds();
  const { settle } = await create(call, { patientAge: '67' }, corrected, (await findBegun(call, corrected))!);
  expect(await settle()).toMatchObject({ id: owens ? owens.id : ids.chart, patientAge: '67' });
  const { data: own } = await service.from('charts').select().eq('id', ids.chart).single().throwOnError();
  expect(own.deletion_status).toBe(deletion_status);
});

test('who loses the network once theirs is there is asked when it is back', async () => {
  const call = await newCall(5);
  const first = await begin(call);
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  setNetwork(false);
  await backend.fault({ kind: 'fail', path: 'chart_cards', times: null });
  const { settle } = await create(call, { patientAge: '61' }, ids, { chart: null, known: [] });
  expect(await settle()).toMatchObject({ id: ids.chart });

  await backend.liftFaults();
  setNetwork(true);
  await waitFor(async () => {
    expect(await chartsOf(first.id, ids.chart)).toMatchObject([
      { patient_age: '61' },
      { deletion_status: 'pending' },
    ]);
  });
});

test.each([
  ['couldn’t be asked', 'Same patient', '61', 'pending'],
  ['hasn’t said', 'Cancel', '61', 'pending'],
  ['hasn’t said, and has corrected theirs since,', 'Cancel', '67', null],
])('who %s is asked again when they open theirs', async (_, answer, patient_age, deletion_status) => {
  const call = await newCall(7);
  const first = await begin(call);
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  const open = renderHook(useOpenFieldChart).result.current;
  mockMeanwhile = async () => {};
  mockAnswer = answer;
  if (answer !== 'Cancel') await backend.fault({ kind: 'fail', path: 'chart_cards', times: null });
  const patient = { patientAge: '61', isAlert: true };
  const { chart, settle } = await create(call, patient, ids, { chart: null, known: [] });
  expect(await settle()).toMatchObject({ id: ids.chart });

  await backend.liftFaults();
  mockAnswer = 'Same patient';
  mockAlerts.length = 0;
  const is_alert = patient_age === '61';
  if (!is_alert) {
    await updateFieldChart(ids.chart, { patientAge: patient_age });
    await service.from('charts').update({ is_alert }).eq('id', ids.chart).throwOnError();
  }
  open(callOf(call), chart.id, chart);
  // Twice in a row, as a slow phone is pressed.
  open(callOf(call), chart.id, chart);
  await waitFor(async () => {
    expect(await chartsOf(first.id, ids.chart)).toMatchObject([
      { patient_age, is_alert },
      { deletion_status },
    ]);
    expect(mockAlerts.slice(1)).toEqual(deletion_status ? [] : [expect.stringMatching(/^Still two charts/)]);
  });
  expect(mockAlerts[0]).toMatch(/^Chart already started/);
});

test.each([
  ['the other patient has been discharged', (id: string) => discharge(id)],
  ['joining fails at first', () => backend.fault({ kind: 'refuse', path: 'join_care_team' })],
])('notes written since are brought along, also when %s', async (_, meanwhile) => {
  const call = await newCall(11);
  const { id } = await begin(call, { treatment_notes: 'Stung' });
  const create = renderHook(useCreatePatient).result.current;
  const open = renderHook(useOpenFieldChart).result.current;
  mockMeanwhile = async () => {};
  mockAnswer = 'Cancel';
  const { chart, settle } = await create(call, {}, newFieldChartIds(), { chart: null, known: [] });
  await settle();
  const since = { chiefComplaint: 'Wasp', generalImpression: 'Hives', treatmentNotes: 'EpiPen at 21:05.' };
  await updateFieldChart(chart.id, since);
  await meanwhile(id);

  mockAnswer = 'Same patient';
  open(callOf(call), chart.id, chart);
  await waitFor(() => expect(mockAlerts.at(-1)).toMatch(/^Still two charts[^]* unless it is there already/));
  open(callOf(call), chart.id, chart);
  await waitFor(async () => {
    const { data } = await service.from('charts').select().eq('id', id).single();
    expect(data).toMatchObject({
      patient_care_team: [MAYA],
      chief_complaint: 'Wasp',
      general_impression: 'Hives',
      treatment_notes: 'Stung\nMaya Torres noted: Treatment notes: EpiPen at 21:05.',
    });
  });
});

test('hers stays as long as the other chart lacks what she has entered', async () => {
  const inAnHour = new Date(Date.now() + 3_600_000);
  await service.from('events').update({ end_date: inAnHour }).eq('bubble_id', 'fair').throwOnError();
  const call = await newCall(13);
  const { id } = await begin(call, { treatment_notes: 'Stung' });
  mockMeanwhile = () =>
    service
      .from('charts')
      .update({ disposition: 'Treated & Released', chart_status: 'completed' })
      .eq('id', id)
      .throwOnError();
  mockAnswer = 'Same patient';
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, { treatmentNotes: 'EpiPen' }, ids, { chart: null, known: [] });
  await settle();
  expect(mockAlerts.at(-1)).toMatch(/^Still two charts: What you have entered isn’t in the other chart yet/);
  const { data: own } = await service.from('charts').select().eq('id', ids.chart).single().throwOnError();
  expect(own.deletion_status).toBeNull();
  mockMeanwhile = async () => {};
});

test('who is asked about a patient again while with the next one stays with that one', async () => {
  const call = await newCall(10);
  const first = await begin(call);
  const create = renderHook(useCreatePatient).result.current;
  await backend.fault({ kind: 'fail', path: 'chart_cards', times: null });
  await (
    await create(call, { patientName: 'Ana Ruiz', patientAge: '61' }, newFieldChartIds(), {
      chart: null,
      known: [],
    })
  ).settle();
  await backend.liftFaults();
  mockAnswer = 'Another patient';
  const next = await create(call, {}, newFieldChartIds(), { chart: null, known: [] });
  await next.settle();

  mockAnswer = 'Same patient';
  mockAlerts.length = 0;
  setNetwork(false);
  setNetwork(true);
  await waitFor(async () => {
    const { data } = await service.from('charts').select().eq('id', first.id).single();
    expect(data.patient_care_team).toContain(MAYA);
  });
  expect(mockAlerts[0]).toMatch(
    /: Milo\. Is this the same patient as yours, Ana Ruiz, 61, met at \d\d:\d\d\?/,
  );
  await waitFor(async () => {
    const { data } = await service.from('charts').select().eq('incident_record', call.incident.id);
    expect(data!.filter(({ deletion_status }) => deletion_status === 'pending')).toHaveLength(1);
  });
  expect(knownFieldChart(call)).toMatchObject({ id: next.chart.id });
});

test('a unit that comes for its next patient is asked once which of all charts in care is theirs', async () => {
  const call = await newCall(12);
  const ofOthers = { transport_unit_id: 'MEDIC 8', intake_time: null };
  await begin(call, { ...ofOthers, patient_record: 'Ana' });
  const { id } = await begin(call, { ...ofOthers, patient_record: 'Bo' });
  const older = await begin(call, { patient_record: 'Cleo', intake_time: null });
  await begin(call, { treatment_facility: 'tent' });
  mockMeanwhile = async () => {};
  mockAlerts.length = 0;
  mockAnswer = 'Another patient';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: null });
  mockAnswer = 'Bo';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: { id } });
  mockAnswer = 'Cleo';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: older });
  expect(mockAlerts).toEqual(Array(3).fill(expect.stringMatching(/several patients/)));
  // Nobody says that it is another one before they have seen all.
  expect(mockButtons.at(-1)).toBe('Another patient');
  mockAnswer = 'Same patient';
});

test('whose answer got lost hears of their chart, though its patient has been discharged since', async () => {
  const call = await newCall(8);
  const create = renderHook(useCreatePatient).result.current;
  const ids = newFieldChartIds();
  loseAnswer('charts', 3);
  await expect(create(call, { patientAge: '61' }, ids, { chart: null, known: [] })).rejects.toThrow();
  await discharge(ids.chart);

  mockMeanwhile = async () => {};
  mockAlerts.length = 0;
  const later = newFieldChartIds();
  const { settle } = await create(call, { patientAge: '67' }, later, (await findBegun(call, later))!);
  expect(await settle()).toMatchObject({ id: ids.chart, patientAge: '67' });
  expect(mockAlerts).toEqual([
    expect.stringMatching(/first try has arrived.* discharged at \d\d:\d\d, MRN-\d+\. Is this/),
  ]);
  // Whoever comes next isn't taken for a first try.
  mockAnswer = 'Another patient';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: null });
  expect(mockAlerts.slice(1)).toEqual([expect.stringMatching(/^Chart already started: A unit has/)]);
  mockAnswer = 'Same patient';
});

test('who is still entering a patient whom a colleague has treated and released gets that chart', async () => {
  const call = await newCall(18);
  const released = {
    discharge_time: new Date(),
    disposition: 'Treated & Released',
    chart_status: 'completed',
  };
  const { id } = await begin(call, { patient_age: '61', ...released });
  mockAlerts.length = 0;
  const create = renderHook(useCreatePatient).result.current;
  const enter = async (patientAge: string, patientSex?: string) => {
    const ids = newFieldChartIds();
    const begun = (await findBegun(call, ids))!;
    expect((await create(call, { patientAge, patientSex }, ids, begun)).chart).toMatchObject({ id });
  };
  await enter('61');
  expect(mockAlerts).toEqual([expect.stringMatching(/^Chart already started: .*Milo, 61, discharged at/)]);
  // What else she knows waits until somebody opens it again.
  await enter('61', 'Male');
  await waitFor(() => expect(mockAlerts.at(-1)).toMatch(/^Not in the chart: .*Open it again to change it/));
  await service.from('charts').update({ chart_status: 'in_progress' }).eq('id', id).throwOnError();
  expect(await sendNote(noteKey(id, 'treatment_notes'))).toBe(true);
  expect(await chartsOf(id)).toMatchObject([{ treatment_notes: 'Maya Torres noted: Gender: Male.' }]);
});

/** Whoever begins it opens it at once, and may open more of its screens. Answers where they are led. */
function openAtOnce({ incident }: OfCall, chartId: string, screens = ['FieldChart']) {
  const params = { chartId, incidentId: incident.id };
  jest.spyOn(navigationRef, 'isReady').mockReturnValue(true);
  jest
    .spyOn(navigationRef, 'getRootState')
    .mockImplementation(
      () => ({ key: 'root', routes: screens.map((name) => ({ key: name, name, params })) }) as never,
    );
  const go = jest.spyOn(navigationRef, 'dispatch').mockReset();
  return () => go.mock.calls.map(([action]) => action);
}

test('who has opened theirs by then, or shows its code, finds themselves in the one that stays', async () => {
  const call = await newCall(6);
  const first = await begin(call);
  const ids = newFieldChartIds();
  const led = openAtOnce(call, ids.chart);
  const create = renderHook(useCreatePatient).result.current;
  const { chart, settle } = await create(call, {}, ids, { chart: null, known: [] });
  showTransferCode(call, chart);
  await settle();
  expect(renderHook(useFieldPatientView).result.current).toMatchObject({ chart: { id: first.id } });
  const payload = { name: 'FieldChart', params: { chartId: first.id, incidentId: call.incident.id } };
  expect(led()).toEqual([expect.objectContaining({ type: 'REPLACE', payload })]);
});

test('who fills in a form for theirs ends that before it is left', async () => {
  const call = await newCall(19);
  const first = await begin(call);
  const ids = newFieldChartIds();
  const screens = ['ChartDetail', 'AddVital'];
  const led = openAtOnce(call, ids.chart, screens);
  const listen = jest.spyOn(navigationRef, 'addListener').mockReturnValue(() => {});
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, {}, ids, { chart: null, known: [] });
  const settled = settle();
  await waitFor(() => expect(listen).toHaveBeenCalled());
  expect(await chartsOf(first.id, ids.chart)).toMatchObject([
    { patient_care_team: [MAYA] },
    { deletion_status: null },
  ]);
  expect(led()).toEqual([]);

  screens.pop();
  listen.mock.calls[0]![1]({} as never);
  await settled;
  expect(led()).toMatchObject([{ source: 'ChartDetail', payload: { params: { chartId: first.id } } }]);
  expect(await chartsOf(ids.chart)).toMatchObject([{ deletion_status: 'pending' }]);
  listen.mockRestore();
});

test.each([
  ['it goes by itself later', async () => {}, 'pending', []],
  [
    'and a tent goes on in theirs, they are told',
    (id: string) => service.from('charts').update({ treatment_facility: 'tent' }).eq('id', id).throwOnError(),
    null,
    [expect.stringMatching(/^Still two charts: A tent has the patient with your chart/)],
  ],
])('when only the deletion of theirs fails, %s', async (_, meanwhile, deletion_status, told) => {
  const call = await newCall(20);
  const first = await begin(call, { treatment_notes: 'Stung' });
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  mockAlerts.length = 0;
  setNetwork(false);
  await backend.fault({ kind: 'fail', path: 'request-chart-deletion', times: null });
  const { settle } = await create(call, { treatmentNotes: 'EpiPen' }, ids, { chart: null, known: [] });
  expect(await settle()).toMatchObject({ id: first.id });
  await meanwhile(ids.chart);

  await backend.liftFaults();
  setNetwork(true);
  await waitFor(async () => {
    expect(mockAlerts.slice(1)).toEqual(told);
    expect(await chartsOf(first.id, ids.chart)).toMatchObject([
      { treatment_notes: 'Stung\nMaya Torres noted: Treatment notes: EpiPen.' },
      { deletion_status },
    ]);
  });
});

test('who opens theirs is led to the one that stays, until somebody decides that theirs stays too', async () => {
  const call = await newCall(22);
  const first = await begin(call);
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, {}, ids, { chart: null, known: [] });
  await settle();
  mockAlerts.length = 0;
  const led = openAtOnce(call, ids.chart, ['ChartDetail']);
  expect(await joinOldest({ id: ids.chart })).toMatchObject({ id: first.id });
  expect(led()).toMatchObject([{ source: 'ChartDetail', payload: { params: { chartId: first.id } } }]);

  await service.from('charts').update({ deletion_status: 'rejected' }).eq('id', ids.chart).throwOnError();
  for (let times = 0; times < 2; times++) {
    expect(await joinOldest({ id: ids.chart })).toMatchObject({ id: ids.chart });
  }
  expect(led()).toHaveLength(1);
  expect(await chartsOf(ids.chart)).toMatchObject([{ deletion_status: 'rejected' }]);
  expect(mockAlerts).toEqual([]);
});

test('who signs out before they answer is asked again later, and nobody else who uses their phone', async () => {
  const call = await newCall(24);
  const first = await begin(call);
  const ids = newFieldChartIds();
  writeAs('maya');
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, {}, ids, { chart: null, known: [] });
  mockAnswer = 'Cancel';
  await settle();
  await forgetReads();

  mockAnswer = 'Same patient';
  mockAlerts.length = 0;
  writeAs('owen');
  expect(await joinOldest({ id: ids.chart })).toMatchObject({ id: ids.chart });
  expect(mockAlerts).toEqual([]);
  writeAs('maya');
  expect(await joinOldest({ id: ids.chart })).toMatchObject({ id: first.id });
  expect(mockAlerts).toEqual([expect.stringMatching(/^Chart already started/)]);
});

test('whose patient a tent has by then shows no other code for them', async () => {
  const call = await newCall(13);
  await begin(call);
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  const { chart, settle } = await create(call, {}, ids, { chart: null, known: [] });
  showTransferCode(call, chart);
  queries.setQueryData(fieldChart(callOf(call)).name, { ...chart, isInTent: true });
  await settle();
  expect(renderHook(useFieldPatientView).result.current).toMatchObject({ chart: { id: ids.chart } });
});

test.each(['before the question', 'while it stands there'])(
  'whose patient a tent receives with theirs %s brings the other chart’s words there',
  async (when) => {
    const call = await newCall(16);
    const first = await begin(call, { treatment_notes: 'EpiPen' });
    const create = renderHook(useCreatePatient).result.current;
    const { chart, settle } = await create(call, {}, newFieldChartIds(), { chart: null, known: [] });
    const receive = () =>
      service.from('charts').update({ treatment_facility: 'tent' }).eq('id', chart.id).throwOnError();
    if (when === 'before the question') await receive();
    else mockMeanwhile = receive;
    mockAlerts.length = 0;
    expect(await settle()).toMatchObject({ id: chart.id });
    mockMeanwhile = async () => {};
    // Whoever then opens theirs to do so isn't asked again.
    expect(await joinOldest(chart)).toMatchObject({ id: chart.id });
    expect(mockAlerts).toEqual([
      expect.stringMatching(/^Chart already started/),
      expect.stringMatching(/^Still two charts: .* Bring what the chart of Milo.* holds into yours/),
    ]);
    // Nor does theirs go when the tent was just faster.
    const maya = await backend.signedIn('maya@sentrova.test');
    await maya.rpc('ask_for_chart_deletion', { p_chart_id: chart.id, p_only_as_begun: true }).throwOnError();
    expect(await chartsOf(first.id, chart.id)).toMatchObject([
      { patient_care_team: [], deletion_status: null },
      { deletion_status: null },
    ]);
  },
);

test('a code that comes late takes nobody’s form away', async () => {
  mockCall = await newCall(14);
  await begin(mockCall);
  const leaveFor = jest.fn();
  const { result } = renderHook(() => useShowCode(leaveFor));
  await act(() => result.current.showCode());
  act(() => startFieldChart(mockCall));
  act(() => leaveFor.mock.calls[0][0]());
  expect(renderHook(useFieldPatientView).result.current).toMatchObject({ kind: 'create' });
  act(closeFieldPatient);
});

test.each([
  ['Same patient', 1, 'idle'],
  ['Another patient', 0, 'asksSex'],
])('without a network, a code is only for the %s', async (answer, shown, step) => {
  mockCall = await newCall(15);
  await begin(mockCall);
  await loadNow(fieldChart(callOf(mockCall)));
  const leaveFor = jest.fn((open: () => void) => open());
  const { result } = renderHook(() => useShowCode(leaveFor));
  mockAlerts.length = 0;
  mockAnswer = answer;
  setNetwork(false);
  await act(() => result.current.showCode());
  setNetwork(true);
  expect(mockAlerts).toEqual([expect.stringMatching(/^Still the same patient\?: .*Milo/)]);
  expect(leaveFor).toHaveBeenCalledTimes(shown);
  expect(result.current.step).toBe(step);
  act(closeFieldPatient);
  mockAnswer = 'Same patient';
});

test('whoever is brought to a tent after they were released gets an open chart, though their phone missed that', async () => {
  mockCall = await newCall(19);
  const { id } = await begin(mockCall);
  await loadNow(fieldChart(callOf(mockCall)));
  await discharge(id);
  const { result } = renderHook(() => useShowCode((open) => open()));
  await act(() => result.current.showCode());
  await act(() => result.current.createWith('Female'));
  const view = renderHook(useFieldPatientView).result.current;
  expect(view).toMatchObject({ kind: 'transfer', chart: { patientSex: 'Female' } });
  expect(view).not.toMatchObject({ chart: { id } });
  act(closeFieldPatient);
});

test('on a line that brings no answer, the last known code shows soon', async () => {
  mockCall = await newCall(23);
  const { id } = await begin(mockCall);
  await loadNow(fieldChart(callOf(mockCall)));
  const { result } = renderHook(() => useShowCode((open) => open()));
  await backend.fault({ kind: 'slow', path: '/charts', delayMs: 8_000, times: null });
  const begun = Date.now();
  await act(() => result.current.showCode());
  expect(Date.now() - begun).toBeLessThan(5_000);
  await backend.liftFaults();
  expect(renderHook(useFieldPatientView).result.current).toMatchObject({ kind: 'transfer', chart: { id } });
  act(closeFieldPatient);
});

test('the code of another unit’s patient is only shown to whoever says that it is theirs', async () => {
  mockCall = await newCall(17);
  await begin(mockCall, { transport_unit_id: 'MEDIC 8', patient_care_team: [MAYA] });
  const leaveFor = jest.fn();
  const { result } = renderHook(() => useShowCode(leaveFor));
  mockAlerts.length = 0;
  mockAnswer = 'Another patient';
  await act(() => result.current.showCode());
  expect(result.current.step).toBe('asksSex');
  expect(leaveFor).not.toHaveBeenCalled();
  act(() => result.current.cancel());
  mockAnswer = 'Same patient';
  await act(() => result.current.showCode());
  expect(leaveFor).toHaveBeenCalledTimes(1);
  expect(mockAlerts).toEqual(Array(2).fill(expect.stringMatching(/This code is for Milo\./)));
});

test('who can’t join the one that stays is left in theirs', async () => {
  const call = await newCall(9);
  await begin(call);
  const ids = newFieldChartIds();
  const led = openAtOnce(call, ids.chart);
  mockAlerts.length = 0;
  await backend.fault({ kind: 'refuse', path: '/charts', method: 'PATCH', times: null });
  const create = renderHook(useCreatePatient).result.current;
  const { settle } = await create(call, { patientAge: '61' }, ids, { chart: null, known: [] });
  expect(await settle()).toMatchObject({ id: ids.chart });
  await backend.liftFaults();
  expect(mockAlerts.at(-1)).toMatch(/^Still two charts/);
  expect(led()).toEqual([]);
});
