/** @jest-environment ./src/testing/withBackend.ts */
import type { LegacyUserId } from '@/lib/ids';
import { getOwnSession } from '@/services/supabaseData';
import { viewAs } from '@/services/viewedPerson';
import { backend, signIn } from '@/testing/backend';

import { impersonateUser } from '../impersonation';
import { incomingUnits, transferRequests, unfinishedHours } from './attention';
import {
  compareItems,
  incomingUnitItem,
  missedCheckOutItem,
  transferItem,
  type AttentionItem,
} from './attentionItems';
import { fetchActiveSodEvents } from './runningEvents';
import { bucketOf, groupHubTasks, hubCount, noonOf } from './taskGroups';
import { createTask, deleteTask, fetchManualTask, fetchMyTasks, setTaskDone, updateTask } from './tasks';

const MAYA = 'maya@sentrova.test';
const MAYAS_LEGACY_ID = '1700000000000x000000000000000001';
const service = backend.serviceClient();
const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();

beforeEach(async () => {
  for (const table of ['tasks', 'timesheets', 'cad_incidents'] as const) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
});

test('a task whose answer got lost is there once, and nobody else sees or changes it', async () => {
  await signIn(MAYA);
  const id = crypto.randomUUID();
  const task = { title: ' Ice ', notes: '', dueDate: noonOf(new Date(2026, 6, 4)) };
  await createTask({ ...task, notes: 'two bags' }, id);
  await createTask({ ...task, notes: 'two bags' }, id);
  expect(await fetchMyTasks()).toMatchObject([
    { title: 'Ice', dueDate: expect.stringContaining('T12:00:00') },
  ]);

  await signIn('marcus@sentrova.test');
  expect(await fetchMyTasks()).toEqual([]);
  await expect(setTaskDone(id, true)).rejects.toThrow('deleted');
  await createTask({ ...task, title: 'Gauze' }, crypto.randomUUID());

  await signIn(MAYA);
  await updateTask(id, { dueDate: null });
  expect(await fetchManualTask(id)).toEqual({ title: 'Ice', notes: 'two bags', dueDate: null });
  await setTaskDone(id, true);
  expect(await fetchMyTasks()).toMatchObject([{ title: 'Ice', status: 'done' }]);
  await deleteTask(id);
  expect(await fetchManualTask(id)).toBeNull();
});

test('whoever views the app as somebody else sees that person’s tasks, and ticks none', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const id = crypto.randomUUID();
  await signIn(MAYA);
  await createTask({ title: 'Ice', notes: '', dueDate: null }, id);
  await signIn('ada@sentrova.test');
  const { access_token } = await getOwnSession();
  viewAs((await impersonateUser(access_token, MAYAS_LEGACY_ID as LegacyUserId)).chatToken);
  expect(await fetchMyTasks()).toMatchObject([{ title: 'Ice' }]);
  await expect(setTaskDone(id, true)).rejects.toMatchObject({ code: '42501' });
  viewAs(null);
  expect(await fetchMyTasks()).toEqual([]);
});

test('a thousand things that are done push out nothing that is to do', async () => {
  await signIn(MAYA);
  await createTask({ title: 'Ice', notes: '', dueDate: null }, crypto.randomUUID());
  const { data: ice } = await service.from('tasks').select('list_id').single().throwOnError();
  const done = { list_id: ice.list_id, status: 'done', completed_at: ago(1) };
  const many = Array.from({ length: 1000 }, (_, index) => ({ ...done, title: `Old ${index}` }));
  await service.from('tasks').insert(many).throwOnError();
  expect(await fetchMyTasks()).toContainEqual(expect.objectContaining({ title: 'Ice', status: 'open' }));
});

