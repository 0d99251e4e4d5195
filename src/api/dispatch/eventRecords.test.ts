/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { followLive, type Follower, type LiveChange } from '@/services/data/live';
import { setUserToken } from '@/services/signIn/legacyAccess';
import { backend, signIn } from '@/testing/backend';
import { MAYA, SOFIA } from '@/testing/people';

import {
  acknowledgeLogEntry,
  appendEventActivityLogEntry,
  fetchEventActivityAcks,
  fetchEventActivityLog,
  unacknowledgeLogEntry,
} from './activityLog';
import { fetchBoard } from './board';
import { eventMap, loadCachedLocations } from './eventLocations';
import { fetchIncidents } from './incidents';
import { appendUnitHistoryNote, fetchUnitHistoryLog, findUnitRowId } from './unitHistory';
import { createUnitRecord, updateUnitRecord } from './unitRecords';
import { fetchCrewMembers, fetchUnitCrew, fetchUnits } from './units';

const DARIO = '1700000000000x000000000000000004';
const EVENT = 'fair';
const service = backend.serviceClient();

const entry = (fields: object = {}) => ({
  id: randomUuid(),
  eventId: EVENT,
  body: 'Doors open',
  actorId: DARIO,
  actorInitials: 'DA',
  actorName: 'Dario',
  ...fields,
});

beforeAll(async () => {
  await service.from('events').insert({ bubble_id: EVENT, time_zone: 'America/Chicago' }).throwOnError();
});
beforeEach(() => signIn('dario@sentrova.test'));

test('entries and acknowledgements exist once, and a withdrawal is told to others', async () => {
  const first = entry();
  const stored = await appendEventActivityLogEntry(first);
  expect(await appendEventActivityLogEntry(first)).toEqual(stored);
  await appendEventActivityLogEntry(entry({ body: 'Gate closed' }));
  expect((await fetchEventActivityLog(EVENT)).map(({ body }) => body)).toEqual(['Gate closed', 'Doors open']);

  const changes: LiveChange[] = [];
  let follower!: Follower;
  const isLive = new Promise<void>((done) => {
    follower = followLive({
      name: 'event-log:fair',
      feeds: [{ table: 'cad_event_activity_acks' }],
      onEvent: (change) => changes.push(change),
      onLive: () => done(),
    });
  });
  await isLive;
  const ack = await acknowledgeLogEntry(stored.id, DARIO, 'Dario', 'DA');
  expect(await acknowledgeLogEntry(stored.id, DARIO, 'Dario', 'DA')).toEqual(ack);
  expect(await fetchEventActivityAcks([stored.id])).toEqual([ack]);
  await unacknowledgeLogEntry(stored.id, DARIO);
  while (changes.length < 2) await new Promise((done) => setTimeout(done, 20));
  follower.stop();
  expect(changes).toMatchObject([
    { event: 'INSERT', row: { entry_id: stored.id } },
    { event: 'DELETE', old: { entry_id: stored.id, user_id: DARIO } },
  ]);
  expect(await fetchEventActivityAcks([])).toEqual([]);
});

test('a large event has all its places, and a long log all acknowledgements', async () => {
  const many = Array.from({ length: 1001 }, (_, index) => String(index));
  const { id } = await appendEventActivityLogEntry(entry());
  await service
    .from('cad_event_activity_acks')
    .insert(many.map((user_id) => ({ entry_id: id, user_id })))
    .throwOnError();
  await service
    .from('incident_locations')
    .insert(many.map((name) => ({ event: EVENT, name })))
    .throwOnError();
  expect(await fetchEventActivityAcks([id])).toHaveLength(1001);
  expect((await fetchBoard(EVENT)).locations).toHaveLength(1001);
  await service.from('incident_locations').delete().eq('event', EVENT).throwOnError();
});

test('the log is for those who run units, and nobody writes for somebody else', async () => {
  const refused = { code: '42501' };
  await expect(appendEventActivityLogEntry(entry({ actorId: SOFIA }))).rejects.toMatchObject(refused);
  await signIn('sofia@sentrova.test');
  const stored = await appendEventActivityLogEntry(entry({ actorId: SOFIA }));
  await expect(acknowledgeLogEntry(stored.id, DARIO, 'Dario', 'DA')).rejects.toMatchObject(refused);
  await signIn('maya@sentrova.test');
  expect(await fetchEventActivityLog(EVENT)).toEqual([]);
  await expect(appendEventActivityLogEntry(entry({ actorId: MAYA }))).rejects.toMatchObject(refused);
});

