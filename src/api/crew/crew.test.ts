/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';

import { randomUuid } from '@/lib/randomUuid';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { GRACE, MAYA, MILO, OWEN, RUBEN, SOFIA } from '@/testing/people';

import { unitsOnCalls } from '../dispatch/activeIncident';
import { generateFlagdown, regenerateIncidentLocation, type FlagdownRequest } from './flagdown';
import {
  addIncidentNote,
  appendMdtStatusLog,
  fetchActiveIncident,
  fetchOpenIncidentsWithCharts,
  fetchIncidentLogs,
} from './incident';
import { fetchPostLocation } from './post';
import { fetchFacilityAssignment, fetchTentCrew, fetchTentCrewCandidates, seedTentGhostUnits } from './tent';
import { resolveUserCadUnit, updateUnitStatusMdt } from './unit';

const service = backend.serviceClient();
const EVENT = 'fair';
const UNIT = 'maya-unit';
const TENT = 'main-tent';

const insert = (table: string, rows: object | object[]) => service.from(table).insert(rows).throwOnError();
const setUnit = (bubbleId: string, changes: object) =>
  service.from('cad_units').update(changes).eq('bubble_id', bubbleId).throwOnError();
const readUnit = async (bubbleId: string) =>
  (await service.from('cad_units').select().eq('bubble_id', bubbleId).single().throwOnError()).data;

beforeAll(async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await insert('events', { bubble_id: EVENT, event_name: 'Fair', use_cad: true });
  await insert('medical_facilities', { bubble_id: TENT, facility_name: 'Main Tent', event: EVENT });
  await insert('incident_locations', [
    { event: EVENT, name: 'Gate 4', lat: 40, lng: -74, location_type: 'access' },
    { event: EVENT, name: 'Post 1', lat: 40.001, lng: -74, location_type: 'staging' },
  ]);
  const shift = {
    event: EVENT,
    status: 'In Progress',
    type: 'EMT',
    shift_start_date: inHours(-2),
    shift_end_date: inHours(6),
    clock_in: inHours(-2),
  };
  await insert('shifts', [
    { ...shift, bubble_id: 'maya', provider: MAYA, assigned_unit: UNIT, assigned_facility: ' ' },
    { ...shift, bubble_id: 'owen', provider: OWEN, assigned_facility: TENT, assigned_unit: null },
    { ...shift, bubble_id: 'grace', provider: GRACE, assigned_facility: TENT, assigned_unit: null },
  ]);
  // A slot may hold a shift's id in place of a person's.
  await insert('cad_units', {
    bubble_id: UNIT,
    event_id: EVENT,
    unit_id_searchable: 'CART 9',
    status: 'Start of Shift',
    crew_2: 'maya',
  });
  await signIn('maya@sentrova.test');
});

const flagdown = (fields: Partial<FlagdownRequest> = {}) =>
  generateFlagdown({
    eventId: EVENT,
    userId: MAYA,
    userInitials: 'MA',
    latitude: 40.0004,
    longitude: -74,
    unitBubbleId: UNIT,
    ...fields,
  });

test('somebody finds their unit by its slot, and readies it', async () => {
  expect(await resolveUserCadUnit(MAYA, 'maya')).toMatchObject({
    bubbleId: UNIT,
    unitIdSearchable: 'CART 9',
    status: 'Start of Shift',
    crewSlot: 'crew_2',
  });
  loseAnswer('update_unit_status_mdt', 2);
  expect(await updateUnitStatusMdt(UNIT, 'Available')).toMatchObject({
    ok: true,
    unit: { status: 'Available' },
  });
  expect(await updateUnitStatusMdt(UNIT, 'On Scene')).toMatchObject({ ok: false, code: '23514' });
});

