/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { randomUuid } from '@/lib/randomUuid';
import { getDataClient, getOwnAuthUserId } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';

import { fetchActiveEventIncidents } from './activeIncident';
import { assignUnit, unassignUnit } from './assignment';
import { fetchBoard, fetchDispatchEvents, fetchIncidentHistory, type CadUnitRow } from './board';
import {
  addDispatchNote,
  closeIncident,
  toggleTransportMode,
  updateUnitPost,
  updateUnitStatus,
} from './boardWrites';
import { createCadUnit, createIncident, createIncidentLocation } from './creation';

const service = backend.serviceClient();
const EVENT = 'fair';

beforeAll(async () => {
  const end_date = new Date(Date.now() + 3_600_000).toISOString();
  await service
    .from('events')
    .insert({ bubble_id: EVENT, event_name: 'Fair', use_cad: true, end_date })
    .throwOnError();
  await signIn('dario@sentrova.test');
});

let made = 0;
async function addUnit(status = 'Available'): Promise<CadUnitRow> {
  const sign = `CART "${++made}", A`;
  const row = { bubble_id: `unit-${made}`, event_id: EVENT, unit_id_searchable: sign, status };
  return (await service.from('cad_units').insert(row).select().single().throwOnError()).data;
}

const callOf = (fields: object = {}) => ({
  id: randomUuid(),
  eventKey: EVENT,
  callType: 'sick',
  location: 'gate 4',
  source: '',
  details: '',
  initials: 'DP',
  name: 'Dario Petrov',
  ...fields,
});
const addCall = async () => (await createIncident(callOf(), [])).incident;

const readUnit = async ({ id }: CadUnitRow) =>
  (await service.from('cad_units').select().eq('id', id).single().throwOnError()).data;
const readCall = async ({ id }: { id: string }) =>
  (await service.from('cad_incidents').select().eq('id', id).single().throwOnError()).data;
const stepsOf = async ({ id }: CadUnitRow) =>
  (
    await service.from('cad_unit_history_log').select().eq('unit_id', id).order('logged_at').throwOnError()
  ).data!.map(({ entry_type, body }) => `${entry_type}: ${body}`);

test('two dispatchers send one unit to two calls: one wins, the other is told', async () => {
  const [unit, first, second] = [await addUnit(), await addCall(), await addCall()];
  const outcomes = await Promise.allSettled([assignUnit(unit, first), assignUnit(unit, second)]);
  const won = outcomes.findIndex(({ status }) => status === 'fulfilled');
  expect(outcomes[1 - won]).toMatchObject({
    status: 'rejected',
    reason: { title: 'Unit unavailable', isStale: true },
  });
  const [winner, loser] = won === 0 ? [first, second] : [second, first];
  expect(await readUnit(unit)).toMatchObject({ status: 'Assigned', active_incident_id: winner.id });
  expect(await readCall(winner)).toMatchObject({
    status: 'In Progress',
    involved_units: [unit.unit_id_searchable],
  });
  expect(await readCall(loser)).toMatchObject({ status: 'Pending', involved_units: [] });
});

test('a unit moves from the call that the board saw, or not at all', async () => {
  const unit = await addUnit();
  const [a, b, c] = [await addCall(), await addCall(), await addCall()];
  const onA = (await assignUnit(unit, a)).unit;
  const onB = (await assignUnit(onA, b)).unit;
  expect((await assignUnit(onA, b)).unit).toEqual(onB);
  expect(onB).toMatchObject({ status: 'Assigned', active_incident_id: b.id });
  expect(await readCall(a)).toMatchObject({ status: 'Pending', involved_units: [unit.unit_id_searchable] });

  const stale = { title: 'Unit moved', isStale: true };
  await expect(assignUnit(onA, c)).rejects.toMatchObject(stale);
  await expect(unassignUnit(onA, a)).rejects.toMatchObject(stale);
  await expect(updateUnitStatus(onA, 'Available')).rejects.toMatchObject(stale);
  await expect(updateUnitStatus(unit, 'OOS - Meal Break')).rejects.toMatchObject(stale);
  await expect(assignUnit(onB, b)).rejects.toMatchObject({ title: 'Unit unavailable' });
  expect(await readUnit(unit)).toMatchObject({ active_incident_id: b.id });

  const cleared = await unassignUnit(onB, b);
  expect(cleared.unit).toMatchObject({ status: 'Available', active_incident_id: null });
  expect(cleared.incident).toMatchObject({ involved_units: [] });
});

