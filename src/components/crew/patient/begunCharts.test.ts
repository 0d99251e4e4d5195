/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import * as network from 'expo-network';

import type { OfCall } from '@/api/charts/uncharted';
import { fieldChart, newFieldChartIds } from '@/api/crew/fieldChart';
import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { noteKey, sendNote } from '@/contexts/charts/notes';
import { randomUuid } from '@/lib/randomUuid';
import type { AlertButton } from '@/services/alertQueue';
import { loadNow } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { hushConsole } from '@/testing/hushConsole';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA } from '@/testing/people';
import { setShifts } from '@/testing/shifts';

import { findBegun, useCreatePatient } from './begunCharts';
import { callOf, closeFieldPatient, startFieldChart, useFieldPatientView } from './patientOfCall';
import { useShowCode } from './useShowCode';

/**
 * The full name matters to the tests: notes that go into a chart begin with it, as in "Maya Torres
 * noted: Age: 67."
 */
const mockMaya = { user: { userId: MAYA, firstName: 'Maya' }, userProfile: { fullName: 'Maya Torres' } };
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => mockMaya }));
// Keeps the real module and replaces only useNavigation, since the hooks are rendered here without
// a navigator around them.
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual<object>('@react-navigation/native'),
  useNavigation: () => ({ navigate: () => {} }),
}));
/**
 * The call that the unit is on. It is read whenever useActiveAssignment runs, so a test has to set
 * it before it renders useShowCode.
 */
let mockCall: OfCall;
jest.mock('@/contexts/crew/ActiveAssignmentProvider', () => ({ useActiveAssignment: () => mockCall }));
/**
 * Every alert is kept as "title: message". The list is shared by all tests, so each one empties it
 * before the step whose alerts it counts.
 */
const mockAlerts: string[] = [];
let mockButtons: string[] = [];
let mockAnswer = 'Same patient';
let mockMeanwhile: () => PromiseLike<unknown> = async () => {};
// Answers an alert at once by pressing the button whose text equals mockAnswer. If no button
// matches, as with an alert that only tells something, nothing is pressed. mockMeanwhile runs
// before the press, so a test can change the data while the question still stands there.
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
  // The cart is on no call yet. Tests that depend on the unit's status or its way to a call set
  // both through `send`.
  const cart = { bubble_id: 'cart', event_id: 'fair', unit_id_searchable: 'CART 9', crew_1: MAYA };
  await service.from('cad_units').insert(cart).throwOnError();
});

/**
 * Each test gets an incident of its own, so charts from earlier tests don't count as charts of its
 * call. Only the id and the event are filled in, hence the cast.
 */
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