test('a step that comes late leaves a unit that has gone on, and learns how it is', async () => {
  const step = (status: string, seen: string) => updateUnitStatusMdt(UNIT, status, undefined, seen);
  const calls = ['HEAT', 'FALL'].map((call_type) => ({ id: randomUuid(), event_id: EVENT, call_type }));
  await insert('cad_incidents', calls);
  const [first, second] = calls.map(({ id }) => ({ status: 'Assigned', active_incident_id: id }));
  await setUnit(UNIT, first!);
  const { status_changed_at: sent } = await readUnit(UNIT);
  await setUnit(UNIT, second!);
  const moved = { ok: true, unit: { status: 'Assigned', activeIncidentId: calls[1]!.id } };
  expect(await step('En Route', sent)).toMatchObject(moved);

  const { status_changed_at: seen } = await readUnit(UNIT);
  expect(await step('En Route', seen)).toMatchObject({ ok: true, unit: { status: 'En Route' } });
  // The answer to Maya's step gets lost, and her colleague sets the next status.
  const { status_changed_at: onTheWay } = await readUnit(UNIT);
  loseAnswer('update_unit_status_mdt');
  const late = step('On Scene', onTheWay);
  await waitFor(async () => expect((await readUnit(UNIT)).status).toBe('On Scene'));
  await setUnit(UNIT, { status: 'Patient Contact' });
  expect(await late).toMatchObject({ ok: true, unit: { status: 'Patient Contact' } });

  // A supervisor's phone repeats an old step that got no answer. The crew is ready by now, and stays so.
  await setUnit(UNIT, { status: 'Available', active_incident_id: null });
  await signIn('marcus@sentrova.test');
  expect(await updateUnitStatusMdt(UNIT, 'Start of Shift')).toMatchObject({ unit: { status: 'Available' } });
  await signIn('maya@sentrova.test');
});

test('a crew learns why it is out of service, also when the board names only the status', async () => {
  await setUnit(UNIT, { status: 'OOS - Meal Break' });
  expect(await readUnit(UNIT)).toMatchObject({ oos_reason: 'OOS - Meal Break' });
  await setUnit(UNIT, { status: 'Available' });
  expect(await readUnit(UNIT)).toMatchObject({ oos_reason: null });
});

test('a reported patient is one call, however often it is sent, and the next patient there is another', async () => {
  const phases: string[] = [];
  const [first, again] = await Promise.all([
    flagdown({ arrivalMode: 'escorting', onPhase: (phase) => phases.push(phase) }),
    flagdown({ arrivalMode: 'escorting' }),
  ]);
  expect(again.id).toBe(first.id);
  expect(phases).toEqual(['describing', 'creating']);
  expect(first).toMatchObject({
    callType: 'FLAG',
    location: 'Flag Down — 150 ft north of Gate 4',
    locationAiSource: 'nearest_place',
    status: 'In Progress',
  });
  expect(await readUnit(UNIT)).toMatchObject({ status: 'On Scene', active_incident_id: first.id });
  expect((await unitsOnCalls(EVENT).load())[first.id]).toEqual(['CART 9']);
  const { crew_data } = await readUnit(UNIT);
  await setUnit(UNIT, { crew_data: [{ checked_in: false }] });
  expect((await unitsOnCalls(EVENT).load())[first.id]).toEqual(['CART 9 (nobody checked in)']);
  await setUnit(UNIT, { crew_data });

  // The unit leaves the call, and is no longer listed on it.
  await updateUnitStatusMdt(UNIT, 'Available');
  expect((await unitsOnCalls(EVENT).load())[first.id]).toBeUndefined();
  const next = await flagdown();
  expect(next.incidentNum).toBe(first.incidentNum + 1);
  await updateUnitStatusMdt(UNIT, 'Available');

  // Dispatch clears the unit, which also removes it from the call's list. Only the report's id then shows that its call has
  // been made already.
  const id = randomUuid();
  const third = await flagdown({ id });
  expect(third.id).toBe(id);
  await setUnit(UNIT, { status: 'Available', active_incident_id: null });
  await service.from('cad_incidents').update({ involved_units: [] }).eq('id', id).throwOnError();
  expect((await flagdown({ id })).id).toBe(id);
  expect(await readUnit(UNIT)).toMatchObject({ status: 'Available' });
  const fourth = await flagdown({ id: randomUuid() });
  expect(fourth.incidentNum).toBe(third.incidentNum + 1);
  expect(await readUnit(UNIT)).toMatchObject({ active_incident_id: fourth.id });
  await updateUnitStatusMdt(UNIT, 'Available');
});