test('tasks are due by the days of the phone, and those due first come first', () => {
  const now = new Date(2026, 6, 4, 18).getTime();
  const task = (title: string, dueDate: string | null, status = 'open') =>
    ({ id: title, kind: 'manual', title, dueDate, timeZone: null, status }) as never;
  const day = (date: number) => noonOf(new Date(2026, 6, date));
  const midnight = new Date(2026, 6, 4).getTime();
  const at = (time: number) => bucketOf({ dueDate: new Date(time).toISOString() }, now);
  expect([midnight - 1, midnight, midnight + 86_400_000].map(at)).toEqual(['overdue', 'today', 'upcoming']);

  const tasks = [
    task('done', day(1), 'done'),
    task('new', day(3)),
    task('old', day(2)),
    task('now', day(4)),
    task('some day', null),
  ];
  const groups = groupHubTasks(tasks, now);
  expect(groups.overdue.map(({ title }) => title)).toEqual(['old', 'new']);
  expect(groups.completed).toHaveLength(1);
  expect(hubCount(tasks, now)).toBe(3);
});

test('hours are unfinished whichever id they carry, until somebody has decided on them', async () => {
  const userId = await signIn(MAYA);
  await service.from('events').upsert({ bubble_id: 'fair', event_name: 'Fair' }, { onConflict: 'bubble_id' });
  const shift = { provider: MAYAS_LEGACY_ID, event: 'fair', status: 'Completed', shift_end_date: ago(20) };
  await service
    .from('shifts')
    .upsert({ bubble_id: 'mine', shift_start_date: ago(500), ...shift }, { onConflict: 'bubble_id' })
    .throwOnError();
  const hours = { type: 'shift', source_shift: 'mine', time_start: ago(500) };
  const closed = { time_end: ago(20), flags: ['auto_closed_stuck'] };
  await service
    .from('timesheets')
    .insert([
      { ...hours, contractor: userId, status: 'In Progress', time_end: null, flags: [] },
      { ...hours, contractor: MAYAS_LEGACY_ID, status: 'Pending', ...closed },
      { ...hours, contractor: userId, status: 'Approved', ...closed },
      { ...hours, contractor: userId, status: 'Rejected', time_end: null, flags: [] },
      { ...hours, contractor: crypto.randomUUID(), status: 'Pending', ...closed },
    ])
    .throwOnError();

  const unfinished = await unfinishedHours(userId, MAYAS_LEGACY_ID).load();
  const titles = (now: number) =>
    unfinished.flatMap((one) => missedCheckOutItem(one, now)?.title ?? []).sort();
  const end = Date.parse(unfinished[0]!.scheduledEnd!);
  expect(titles(end + 16 * 60_000)).toEqual(['Forgot to check out?', 'System auto-closed your shift']);
  expect(titles(end + 16 * 60_000 - 1)).toEqual(['System auto-closed your shift']);
});