test.each([
  ['OOS - Meal Break', 'Meal Break'],
  ['End of Shift', 'End of Shift'],
])('a unit that waits at "%s" is not sent, and the dispatcher hears why', async (status, reason) => {
  const unit = await addUnit(status);
  await expect(assignUnit(unit, await addCall())).rejects.toMatchObject({
    title: 'Unit unavailable',
    message: `${unit.unit_id_searchable} is out of service (${reason}) — it wasn't assigned.`,
  });
});

test('what a dispatcher does happens once when its answer got lost, and nobody is told that it failed', async () => {
  const [unit, call] = [await addUnit(), await addCall()];
  const lost = <Answer>(change: () => Promise<Answer>) => {
    loseAnswer('cad_', 1, 'PATCH');
    return change();
  };
  const sent = await lost(() => assignUnit(unit, call));
  const off = await lost(() => unassignUnit(sent.unit, sent.incident));
  expect(off).toMatchObject({ unit: { status: 'Available' }, incident: { involved_units: [] } });
  const again = await assignUnit(off.unit, call);
  const resting = await lost(() => updateUnitStatus(again.unit, 'OOS - Meal Break'));
  expect(resting).toMatchObject({ status: 'OOS - Meal Break', active_incident_id: null });
  expect(await lost(() => closeIncident(call))).toMatchObject({ status: 'Completed' });
  const [assigned, cleared] = ['assigned: Assigned to', 'cleared: Cleared from'].map(
    (step) => `incident_${step} #${call.incident_num} SICK`,
  );
  const steps = [assigned, cleared, 'status_change: Available', assigned, cleared];
  expect(await stepsOf(unit)).toEqual([...steps, 'meal_start: OOS - Meal Break']);
});

test('what the crew did while a dispatcher got no answer stays', async () => {
  const [unit, call] = [await addUnit(), await addCall()];
  const crewSets = (status: string) =>
    service.from('cad_units').update({ status }).eq('id', unit.id).throwOnError();
  const during = async <Answer>(change: () => Promise<Answer>, status: string) => {
    loseAnswer('cad_units', 1, 'PATCH');
    const changing = change();
    changing.catch(() => {});
    await new Promise((done) => setTimeout(done, 500));
    await crewSets(status);
    return changing;
  };
  const { unit: sent } = await during(() => assignUnit(unit, call), 'En Route');
  expect(sent).toMatchObject({ status: 'En Route', active_incident_id: call.id });

  const gone = { title: 'Not saved', isStale: true };
  await expect(during(() => updateUnitStatus(sent, 'On Scene'), 'Patient Contact')).rejects.toMatchObject(
    gone,
  );
  expect(await readUnit(unit)).toMatchObject({ status: 'Patient Contact' });
});

test('a tap on an old card changes nothing', async () => {
  const call = await addCall();
  const { unit } = await assignUnit(await addUnit(), call);
  const gone = { title: 'Not saved', isStale: true };
  await service.from('cad_units').update({ status: 'Patient Contact' }).eq('id', unit.id).throwOnError();
  await expect(updateUnitStatus(unit, 'On Scene')).rejects.toMatchObject(gone);
  await expect(unassignUnit(unit, call)).rejects.toMatchObject(gone);
  await expect(assignUnit(unit, await addCall())).rejects.toMatchObject(gone);
  expect(await readUnit(unit)).toMatchObject({ status: 'Patient Contact', active_incident_id: call.id });

  // The unit was sent away and back. It is on the same call again, but the old card no longer counts.
  const back = await assignUnit((await assignUnit(await readUnit(unit), await addCall())).unit, call);
  await expect(updateUnitStatus({ ...unit, status: 'Assigned' }, 'En Route')).rejects.toMatchObject(gone);
  expect(await updateUnitStatus(back.unit, 'En Route')).toMatchObject({ status: 'En Route' });
});