test('the unit editor changes what it was told to, and no status that a crew has stepped', async () => {
  const api = `${backend.url}/api/1.1/wf/login`;
  const answer = await fetch(api, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ email: 'dario@sentrova.test', password: 'night-shift' }),
  });
  setUserToken((await answer.json()).response.token);
  const record = {
    identifier: ' R-1 ',
    unitType: 'Operations',
    assetType: 'On Foot',
    status: 'Available',
    post: '',
  };
  await createUnitRecord(EVENT, record);
  await createUnitRecord(EVENT, record);
  const [unit, ...others] = await fetchUnits(EVENT);
  expect(others).toEqual([]);
  expect(unit).toMatchObject({
    unitIdSearchable: 'R-1',
    unitType: 'Operations',
    status: 'Available',
    post: null,
    crew: [],
  });

  await service
    .from('cad_units')
    .update({ status: 'OOS - Heat Break', crew_2: MAYA })
    .eq('bubble_id', unit!.id)
    .throwOnError();
  await updateUnitRecord(unit!.id, { post: 'Post 1' });
  expect(await fetchUnits(EVENT)).toEqual([
    { ...unit, post: 'Post 1', status: 'OOS - Heat Break', crew: [MAYA] },
  ]);
  await createUnitRecord(EVENT, { ...record, identifier: 'R-2' });
  await expect(updateUnitRecord(unit!.id, { identifier: 'R-2' })).rejects.toThrow('a unit called R-2.');
  await expect(updateUnitRecord('nobody', { post: '' })).rejects.toThrow('Update failed (404)');
  expect([await fetchUnitCrew(unit!.id), await fetchUnitCrew(unit!.id, MAYA)]).toEqual([['Maya Torres'], []]);
  expect(await fetchCrewMembers(['gone', MAYA])).toEqual([
    { id: 'gone', name: 'Unknown', role: '' },
    { id: MAYA, name: 'Maya Torres', role: 'EMT' },
  ]);

  const unitId = (await findUnitRowId(unit!.id))!;
  const note = {
    id: randomUuid(),
    unitId,
    eventId: EVENT,
    body: 'Flat tyre',
    actorId: DARIO,
    actorInitials: 'DA',
  };
  expect(await appendUnitHistoryNote(note)).toEqual(await appendUnitHistoryNote(note));
  expect((await fetchUnitHistoryLog(unitId)).map(({ body }) => body)).toEqual([
    'Flat tyre',
    'Post: Post 1',
    'OOS - Heat Break',
  ]);
});

test('a crew checks in, and the board knows', async () => {
  const unit = { bubble_id: 'cart', event_id: EVENT, unit_id_searchable: 'CART 1' };
  const { data } = await service.from('cad_units').insert(unit).select().single().throwOnError();
  const times = {
    shift_start_date: new Date().toISOString(),
    shift_end_date: new Date(Date.now() + 1e7).toISOString(),
  };
  const shift = {
    bubble_id: 's',
    provider: MAYA,
    event: EVENT,
    status: 'Assigned',
    assigned_unit: 'cart',
    ...times,
  };
  await service.from('shifts').insert(shift).throwOnError();
  await service
    .from('shifts')
    .update({ clock_in: times.shift_start_date })
    .eq('bubble_id', 's')
    .throwOnError();
  const now = await service.from('cad_units').select().eq('id', data.id).single().throwOnError();
  expect(now.data).toMatchObject({
    crew_1: MAYA,
    crew_names: 'Maya Torres',
    crew_data: [{ bubble_user_id: MAYA, name: 'Maya Torres', checked_in: true }],
  });
  await service
    .from('shifts')
    .update({ clock_out: times.shift_end_date })
    .eq('bubble_id', 's')
    .throwOnError();
  const later = await service.from('cad_units').select().eq('id', data.id).single().throwOnError();
  expect(later.data).toMatchObject({ crew_1: null, crew_data: null });
  expect((await fetchUnitHistoryLog(data.id)).map(({ body }) => body)).toEqual([
    'Maya Torres checked out',
    'Maya Torres checked in',
  ]);
});

test('calls are listed as texts', async () => {
  await service
    .from('cad_incidents')
    .insert({ event_id: EVENT, bubble_id: '', call_type: 'SICK' })
    .throwOnError();
  expect(await fetchIncidents(EVENT)).toEqual([
    expect.objectContaining({
      id: expect.stringContaining('-'),
      incidentType: 'SICK',
      notes: '',
      assignedUnits: [],
    }),
  ]);
});

test('a map that is read only in part replaces nothing', async () => {
  const places = [
    { event: EVENT, name: ' Gate 4 ', lat: 1, lng: 2, location_type: 'access' },
    { event: EVENT, name: 'Oak', lat: 1, lng: 2, location_type: 'reference' },
    { event: EVENT, name: 'Nowhere', location_type: 'access' },
  ];
  await service.from('incident_locations').insert(places).throwOnError();
  const zones = [
    { event_id: EVENT, name: 'Lawn', coordinates: [[2, 1]] },
    { event_id: EVENT, coordinates: [] },
  ];
  await service.from('cad_reference_locations').insert(zones).throwOnError();
  expect(await loadCachedLocations(EVENT)).toBeNull();
  const map = await eventMap(EVENT).load();
  expect(map).toMatchObject({
    locations: [{ name: 'Gate 4', lat: 1 }],
    zones: [{ name: 'Lawn', geometry_type: 'Polygon' }],
  });

  await backend.fault({ kind: 'refuse', path: 'cad_reference_locations' });
  await expect(eventMap(EVENT).load()).rejects.toThrow();
  expect(await loadCachedLocations(EVENT)).toEqual(map);
});