test('the call is made without a description, and while dispatch sends the unit elsewhere', async () => {
  const heat = { id: randomUuid(), event_id: EVENT, call_type: 'HEAT' };
  await insert('cad_incidents', heat);
  await setUnit(UNIT, { status: 'Assigned', active_incident_id: heat.id });
  await backend.fault({ kind: 'silent', path: 'cad-describe-location', times: null });
  const call = await flagdown({ latitude: 41, longitude: -75 });
  await backend.liftFaults();
  expect(call).toMatchObject({
    location: 'Flag Down at 41.00000, -75.00000',
    status: 'Pending',
  });
  expect((await flagdown({ latitude: 41, longitude: -75 })).id).toBe(call.id);
  expect(await readUnit(UNIT)).toMatchObject({ status: 'Assigned', active_incident_id: heat.id });

  // A crew that taps "Available" at this moment hasn't seen the call yet.
  expect(await updateUnitStatusMdt(UNIT, 'Available')).toMatchObject({ ok: false, code: 'P0001' });
});

test('a step is logged once, in order, whatever the phone repeats', async () => {
  const { active_incident_id: callId } = await readUnit(UNIT);
  const note = {
    id: randomUuid(),
    incidentId: callId,
    text: 'Awake',
    unitIdSearchable: 'CART 9',
    actorInitials: 'MA',
  };
  for (const status of ['En Route', 'On Scene']) {
    await updateUnitStatusMdt(UNIT, status);
    if (status === 'En Route') await addIncidentNote(note);
  }
  await appendMdtStatusLog(callId, 'CART 9', 'En Route', 'MA');
  await appendMdtStatusLog(callId, 'CART 9', 'On Scene', 'MA');
  await addIncidentNote(note);
  const log = (await fetchIncidentLogs(callId)).reverse();
  expect(log.map(({ action }) => action)).toEqual([
    'UNIT CART 9 ▶ ASSIGNED',
    'UNIT CART 9 ▶ EN ROUTE',
    'UNIT CART 9: Awake',
    'UNIT CART 9 ▶ ON SCENE',
  ]);
  expect(log[1]).toMatchObject({
    actorInitials: 'MA',
    actionType: 'unit_status',
    unitIdSearchable: 'CART 9',
  });

  const place = { incidentId: callId, eventId: EVENT, lat: 40.001, lng: -74, actorInitials: 'M' };
  expect(await regenerateIncidentLocation(place)).toMatchObject({ location: 'Flag Down — At Post 1' });
  expect((await fetchActiveIncident(callId))?.location).toBe('Flag Down — At Post 1');
  expect((await fetchIncidentLogs(callId))[0]!.action).toBe(
    '📍 Geocode: At Post 1 (1.00) — regenerated by M',
  );
  expect(await fetchOpenIncidentsWithCharts(EVENT)).toContainEqual(
    expect.objectContaining({ id: callId, hasChart: false }),
  );
});

test('of a call’s patients a tent is offered the one whom nobody has taken over yet', async () => {
  const call = service.from('cad_incidents').insert({ event_id: EVENT, call_type: 'FALL' });
  const { data } = await call.select('id').single().throwOnError();
  const chart = { reference_event: EVENT, incident_record: data.id };
  await insert('charts', [
    { ...chart, bubble_id: 'waits', intake_time: inHours(-3) },
    { ...chart, bubble_id: 'in a tent', intake_time: inHours(-2), treatment_facility: TENT },
    { ...chart, bubble_id: 'entered twice', intake_time: inHours(-1), deletion_status: 'pending' },
  ]);
  expect(await fetchOpenIncidentsWithCharts(EVENT)).toContainEqual(
    expect.objectContaining({ id: data.id, chartBubbleId: 'waits' }),
  );
});