test('a tent whose unit leaves its call without an answer has it back, and its history says why', async () => {
  const call = await addCall();
  const onCall = { status: 'On Scene', active_incident_id: call.id };
  const tent = { bubble_id: 'tent-ghost-a', event_id: EVENT, unit_id_searchable: 'Tent A', ...onCall };
  const { data: unit } = await service.from('cad_units').insert(tent).select().single().throwOnError();
  loseAnswer('cad_units', 1, 'PATCH');
  expect((await unassignUnit(unit, call)).unit).toMatchObject({ status: 'OOS - Tent Standby' });

  const { data: again } = await service
    .from('cad_units')
    .update(onCall)
    .eq('id', unit.id)
    .select()
    .single()
    .throwOnError();
  loseAnswer('cad_units', 1, 'PATCH');
  const silent = await updateUnitStatus(again, 'OOS - No Radio Response');
  expect(silent).toMatchObject({ status: 'OOS - Tent Standby', active_incident_id: null });
  const steps = await stepsOf(unit);
  expect(steps.filter((step) => /Available|OOS/.test(step)).slice(-2)).toEqual([
    'status_change: Available',
    'status_change: OOS - No Radio Response',
  ]);
});

test('many units are sent to one call and taken off it at once, and its list is right', async () => {
  const call = await addCall();
  const units = await Promise.all(Array.from({ length: 6 }, () => addUnit()));
  const sent = await Promise.all(units.map((unit) => assignUnit(unit, call)));
  expect((await readCall(call)).involved_units.sort()).toEqual(
    units.map((unit) => unit.unit_id_searchable).sort(),
  );
  await Promise.all(sent.slice(0, 4).map(({ unit }) => unassignUnit(unit, call)));
  expect((await readCall(call)).involved_units).toHaveLength(2);
});

test('every step of a unit stands in its history, in its call and in the log of the event, in order', async () => {
  const [unit, call] = [await addUnit(), await addCall()];
  let now = (await assignUnit(unit, call)).unit;
  for (const status of ['En Route', 'On Scene', 'OOS - Meal Break'])
    now = await updateUnitStatus(now, status);
  await updateUnitPost(now, ' Post 1 ');
  const title = `#${call.incident_num} SICK`;
  const steps = [
    `incident_assigned: Assigned to ${title}`,
    'status_change: En Route',
    'status_change: On Scene',
    `incident_cleared: Cleared from ${title}`,
    'meal_start: OOS - Meal Break',
    'post_change: Post: Post 1',
  ];
  expect(await stepsOf(unit)).toEqual(steps);
  const { data } = await service.from('cad_event_activity_log').select().order('logged_at').throwOnError();
  const ofUnit = data.filter(({ body }) => body.startsWith(`${unit.unit_id_searchable}: `));
  expect(ofUnit.map(({ body }) => body)).toEqual(
    steps.map((step) => `${unit.unit_id_searchable}: ${step.slice(step.indexOf(':') + 2)}`),
  );
  expect(ofUnit[0]).toMatchObject({ source: 'system', actor_initials: 'DP', actor_name: 'Dario' });

  const history = (await fetchIncidentHistory(call.id)).reverse();
  expect(history.map(({ action }) => action)).toEqual([
    'GENERATED THIS INCIDENT.',
    ...['ASSIGNED', 'EN ROUTE', 'ON SCENE', 'OOS - MEAL BREAK'].map(
      (step) => `UNIT ${unit.unit_id_searchable} ▶ ${step}`,
    ),
  ]);
});

test('a call that no unit took is told by both logs: when it came in, when it was closed, and by whom', async () => {
  const call = await addCall();
  await closeIncident(call);
  await service.from('cad_incidents').update({ details: 'Refused care' }).eq('id', call.id).throwOnError();
  const [closed, made, ...others] = await fetchIncidentHistory(call.id);
  expect([made!.action, others]).toEqual(['GENERATED THIS INCIDENT.', []]);
  expect(closed).toMatchObject({ action: 'CLOSED THIS INCIDENT.', actor_initials: 'DP' });

  const { data } = await service
    .from('cad_event_activity_log')
    .select('body, source, actor_name')
    .like('body', `#${call.incident_num} %`)
    .order('logged_at')
    .throwOnError();
  const signed = { source: 'system', actor_name: 'Dario' };
  expect(data).toEqual([
    { body: `#${call.incident_num} SICK: New incident · gate 4`, ...signed },
    { body: `#${call.incident_num} SICK: Incident closed`, ...signed },
  ]);
});