/** A colleague begins a chart for the call's patient. */
async function begin({ incident, unitIdSearchable }: OfCall, fields: object = {}) {
  // The creation time lies a second back, so that a chart created right afterwards is the newer
  // one. The given fields come last and can therefore replace any default, such as the unit.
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

/**
 * Sorted by creation time, so a test can compare the list by position: the older chart first.
 */
const chartsOf = async ({ incident }: OfCall) =>
  (
    await service
      .from('charts')
      .select()
      .eq('incident_record', incident.id)
      .order('created_at')
      .throwOnError()
  ).data;
const discharge = (id: string) =>
  service.from('charts').update({ discharge_time: new Date() }).eq('id', id).throwOnError();

/**
 * What findBegun returns when it finds no chart to go on with. Passed to create, it stands for
 * somebody who has looked and knows of no other chart.
 */
const NONE = { chart: null, known: [] };

// Milo's chart is there first. The first create fails for the user although the server has stored
// the chart, and the second one uses the same ids. That there are two charts in the end, not
// three, shows that the repeat went into the stored one.
test('whoever has the newer of two charts is told of the older one, also after a lost answer, and both stay', async () => {
  const call = await newCall(1);
  await begin(call);
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  loseAnswer('charts', 3);
  await expect(create(call, { patientAge: '61' }, ids, NONE)).rejects.toThrow();
  // Emptied before findBegun runs, so the single alert expected below also proves that findBegun
  // asked nothing about the chart with the user's own ids.
  mockAlerts.length = 0;
  const { tellOfOlder } = await create(call, { patientAge: '61' }, ids, (await findBegun(call, ids))!);
  await tellOfOlder();
  expect(mockAlerts).toEqual([expect.stringMatching(/^Two charts for this call: A colleague .*: Milo\. /)]);
  expect(await chartsOf(call)).toMatchObject([
    { patient_age: null, deletion_status: null },
    { patient_age: '61', deletion_status: null },
  ]);
});

// Each case receives the call and a function that creates the user's chart, and decides what
// happens before and after it. Afterwards tellOfOlder has to stay silent.
test.each<[string, (call: OfCall, create: () => Promise<void>) => Promise<unknown>]>([
  ['the older of two charts', (call, create) => create().then(() => begin(call))],
  [
    'a chart beside one of a released patient',
    (call, create) => begin(call, { discharge_time: new Date() }).then(create),
  ],
  [
    'a phone that can’t look',
    async (call, create) => {
      // The fault comes last, so creating the chart still works and only the later look for older
      // charts fails. It lasts until liftFaults.
      await begin(call);
      await create();
      await backend.fault({ kind: 'fail', path: 'chart_cards', times: null });
    },
  ],
])('whoever has %s is told nothing', async (_, meet) => {
  const call = await newCall(2);
  const create = renderHook(useCreatePatient).result.current;
  let tellOfOlder = async () => {};
  await meet(call, async () => {
    ({ tellOfOlder } = await create(call, {}, newFieldChartIds(), NONE));
  });
  mockAlerts.length = 0;
  await tellOfOlder();
  // Lifted before the check, so that a failed expectation doesn't leave the fault to the tests
  // after it.
  await backend.liftFaults();
  expect(mockAlerts).toEqual([]);
});

// The one alert is the question from findBegun. Its result goes into create, which is how
// tellOfOlder knows that the user has already ruled out Milo's chart.
test('whoever has said that it is another patient isn’t told of that one again', async () => {
  const call = await newCall(3);
  await begin(call);
  const ids = newFieldChartIds();
  const create = renderHook(useCreatePatient).result.current;
  mockAnswer = 'Another patient';
  mockAlerts.length = 0;
  const { tellOfOlder } = await create(call, {}, ids, (await findBegun(call, ids))!);
  await tellOfOlder();
  expect(mockAlerts).toEqual([expect.stringMatching(/^Chart already started/)]);
  // The answer is shared by the whole file, and later tests count on "Same patient".
  mockAnswer = 'Same patient';
});

test('what is corrected after a lost answer goes into the same chart, beside what was said first', async () => {
  const call = await newCall(4);
  const create = renderHook(useCreatePatient).result.current;
  loseAnswer('charts', 3);
  await expect(create(call, { patientAge: '61' }, newFieldChartIds(), NONE)).rejects.toThrow();
  // New ids, unlike in the first test, so the stored chart can only be found through the call. The
  // age 61 in the chart stays and 67 becomes a note, while the sex, which was still empty, goes
  // into its field.
  const ids = newFieldChartIds();
  await create(call, { patientAge: '67', patientSex: 'Male' }, ids, (await findBegun(call, ids))!);
  // The note may reach the chart after create has returned, so the check is repeated until it is
  // there.
  await waitFor(async () =>
    expect(await chartsOf(call)).toEqual([
      expect.objectContaining({
        patient_age: '61',
        patient_sex: 'Male',
        treatment_notes: 'Maya Torres noted: Age: 67.',
      }),
    ]),
  );
});

// findBegun has already found the chart when the deletion comes in, so it still returns it. The
// refusal has to come from create, which must look at the chart's present state.
test('nobody goes on in a chart that a colleague puts up for deletion while the question stands there', async () => {
  const call = await newCall(5);
  const { id } = await begin(call);
  const ids = newFieldChartIds();
  mockMeanwhile = () =>
    service.from('charts').update({ deletion_status: 'pending' }).eq('id', id).throwOnError();
  const begun = await findBegun(call, ids);
  // Reset before the last findBegun, or a question there would run the update again. That last
  // call also shows that a chart up for deletion no longer counts as begun.
  mockMeanwhile = async () => {};
  const create = renderHook(useCreatePatient).result.current;
  await expect(create(call, {}, ids, begun!)).rejects.toThrow(/asked to delete/);
  expect(await findBegun(call, ids)).toEqual(NONE);
});

// Ana and Bo belong to another unit, Cleo to the user's own, and the fourth chart is already in a
// tent. The same question comes up three times with a different answer: one for none of them, one
// for another unit's chart and one for the own chart.
test('a unit that comes for its next patient is asked once which of all charts in care is theirs', async () => {
  const call = await newCall(12);
  const ofOthers = { transport_unit_id: 'MEDIC 8', intake_time: null };
  await begin(call, { ...ofOthers, patient_record: 'Ana' });
  const { id } = await begin(call, { ...ofOthers, patient_record: 'Bo' });
  const older = await begin(call, { patient_record: 'Cleo', intake_time: null });
  await begin(call, { treatment_facility: 'tent' });
  mockAlerts.length = 0;
  mockAnswer = 'Another patient';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: null });
  mockAnswer = 'Bo';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: { id } });
  mockAnswer = 'Cleo';
  expect(await findBegun(call, newFieldChartIds())).toMatchObject({ chart: older });
  // Three calls and exactly three alerts: each call settles the matter with a single question,
  // however many charts there are.
  expect(mockAlerts).toEqual(Array(3).fill(expect.stringMatching(/several patients/)));
  // "Another patient" is the last button, so that people read all names before they choose it.
  expect(mockButtons.at(-1)).toBe('Another patient');
  mockAnswer = 'Same patient';
});