test('a tent hears of units that bring it a patient or work a call at it, and of no others', async () => {
  await signIn('grace@sentrova.test');
  const { data: units } = await service
    .from('cad_units')
    .select('id, unit_id_searchable, event_id')
    .not('event_id', 'is', null)
    .limit(1)
    .throwOnError();
  const { id, event_id: eventId } = units[0]!;
  const shift = { provider: '1700000000000x000000000000000003', event: eventId!, status: 'Confirmed' };
  await service
    .from('shifts')
    .insert({ bubble_id: 'hers', ...shift })
    .throwOnError();
  const tent = { eventId: eventId!, facilityName: 'Tent "A", north', locationId: 'tent-place' };
  const seen = async (call: object, status: string, crew_data: object[] | null = null) => {
    const { data } = await service
      .from('cad_incidents')
      .insert({ event_id: eventId, ...call })
      .select('id')
      .single()
      .throwOnError();
    await service
      .from('cad_units')
      .update({ status, active_incident_id: data.id, crew_names: 'Jo Ames', crew_data })
      .eq('id', id)
      .throwOnError();
    return (await incomingUnits(tent).load()).map(({ direction }) => direction);
  };
  const bound = { destination_facility: tent.facilityName };
  expect(await seen(bound, 'Transporting')).toEqual(['inbound']);
  expect(await seen(bound, 'En Route')).toEqual([]);
  expect(await seen({ ...bound, disposition: 'Transported to Medical' }, 'Arrival')).toEqual([]);
  // One patient of the call is already in the tent, and another on the way.
  expect(await seen({ ...bound, disposition: 'Transported to Medical' }, 'Transporting')).toEqual([
    'inbound',
  ]);
  expect(await seen({ location_id: 'tent-place' }, 'En Route')).toEqual(['pickup']);
  expect(await seen({ location_id: 'tent-place' }, 'En Route', [{ checked_in: false }])).toEqual([]);
  expect(await seen({ location_id: 'tent-place' }, 'Transporting')).toEqual([]);
  expect(await seen({ destination_facility: 'Mercy Hospital' }, 'Transporting')).toEqual([]);

  // Nobody has entered a destination, so the unit may come to this tent.
  expect(await seen({ destination_facility: '' }, 'En Route')).toEqual([]);
  expect(await seen({ destination_facility: '' }, 'Transporting')).toEqual(['unknown']);
  const [unit] = await incomingUnits(tent).load();
  expect(incomingUnitItem(unit!, tent.facilityName)).toMatchObject({
    severity: 'info',
    title: `${units[0]!.unit_id_searchable} · Transporting a patient`,
    subtitle: expect.stringMatching(/^No destination given · incident #\d+$/),
  });
  // The unit may stand before the tent until somebody takes its patient over.
  expect(await seen({}, 'Arrival')).toEqual(['unknown']);
  expect(await seen({ disposition: 'Transported to Medical' }, 'Arrival')).toEqual([]);
});

test('a tent’s request for a transfer stands in the others until the patient has moved', async () => {
  await signIn(MAYA);
  await service.from('events').insert({ bubble_id: 'camp', event_name: 'Camp' }).throwOnError();
  const shift = { provider: MAYAS_LEGACY_ID, event: 'camp', status: 'Confirmed' };
  await service
    .from('shifts')
    .insert({ bubble_id: 'at camp', ...shift })
    .throwOnError();
  const tents = { aid: 'BLS', post: 'BLS', main: 'ALS' };
  await service
    .from('medical_facilities')
    .insert(
      Object.entries(tents).map(([id, level]) => ({
        bubble_id: id,
        facility_name: `The ${id} tent`,
        event: 'camp',
        level,
      })),
    )
    .throwOnError();
  const asks = async (from: string) => {
    const patient = { patient_record: 'Lena Ode', chief_complaint: 'Chest pain', reference_event: 'camp' };
    const { data } = await service
      .from('charts')
      .insert({ ...patient, treatment_facility: from, transfer_requested: true })
      .select('id')
      .single()
      .throwOnError();
    return data.id;
  };
  const told = async () => {
    const items = Object.keys(tents).map(async (id) => {
      const requests = await transferRequests('camp', id, MAYAS_LEGACY_ID as LegacyUserId).load();
      return [id, requests.map((request) => transferItem(request).title)];
    });
    return Object.fromEntries(await Promise.all(items)) as Record<string, string[]>;
  };

  const chartId = await asks('aid');
  expect(await told()).toEqual({ aid: [], post: [], main: ['Transfer request from The aid tent'] });
  await service.from('charts').update({ treatment_facility: 'main' }).eq('id', chartId).throwOnError();
  expect(await told()).toEqual({ aid: [], post: [], main: [] });
  // Where there is no other tent with more, all others are asked.
  await asks('main');
  const title = 'Transfer request from The main tent';
  expect(await told()).toEqual({ aid: [title], post: [title], main: [] });
});

test('only those who run events are told which run', async () => {
  await service.from('events').delete().eq('bubble_id', 'now');
  const runs = { bubble_id: 'now', event_name: 'Now', start_date: ago(10), end_date: ago(-10) };
  await service.from('events').insert(runs).throwOnError();
  const names = async (email: string) => {
    await signIn(email);
    return (await fetchActiveSodEvents()).map(({ eventName }) => eventName);
  };
  expect(await names('dario@sentrova.test')).toContain('Now');
  expect(await names(MAYA)).toEqual([]);
});

test('what is urgent comes first, then what happened last', () => {
  const item = (severity: AttentionItem['severity'], occurredAt: string | null) =>
    ({ severity, occurredAt }) as AttentionItem;
  const [info, old, fresh, undated] = [
    item('info', '2026-07-04T12:00Z'),
    item('warning', '2026-07-04T10:00Z'),
    item('warning', '2026-07-04T11:00Z'),
    item('warning', null),
  ];
  expect([info, undated, old, fresh].sort(compareItems)).toEqual([fresh, old, undated, info]);
});