test('somebody from a tent goes out with its unit, which rests again afterwards', async () => {
  await signIn('owen@sentrova.test');
  expect(await fetchFacilityAssignment(OWEN)).toMatchObject({ shiftId: 'owen', facilityName: 'Main Tent' });
  expect((await fetchTentCrew(TENT)).map(({ fullName }) => fullName).sort()).toEqual([
    'Grace Lin',
    'Owen Reid',
  ]);
  expect(await fetchTentCrewCandidates(TENT, OWEN)).toEqual([
    { bubbleUserId: GRACE, fullName: 'Grace Lin', clockedIn: true },
  ]);
  expect([await seedTentGhostUnits(EVENT), await seedTentGhostUnits(EVENT)]).toEqual([1, 0]);
  expect(await resolveUserCadUnit(OWEN, 'owen')).toBeNull();

  const request = {
    userId: OWEN,
    unitBubbleId: undefined,
    facilityBubbleId: TENT,
    additionalCrew: [GRACE, MAYA],
  };
  const call = await flagdown({ ...request, arrivalMode: 'with_patient' });
  expect(await resolveUserCadUnit(OWEN, 'owen')).toMatchObject({
    status: 'Patient Contact',
    activeIncidentId: call.id,
    crewSlot: 'crew_1',
  });
  expect(await readUnit(`tent-ghost-${TENT}`)).toMatchObject({
    crew_names: 'Owen Reid, Grace Lin',
    crew_2: GRACE,
  });

  // Dispatch learns who is with the next patient, though the tent's unit is out.
  await signIn('grace@sentrova.test');
  const next = await flagdown({ ...request, userId: GRACE, latitude: 42, arrivalMode: 'with_patient' });
  expect(next).toMatchObject({ status: 'Pending' });
  expect((await fetchIncidentLogs(next.id))[0]).toMatchObject({
    action: 'Main Tent: Grace Lin is with the patient. The unit is on another call.',
    actorInitials: 'GR',
  });

  // Without a call, the tent's unit belongs to nobody, even if the answer to its last step got lost.
  await signIn('owen@sentrova.test');
  const { status_changed_at: seen } = await readUnit(`tent-ghost-${TENT}`);
  loseAnswer('update_unit_status_mdt');
  expect(await updateUnitStatusMdt(`tent-ghost-${TENT}`, 'Available', undefined, seen)).toMatchObject({
    ok: true,
    unit: { status: 'OOS - Tent Standby' },
  });
  expect(await resolveUserCadUnit(OWEN, 'owen')).toBeNull();
});

test('a tent’s people are those who are there, also before and after their shift', async () => {
  const shift = (provider: string, start: number, end: number, clockIn?: number, clockOut?: number) => ({
    bubble_id: randomUuid(),
    event: EVENT,
    status: 'Confirmed',
    assigned_facility: 'day-tent',
    provider,
    shift_start_date: inHours(start),
    shift_end_date: inHours(end),
    clock_in: clockIn === undefined ? null : inHours(clockIn),
    clock_out: clockOut === undefined ? null : inHours(clockOut),
  });
  await insert('shifts', [
    shift(OWEN, -24, -16, -24, -16),
    shift(OWEN, -8, -1, -8),
    // Ruben forgot to check out.
    shift(RUBEN, -24, -16, -24),
    shift(MILO, -3, 5, -3, -1),
    shift(MAYA, -1, 5),
    shift(GRACE, 1, 9, -0.5),
  ]);
  await signIn('owen@sentrova.test');
  const candidates = await fetchTentCrewCandidates('day-tent', SOFIA);
  expect(candidates.map(({ bubbleUserId, clockedIn }) => [bubbleUserId, clockedIn])).toEqual([
    [OWEN, true],
    [MAYA, false],
    [GRACE, true],
  ]);
  const crew = await fetchTentCrew('day-tent');
  expect(crew.map(({ bubbleUserId, clockedIn }) => [bubbleUserId, clockedIn])).toEqual([
    [RUBEN, true],
    [OWEN, true],
    [MAYA, false],
    [GRACE, true],
  ]);
});