// A completed chart can still be the right one. The first entry matches it and adds nothing. The
// second brings the sex, which the closed chart doesn't take, so the user is told and the note
// waits on the phone.
test('who is still entering a patient whom a colleague has treated and released gets that chart', async () => {
  const inAnHour = new Date(Date.now() + 3_600_000);
  await service.from('events').update({ end_date: inAnHour }).eq('bubble_id', 'fair').throwOnError();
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
    // Fresh ids for each entry, as if the form were opened anew, so the chart has to be found
    // through the call both times.
    const ids = newFieldChartIds();
    const begun = (await findBegun(call, ids))!;
    expect((await create(call, { patientAge, patientSex }, ids, begun)).chart).toMatchObject({ id });
  };
  await enter('61');
  expect(mockAlerts).toEqual([expect.stringMatching(/^Chart already started: .*Milo, 61, discharged at/)]);
  // What else Maya knows of the patient waits until somebody reopens the chart.
  await enter('61', 'Male');
  await waitFor(() => expect(mockAlerts.at(-1)).toMatch(/^Not in the chart: .*Re-open it to change it/));
  await service.from('charts').update({ chart_status: 'in_progress' }).eq('id', id).throwOnError();
  // Once the chart is open again, the waiting note goes out. Its text holds only the sex, since
  // the age was the same.
  expect(await sendNote(noteKey(id, 'treatment_notes'))).toBe(true);
  expect(await chartsOf(call)).toMatchObject([{ treatment_notes: 'Maya Torres noted: Gender: Male.' }]);
});

test('a code that comes late takes nobody’s form away', async () => {
  mockCall = await newCall(14);
  await begin(mockCall);
  // This leaveFor only records the function it is given, so the test can run it later, after the
  // form has opened.
  const leaveFor = jest.fn();
  const { result } = renderHook(() => useShowCode(leaveFor));
  await act(() => result.current.showCode());
  act(() => startFieldChart(mockCall));
  act(() => leaveFor.mock.calls[0][0]());
  expect(renderHook(useFieldPatientView).result.current).toMatchObject({ kind: 'create' });
  // The open view is shared outside the hooks and would carry over into the next test.
  act(closeFieldPatient);
});

/** Sends the cart to a call, or takes it off its call. */
const send = (call: OfCall | null, status = call ? 'Assigned' : 'Available') =>
  service
    .from('cad_units')
    .update({ status, active_incident_id: call?.incident.id ?? null })
    .eq('bubble_id', 'cart')
    .throwOnError();

const loseNetwork = () => setNetwork(false);
/**
 * Takes the cart off the call and sends it back to the same one, so the call's id alone can't tell
 * that it may have a new patient.
 */