test('what the database refuses is told in the words of the board', async () => {
  const [unit, closed] = [await addUnit(), await addCall()];
  await expect(updateUnitStatus(unit, 'On Scene')).rejects.toMatchObject({
    title: 'Cannot set that status',
    message: `${unit.unit_id_searchable} has no active incident, so it can't move to "On Scene". Assign it to an incident first.`,
  });
  await closeIncident(closed);
  await expect(assignUnit(unit, closed)).rejects.toMatchObject({
    title: 'Cannot assign unit',
    isStale: true,
  });
  await expect(assignUnit(await addUnit('OOS - Admin'), await addCall())).rejects.toMatchObject({
    title: 'Unit unavailable',
  });
});

test('closing a call leaves its units on it, and they go on', async () => {
  const call = await addCall();
  const { unit } = await assignUnit(await addUnit(), call);
  await closeIncident(call);
  expect(await updateUnitStatus(unit, 'En Route')).toMatchObject({ active_incident_id: call.id });
  expect(await readCall(call)).toMatchObject({ status: 'Completed' });
});

test('what is sent twice exists once, and calls made at once have numbers of their own', async () => {
  const place = { name: 'Gate 4', bubble_id: 'gate', lat: 1, lng: 2 } as never;
  const form = callOf({ callType: 'heat' });
  // No try to write the call's first log line gets an answer. The line is there all the same.
  loseAnswer('cad_incident_logs', 3);
  const first = await createIncident(form, [place]);
  expect(first.isLogged).toBe(true);
  expect((await createIncident(form, [place])).incident).toEqual(first.incident);
  expect(first.incident).toMatchObject({
    call_type: 'HEAT',
    location_id: 'gate',
    location_lat: 1,
    status: 'Pending',
  });
  const note = { id: randomUuid(), incidentId: form.id, note: ' Two patients ', initials: 'DP' };
  await addDispatchNote(note);
  await addDispatchNote(note);
  expect((await fetchIncidentHistory(form.id)).map(({ action }) => action)).toEqual([
    'NOTES: Two patients',
    'GENERATED THIS INCIDENT.',
  ]);

  const unit = { id: randomUuid(), unitId: ' R-25 ', unitType: 'Operations', assetType: '', eventKey: EVENT };
  expect(await createCadUnit(unit)).toEqual(await createCadUnit(unit));
  await expect(createCadUnit({ ...unit, id: randomUuid() })).rejects.toMatchObject({
    message: 'This event already has a unit called R-25.',
  });
  const location = { id: randomUuid(), name: 'Bar', eventKey: EVENT, lat: 1, lng: 2 };
  expect(await createIncidentLocation(location)).toEqual(await createIncidentLocation(location));

  const calls = await Promise.all([addCall(), addCall(), addCall(), addCall()]);
  expect(new Set(calls.map((call) => call.incident_num)).size).toBe(4);

  const board = await fetchBoard(EVENT);
  expect(board.incidents[0]!.incident_num).toBe(board.incidents.length);
  expect(board.units).toContainEqual(
    expect.objectContaining({ unit_id_searchable: 'R-25', status: 'OOS - Logged Off' }),
  );
  expect(board.locations).toEqual([expect.objectContaining({ name: 'Bar' })]);
  expect(await fetchDispatchEvents()).toContainEqual(expect.objectContaining({ bubble_id: EVENT }));
  expect((await fetchActiveEventIncidents(EVENT, 1))[0]).toMatchObject({
    incidentNum: board.incidents.length,
  });
});

test('a transport mode is chosen and taken back', async () => {
  const unit = await toggleTransportMode(await addUnit(), 'supine');
  expect(unit.transport_mode).toBe('supine');
  expect((await toggleTransportMode(unit, 'supine')).transport_mode).toBeNull();
});