test('crews act for their own unit only, and see the calls of their events', async () => {
  await signIn('owen@sentrova.test');
  const refused = { code: '42501' };
  expect(await updateUnitStatusMdt(UNIT, 'Patient Contact')).toMatchObject({ ok: false, ...refused });
  await expect(flagdown()).rejects.toMatchObject(refused);
  await signIn('hana@sentrova.test');
  const { active_incident_id: callId } = await readUnit(UNIT);
  expect(await fetchActiveIncident(callId)).toBeNull();
  expect(await fetchIncidentLogs(callId)).toEqual([]);
  await expect(flagdown({ unitBubbleId: undefined, facilityBubbleId: TENT })).rejects.toMatchObject(refused);
});

test('whoever has nothing to do with a call neither moves it nor steps its unit', async () => {
  const { active_incident_id: incidentId } = await readUnit(UNIT);
  const place = { incidentId, eventId: EVENT, lat: 40, lng: -74, actorInitials: 'M' };
  const before = await service.from('cad_incident_logs').select('id').eq('incident_id', incidentId);
  await signIn('owen@sentrova.test');
  await expect(regenerateIncidentLocation(place)).rejects.toMatchObject({ code: '42501' });
  await appendMdtStatusLog(incidentId, 'CART 9', 'Transporting', 'MA');
  const after = await service.from('cad_incident_logs').select('id').eq('incident_id', incidentId);
  expect(after.data).toEqual(before.data);

  await signIn('maya@sentrova.test');
  expect(await updateUnitStatusMdt(UNIT, 'on the way')).toMatchObject({ ok: false, code: '23514' });
  const setClockOut = (clock_out: string | null) =>
    service.from('shifts').update({ clock_out }).eq('bubble_id', 'maya').throwOnError();
  await setClockOut(inHours(0));
  expect(await updateUnitStatusMdt(UNIT, 'Available')).toMatchObject({ ok: false, code: '42501' });
  await setClockOut(null);
  expect(await readUnit(UNIT)).toMatchObject({ active_incident_id: incidentId });
});

test('nobody signs for somebody else, and a crew writes in calls only while it works there', async () => {
  await signIn('maya@sentrova.test');
  const { active_incident_id: incidentId } = await readUnit(UNIT);
  const note = () => ({ id: randomUuid(), incidentId, text: 'Gone', unitIdSearchable: 'CART 9' });
  expect(await addIncidentNote({ ...note(), actorInitials: 'DP' })).toMatchObject({ actorInitials: 'MA' });

  const setClockOut = (clock_out: string | null) =>
    service.from('shifts').update({ clock_out }).eq('bubble_id', 'maya').throwOnError();
  await setClockOut(inHours(-0.2));
  await addIncidentNote({ ...note(), actorInitials: 'MA' });
  await setClockOut(inHours(-0.3));
  const late = addIncidentNote({ ...note(), actorInitials: 'MA' });
  await expect(late).rejects.toMatchObject({ code: '42501' });
  await setClockOut(null);
});

test('a post lies where the map says', async () => {
  await signIn('maya@sentrova.test');
  await insert('cad_reference_locations', {
    event_id: EVENT,
    name: 'Lawn',
    geometry_type: 'Polygon',
    coordinates: [
      [-74, 40],
      [-76, 42],
    ],
  });
  expect(await fetchPostLocation('Post 1', EVENT)).toEqual({ lat: 40.001, lng: -74, name: 'Post 1' });
  expect(await fetchPostLocation('Lawn', EVENT)).toEqual({ lat: 41, lng: -75, name: 'Lawn' });
  expect(await fetchPostLocation('Nowhere', EVENT)).toBeNull();
});