const comeBack = () => send(null).then(() => send(mockCall));
const goAgain = () => send(mockCall, 'En Route');
const meetAnother = () => begin(mockCall, { patient_record: 'Bo' });
// The columns are the situation, the answer, the change that brings it about, how often the sheet
// is left for the code, and the step afterwards. "Same patient" leaves the sheet once and ends at
// "idle". "Another patient" doesn't leave it and goes on to "asksSex".
test.each<[string, string, () => unknown, number, string]>([
  ['without a network', 'Same patient', loseNetwork, 1, 'idle'],
  ['without a network', 'Another patient', loseNetwork, 0, 'asksSex'],
  ['once the unit has come back', 'Same patient', comeBack, 1, 'idle'],
  ['once the unit has come back', 'Another patient', comeBack, 0, 'asksSex'],
  ['once the unit is on its way again', 'Same patient', goAgain, 1, 'idle'],
  ['of two patients', 'Same patient', meetAnother, 1, 'idle'],
])('%s, a code is only for the %s', async (_, answer, change, shown, step) => {
  mockCall = await newCall(15);
  await send(mockCall);
  await begin(mockCall, { intake_time: new Date() });
  const leaveFor = jest.fn((open: () => void) => open());
  const { result } = renderHook(() => useShowCode(leaveFor));
  mockAlerts.length = 0;
  mockAnswer = answer;
  // The first code comes without a question, since nothing has changed since the patient was met.
  // It sets the state against which the change below counts.
  await act(() => result.current.showCode());
  expect(mockAlerts).toEqual([]);
  act(closeFieldPatient);
  // Forgets the first code, so that the expected number covers only what happens after the change.
  // The function still runs whatever it is given.
  leaveFor.mockClear();
  await change();
  await act(() => result.current.showCode());
  // Back on before the checks, so that a failed one doesn't leave the next tests without a
  // network.
  setNetwork(true);
  expect(mockAlerts).toEqual([
    expect.stringMatching(/^Still the same patient\?: .*Milo, met at \d\d:\d\d\. /),
  ]);
  expect(leaveFor).toHaveBeenCalledTimes(shown);
  expect(result.current.step).toBe(step);
  act(closeFieldPatient);
  mockAnswer = 'Same patient';
});

test('whoever is brought to a tent after they were released gets an open chart, though their phone missed that', async () => {
  mockCall = await newCall(19);
  const { id } = await begin(mockCall);
  // Puts the chart on the phone while it is still open. The discharge then goes straight to the
  // server, so the phone's copy is out of date when the code is asked for.
  await loadNow(fieldChart(callOf(mockCall)));
  await discharge(id);
  const { result } = renderHook(() => useShowCode((open) => open()));
  await act(() => result.current.showCode());
  await act(() => result.current.createWith('Female'));
  const view = renderHook(useFieldPatientView).result.current;
  expect(view).toMatchObject({ kind: 'transfer', chart: { patientSex: 'Female' } });
  // The code must belong to a new chart. A code for the discharged one would also be of kind
  // "transfer", so the kind alone proves nothing.
  expect(view).not.toMatchObject({ chart: { id } });
  act(closeFieldPatient);
});

test('on a line that brings no answer, the last known code shows soon', async () => {
  mockCall = await newCall(23);
  const { id } = await begin(mockCall);
  await loadNow(fieldChart(callOf(mockCall)));
  const { result } = renderHook(() => useShowCode((open) => open()));
  // The server takes 8 seconds for each request to the charts, and the code must show in under 5.
  // It can therefore only come from the copy that loadNow has put on the phone.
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
  // Maya is on the care team of a chart that another unit carries. That makes the chart one she
  // has joined, not her own unit's.
  await begin(mockCall, { transport_unit_id: 'MEDIC 8', patient_care_team: [MAYA] });
  const leaveFor = jest.fn();
  const { result } = renderHook(() => useShowCode(leaveFor));
  mockAlerts.length = 0;
  mockAnswer = 'Another patient';
  await act(() => result.current.showCode());
  expect(result.current.step).toBe('asksSex');
  expect(leaveFor).not.toHaveBeenCalled();
  // Leaves the choice of sex, so that the second attempt starts from the beginning.
  act(() => result.current.cancel());
  mockAnswer = 'Same patient';
  await act(() => result.current.showCode());
  // leaveFor isn't cleared in between, so this one call covers both attempts: none after "Another
  // patient", one after "Same patient".
  expect(leaveFor).toHaveBeenCalledTimes(1);
  // The question comes up both times, so an earlier "Another patient" doesn't settle it for the
  // next attempt.
  expect(mockAlerts).toEqual(Array(2).fill(expect.stringMatching(/This code is for Milo\./)));
});