test('a post that is sent again leaves what a colleague has set meanwhile', async () => {
  const unit = await addUnit();
  loseAnswer('cad_units', 1, 'PATCH');
  const sent = updateUnitPost(unit, 'Gate 1');
  sent.catch(() => {});
  await waitFor(async () => expect((await readUnit(unit)).post).toBe('Gate 1'));
  await service.from('cad_units').update({ post: 'Gate 9' }).eq('id', unit.id);
  await expect(sent).rejects.toMatchObject({ title: 'Unit changed', isStale: true });
  expect((await readUnit(unit)).post).toBe('Gate 9');
});

test('only dispatchers lead units and calls', async () => {
  const [unit, call] = [await addUnit(), await addCall()];
  for (const email of ['maya@sentrova.test', 'sofia@sentrova.test', 'vera@sentrova.test']) {
    await signIn(email);
    await expect(assignUnit(unit, call)).rejects.toMatchObject({ isStale: true });
    await expect(closeIncident(call)).rejects.toMatchObject({ title: 'Unable to close incident' });
    await expect(createIncident(callOf(), [])).rejects.toMatchObject({
      message: "You don't have permission to do that.",
    });
  }
  expect(await fetchBoard(EVENT)).toEqual({ incidents: [], units: [], locations: [] });
  await signIn('dario@sentrova.test');
  expect(await readUnit(unit)).toMatchObject({ status: 'Available' });
  expect(await readCall(call)).toMatchObject({ status: 'Pending' });
});

test('who makes a unit gives it no crew, unless they dispatch, and everybody signs as themselves', async () => {
  await signIn('sofia@sentrova.test');
  const sofia = getDataClient();
  const unit = { event_id: EVENT, unit_id_searchable: 'CART 1', status: 'Available' };
  const make = (fields: object) => sofia.from('cad_units').insert({ ...unit, bubble_id: 'new', ...fields });
  expect((await make({ crew_2: 'sofia' })).error).toMatchObject({ code: '42501' });
  expect((await make({})).error).toBeNull();

  const { data: person } = await service
    .from('users')
    .select('bubble_user_id')
    .eq('auth_user_id', await getOwnAuthUserId())
    .single()
    .throwOnError();
  const entry = { event_id: EVENT, body: 'Gates open', actor_id: person.bubble_user_id };
  const { data: signed } = await sofia
    .from('cad_event_activity_log')
    .insert({ ...entry, actor_initials: 'DP', actor_name: 'Dario' })
    .select()
    .single()
    .throwOnError();
  expect(signed).toMatchObject({ actor_initials: 'SM', actor_name: 'Sofia' });
  await signIn('dario@sentrova.test');
});

test('nonsense is refused before it reaches the boards, and blocks no later call', async () => {
  const dario = getDataClient();
  const first = await addCall();
  const row = { event_id: EVENT, call_type: 'SICK', incident_num: 2 ** 31 - 1 };
  const { data } = await dario.from('cad_incidents').insert(row).select().single().throwOnError();
  expect([data.incident_num, (await addCall()).incident_num]).toEqual([
    first.incident_num! + 1,
    first.incident_num! + 2,
  ]);
  const renumbered = await dario.from('cad_incidents').update({ incident_num: -1 }).eq('id', first.id);
  expect(renumbered.error).toMatchObject({ code: '42501' });

  const endless = 'x'.repeat(1_000_000);
  const refused = await Promise.all([
    dario.from('cad_incidents').insert({ event_id: EVENT, details: endless }),
    dario.from('cad_units').insert({ bubble_id: 'endless', event_id: EVENT, unit_id_searchable: endless }),
    dario.from('cad_incident_logs').insert({ incident_id: first.id, action: endless }),
    dario.from('incident_locations').insert({ event: EVENT, name: endless }),
    dario.from('cad_reference_locations').insert({ event_id: EVENT, coordinates: [[-74, 40], null] }),
    dario.from('cad_reference_locations').insert({ event_id: EVENT, coordinates: [[40, -174]] }),
  ]);
  expect(refused.map(({ error }) => error?.code)).toEqual(Array(6).fill('23514'));
});
