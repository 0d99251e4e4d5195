/** @jest-environment ./src/testing/withBackend.ts */
import type {} from '@/testing/backend';
import { Phone } from '@/testing/phone';
import { MAYA, OWEN } from '@/testing/people';

import type { AlertButton } from '../alertQueue';

const START = Date.now() - 2 * 60 * 60 * 1000;
/** From this moment on the phone stands still for ten minutes. */
const STANDS_FROM_MS = 645_000;

jest.useFakeTimers({ now: START, doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask'] });
const mockPhone = new Phone();
jest.mock('expo-location', () => mockPhone.location);
jest.mock('expo-task-manager', () => mockPhone.taskManager);
jest.mock('expo-secure-store', () => mockPhone.secureStore);
jest.mock('@react-native-async-storage/async-storage', () => ({
  __esModule: true,
  default: mockPhone.asyncStorage,
}));

jest.mock('../alert', () => ({
  showAlert: (_title: string, _message: string, buttons: AlertButton[]) => buttons.at(-1)!.onPress?.(),
}));
jest.mock('../push/devicePush', () => ({
  clearOldNotices: async () => {},
  showNotice: async (notice: (typeof mockPhone.notices)[number]) => void mockPhone.notices.push(notice),
}));

const phone = mockPhone;
const backend = globalThis.testBackend!;
const database = backend.serviceClient();

/** Ends the process of the app and starts it anew, as the system does for a task: no screen is opened. */
function restartApp() {
  const now = Date.now();
  jest.clearAllTimers();
  jest.setSystemTime(now);
  jest.resetModules();
  phone.tasks.clear();
  jest.requireActual('./backgroundTasks');
}

// Looked up at each use, since `restartApp` loads all modules anew.
const service = () =>
  jest.requireActual<typeof import('./LocationService')>('./LocationService').LocationService.getInstance();
const data = () => jest.requireActual<typeof import('../supabaseData')>('../supabaseData');
const ownSession = () => jest.requireActual<typeof import('../signIn/ownSession')>('../signIn/ownSession');
const crewUnit = () => jest.requireActual<typeof import('./crewUnit')>('./crewUnit');
const fence = () => jest.requireActual<typeof import('./arrivalFence')>('./arrivalFence');

async function signIn(email: string) {
  const { error } = await ownSession().openSession({ email, password: 'night-shift' });
  if (error) throw error;
}

async function reports() {
  const { data: rows } = await database
    .from('cad_location_history')
    .select('unit_id, bubble_user_id, shift_id, crew_slot, latitude, recorded_at')
    .order('recorded_at')
    .throwOnError();
  return rows.map((row) => ({ ...row, second: (Date.parse(row.recorded_at) - START) / 1000 }));
}

async function unit(id: string) {
  const { data: row } = await database.from('cad_units').select().eq('bubble_id', id).single().throwOnError();
  return row;
}

beforeAll(async () => {
  await database.from('events').insert({ bubble_id: 'marathon', event_name: 'City Marathon' }).throwOnError();
  await database
    .from('cad_units')
    .insert([
      { bubble_id: 'medic-1', event_id: 'marathon', status: 'Available' },
      { bubble_id: 'medic-2', event_id: 'marathon', status: 'Available' },
    ])
    .throwOnError();
});

beforeEach(async () => {
  await database.from('cad_location_history').delete().gt('id', 0).throwOnError();
  await database.from('shifts').delete().neq('bubble_id', '').throwOnError();
  // A check-out in the last test may have logged the unit off.
  await database.from('cad_units').update({ status: 'Available' }).eq('event_id', 'marathon').throwOnError();
  const shift = { event: 'marathon', status: 'In Progress', clock_in: new Date(START).toISOString() };
  await database
    .from('shifts')
    .insert([
      { ...shift, bubble_id: 'maya-shift', provider: MAYA, assigned_unit: 'medic-1' },
      { ...shift, bubble_id: 'owen-shift', provider: OWEN, assigned_unit: 'medic-2' },
    ])
    .throwOnError();
  jest.setSystemTime(START);
  phone.reset();
  restartApp();
  await signIn('maya@sentrova.test');
});

afterEach(async () => {
  await service().stopTracking();
  data().clearDataClient();
  await phone.settle();
});

const gaps = (seconds: number[]) => seconds.slice(1).map((second, index) => second - seconds[index]!);

test('dispatch follows the unit at the rate of its mode, also while it stands', async () => {
  expect(await service().startTracking(MAYA, 'maya-shift')).toBe(true);
  await phone.carry(600);
  const idle = await reports();
  expect(idle[0]).toMatchObject({ bubble_user_id: MAYA, shift_id: 'maya-shift', crew_slot: 'crew_1' });
  expect(idle).toHaveLength(20);
  expect(new Set(gaps(idle.map(({ second }) => second)))).toEqual(new Set([30]));

  await service().setTrackingMode('hot');
  await phone.carry(600);
  const hot = (await reports()).slice(idle.length).map(({ second }) => second);
  expect(hot.length).toBeGreaterThan(55);
  expect(Math.max(...gaps(hot))).toBeLessThan(20);

  const { latitude, longitude } = phone.position().coords;
  const medic = await unit('medic-1');
  expect(medic.current_latitude).toBeCloseTo(latitude, 3);
  expect(medic.current_longitude).toBeCloseTo(longitude, 3);
});

test('whoever is out from a tent is seen there, not on the unit where they are due next', async () => {
  await database.from('medical_facilities').insert({ bubble_id: 'tent', event: 'marathon' }).throwOnError();
  const { data: call } = await database
    .from('cad_incidents')
    .insert({ event_id: 'marathon', call_type: 'FLAG' })
    .select('id')
    .single()
    .throwOnError();
  const place = { assigned_unit: null, assigned_facility: 'tent' };
  await database.from('shifts').update(place).eq('bubble_id', 'maya-shift').throwOnError();
  await database.from('cad_units').update({ crew_2: MAYA }).eq('bubble_id', 'medic-2').throwOnError();
  expect(await crewUnit().findCrewUnit(MAYA, 'maya-shift', null)).toBeNull();

  const tent = { bubble_id: 'tent-ghost-tent', event_id: 'marathon', unit_id_searchable: 'TENT' };
  const isOut = { status: 'On Scene', active_incident_id: call.id, crew_1: MAYA };
  await database
    .from('cad_units')
    .insert({ ...tent, ...isOut })
    .throwOnError();
  await service().startTracking(MAYA, 'maya-shift');
  await phone.carry(60);
  const units = new Set((await reports()).map(({ unit_id }) => unit_id));
  expect([...units]).toEqual([(await unit('tent-ghost-tent')).id]);
});

test('whoever works all over the event is seen on the unit whose crew they join, not where they are due next', async () => {
  await database.from('shifts').update({ assigned_unit: null }).eq('bubble_id', 'maya-shift').throwOnError();
  const medic = await unit('medic-2');
  const seenOn = async (crew_data: object[] | null) => {
    await database.from('cad_units').update({ crew_2: MAYA, crew_data }).eq('id', medic.id).throwOnError();
    return crewUnit().findCrewUnit(MAYA, 'maya-shift', null);
  };
  expect(await seenOn(null)).toMatchObject({ cadUnitId: medic.id });
  expect(await seenOn([{ bubble_user_id: OWEN, checked_in: false }])).toMatchObject({ cadUnitId: medic.id });
  expect(await seenOn([{ bubble_user_id: MAYA, checked_in: false }])).toBeNull();
});

test.each(['idle', 'hot'] as const)(
  'a %s crew that stands is seen, also with the app in the background',
  async (mode) => {
    jest.setSystemTime(START + STANDS_FROM_MS);
    await service().setTrackingMode(mode);
    await service().startTracking(MAYA, 'maya-shift');
    await phone.carry(10);
    phone.isAppInFront = false;
    await phone.carry(400);
    const seconds = (await reports()).map(({ second }) => second);
    expect(seconds.at(-1)).toBeGreaterThan(STANDS_FROM_MS / 1000 + 370);
    expect(Math.max(...gaps(seconds))).toBeLessThanOrEqual(mode === 'hot' ? 15 : 30);
  },
);

test('after an hour without a network dispatch gets the newest position, and the check-out counts', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  await phone.carry(60);
  const before = (await reports()).length;
  const checkOut = () =>
    data().invokeEdgeFunction('shift-check-out', {
      body: { shift_id: 'maya-shift', idempotency_key: 'the-same', latitude: 40.7, longitude: -74 },
    });

  phone.isOnline = false;
  await phone.carry(3600);
  // The token has expired by now, and the client tries for a while to renew it.
  const offline = checkOut();
  await phone.carry(60);
  expect((await offline).error).not.toBeNull();
  phone.isOnline = true;
  await phone.carry(60);
  const [first, ...later] = (await reports()).slice(before);
  expect(first!.second).toBeGreaterThanOrEqual(3690);
  // These are the usual ones of a minute, and none of the hour before.
  expect(later.length).toBeLessThan(3);

  await phone.carry(10);
  expect((await checkOut()).data).toMatchObject({ ok: true });
  await service().stopTracking();
  const sent = await reports();
  expect(sent.at(-1)!.second).toBeGreaterThan(3750);
  await phone.carry(300);
  expect(await reports()).toEqual(sent);
  expect(phone.updates).toBeNull();
});

test('what could not be sent goes out later, though the phone finds no newer position', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  await phone.carry(60);
  phone.isOnline = false;
  await phone.carry(600);
  jest.spyOn(phone.location, 'getCurrentPositionAsync').mockRejectedValue(new Error('Indoors'));
  await phone.carry(120);
  phone.isOnline = true;
  await phone.carry(60);
  jest.restoreAllMocks();
  expect((await reports()).at(-1)!.second).toBeGreaterThan(600);
});

test('the phone reports by itself while the app is gone, and the app takes over when it opens', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  await phone.carry(60);
  restartApp();
  const [key, session] = [...phone.secrets].find(([name]) => name.endsWith('-auth-token'))!;
  phone.secrets.set(key, JSON.stringify({ ...JSON.parse(session), expires_at: 1 }));

  await phone.carry(300);
  const alone = (await reports()).filter(({ second }) => second > 60);
  expect(alone).toHaveLength(10);
  expect(alone[0]).toMatchObject({ bubble_user_id: MAYA, shift_id: 'maya-shift', crew_slot: 'crew_1' });
  expect(JSON.parse(phone.secrets.get(key)!).expires_at).toBeGreaterThan(1);

  await service().recoverIfNeeded('maya-shift');
  expect(service().getStatus()).toMatchObject({ isTracking: true, shiftId: 'maya-shift' });
  await phone.carry(60);
  expect(await reports()).toHaveLength(14);
});

test('a crew that swipes the app away is seen until the shift or the session ends', async () => {
  const ends = {
    shift: async () => {
      const over = { clock_out: new Date().toISOString(), status: 'Completed' };
      await database.from('shifts').update(over).eq('bubble_id', 'maya-shift').throwOnError();
    },
    session: () => ownSession().endSession(),
  };
  for (const end of Object.values(ends)) {
    const runs = { clock_out: null, status: 'In Progress' };
    await database.from('shifts').update(runs).eq('bubble_id', 'maya-shift').throwOnError();
    await service().startTracking(MAYA, 'maya-shift');
    // The crew's unit has just been sent to a call.
    const faster = service().setTrackingMode('hot');
    service().leaveToTask();
    await faster;
    phone.isAppInFront = false;
    const before = (await reports()).length;
    await phone.carry(120);
    expect((await reports()).length).toBeGreaterThanOrEqual(before + 3);
    await end();
    await phone.carry(400);
    expect(phone.updates).toBeNull();
    phone.isAppInFront = true;
  }
});

test('another shift ends the tracking of the one before, also after a restart', async () => {
  for (const isOpen of [true, false]) {
    await service().startTracking(MAYA, 'maya-shift');
    await phone.carry(60);
    if (!isOpen) restartApp();
    await service().recoverIfNeeded('her next shift');
    expect([phone.updates, service().getStatus().isTracking]).toEqual([null, false]);
  }
});

test('a position is through after one round trip: Android grants the background little time', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  await phone.carry(60);
  const steps: string[] = [];
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    steps.push('asked');
    const answer = await fetch(...request);
    steps.push('answered');
    return answer;
  });
  await phone.carry(30);
  jest.restoreAllMocks();
  expect(steps).toEqual(['asked', 'asked', 'asked', 'answered', 'answered', 'answered']);
});

test.each([
  ['somebody else ends the shift', { clock_out: new Date(START).toISOString(), status: 'Completed' }],
  ['the shift goes to somebody else', { provider: OWEN }],
])('tracking ends by itself when %s, with and without the app', async (_what, change) => {
  for (const isOpen of [true, false]) {
    await database.from('shifts').update({ provider: MAYA, clock_out: null }).eq('bubble_id', 'maya-shift');
    await service().startTracking(MAYA, 'maya-shift');
    await phone.carry(60);
    if (!isOpen) restartApp();
    await database.from('shifts').update(change).eq('bubble_id', 'maya-shift').throwOnError();
    await phone.carry(400);
    expect(phone.updates).toBeNull();
    expect([...phone.storage.keys()].filter((key) => key.endsWith('context'))).toEqual([]);
    expect(service().getStatus().isTracking).toBe(false);
  }
});

test("a position goes to nobody but the unit of one's own shift", async () => {
  const maya = await backend.signedIn('maya@sentrova.test');
  const [own, others] = [await unit('medic-1'), await unit('medic-2')];
  const place = { latitude: 1, longitude: 1 };
  const now = new Date().toISOString();
  const moved = await maya.from('cad_units').update({ current_latitude: 1 }).eq('id', others.id).select();
  expect(moved.data).toEqual([]);
  for (const [unit_id, bubble_user_id] of [
    [others.id, MAYA],
    [own.id, OWEN],
  ]) {
    const crew = { unit_id, bubble_user_id, ...place };
    const answers = [
      await maya.from('cad_unit_crew_locations').upsert({ ...crew, last_gps_update: now }),
      await maya.from('cad_location_history').insert({ ...crew, recorded_at: now }),
    ];
    expect(answers.map(({ error }) => error?.code)).toEqual(['42501', '42501']);
  }

  await service().startTracking(MAYA, 'owen-shift');
  await phone.carry(60);
  expect(await reports()).toEqual([]);
  expect(phone.updates).toBeNull();
});

test('tracking that was stopped while the user was asked never begins', async () => {
  let answer = (_allows: boolean) => {};
  phone.allows = new Promise((resolve) => (answer = resolve));
  const starting = service().startTracking(MAYA, 'maya-shift');
  await phone.settle();
  await service().stopTracking();
  answer(true);
  expect(await starting).toBe(false);
  expect(phone.updates).toBeNull();
});

test('a start right after a stop holds', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  void service().stopTracking();
  expect(await service().ensureTracking(MAYA, 'maya-shift')).toBe(true);
  await phone.settle();
  expect(phone.updates).not.toBeNull();
  expect(service().getStatus().isTracking).toBe(true);
});

test('the rate follows the call while the phone is in a pocket, and its service would outlast a restart', async () => {
  await Promise.all([1, 2].map(() => service().ensureTracking(MAYA, 'maya-shift')));
  phone.isAppInFront = false;
  await phone.carry(30);
  await service().setTrackingMode('hot');
  const before = (await reports()).length;
  await phone.carry(120);
  const onCall = (await reports()).slice(before).map(({ second }) => second);
  expect(Math.max(...gaps(onCall))).toBeLessThanOrEqual(15);
  await service().setTrackingMode('idle');
  expect(phone.updates?.options.timeInterval).toBe(30_000);

  phone.isAppInFront = true;
  expect(await service().ensureTracking(MAYA, 'maya-shift')).toBe(true);
  const { timeInterval, foregroundService } = phone.updates!.options;
  expect([timeInterval, foregroundService]).toEqual([30_000, expect.anything()]);
});

test.each([
  ['approximate', { allows: 'approximately' }],
  ['switched off', { isLocationOn: false }],
  ['not always', { allows: false }],
] as const)(
  'where the position is %s, nobody counts as seen or reminded until it is put right',
  async (hindrance, state) => {
    const { findHindrance } = jest.requireActual<typeof import('./positionUpdates')>('./positionUpdates');
    const venue = { shiftId: 'maya-shift', eventName: 'Marathon', latitude: 1, longitude: 1 };
    Object.assign(phone, state);
    expect(await service().startTracking(MAYA, 'maya-shift')).toBe(false);
    expect(await fence().registerArrivalFence(venue)).toBe(false);
    expect([phone.updates, phone.region, await findHindrance()]).toEqual([null, null, hindrance]);

    Object.assign(phone, { allows: true, isLocationOn: true });
    expect(await service().ensureTracking(MAYA, 'maya-shift')).toBe(true);
    await phone.carry(60);
    expect((await reports()).length).toBeGreaterThan(0);

    Object.assign(phone, state);
    expect(await service().ensureTracking(MAYA, 'maya-shift')).toBe(false);
    expect(service().getStatus().isTracking).toBe(false);
  },
);

test.each([
  ['only approximate', { allows: 'approximately' }],
  ['switched off', { isLocationOn: false }],
] as const)(
  'an app that ended while it tracked tells dispatch no position that is %s',
  async (_what, state) => {
    await service().startTracking(MAYA, 'maya-shift');
    await phone.carry(60);
    const before = await reports();
    Object.assign(phone, state);
    restartApp();
    await phone.carry(60);
    expect(await reports()).toEqual(before);
    await service().recoverIfNeeded('maya-shift');
    expect(service().getStatus().isTracking).toBe(false);
  },
);

test('a call that begins while the location is switched off leaves the updates to go on after it', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  phone.isLocationOn = false;
  await service().setTrackingMode('hot');
  await phone.carry(60);
  phone.isLocationOn = true;
  phone.isAppInFront = false;
  await phone.carry(60);
  expect((await reports()).at(-1)!.second).toBeGreaterThan(60);
});

test('a sign-out ends what an earlier run of the app began', async () => {
  await service().startTracking(MAYA, 'maya-shift');
  await fence().registerArrivalFence({
    shiftId: 'maya-shift',
    eventName: 'Marathon',
    latitude: 1,
    longitude: 1,
  });
  restartApp();
  await jest.requireActual<typeof import('./forgetLocation')>('./forgetLocation').forgetLocation();
  const left = [...phone.storage.keys()].filter((key) => key !== 'sentrova_phone_clock');
  expect([phone.updates, phone.region, left]).toEqual([null, null, []]);
});

test('who arrives is reminded of the check-in, unless it is done', async () => {
  const venue = { shiftId: 'maya-shift', eventName: 'City Marathon', latitude: 40.7851, longitude: -73.9688 };
  const clockIn = (at: string | null) =>
    database.from('shifts').update({ clock_in: at }).eq('bubble_id', 'maya-shift').throwOnError();
  expect(await fence().registerArrivalFence({ ...venue, latitude: NaN })).toBe(false);

  await clockIn(null);
  expect(await fence().registerArrivalFence(venue)).toBe(true);
  restartApp();
  await phone.carry(700);
  expect(phone.notices).toEqual([
    {
      title: "You're on site",
      body: "Don't forget to check in for City Marathon.",
      data: { type: 'shift', subtype: 'shift_arrival_reminder', shiftId: 'maya-shift' },
    },
  ]);

  await clockIn(new Date(START).toISOString());
  expect(await fence().registerArrivalFence({ ...venue, latitude: 40.8259, longitude: -73.9386 })).toBe(true);
  await phone.carry(1400);
  expect(phone.notices).toHaveLength(1);
  expect(phone.region).toBeNull();
  expect(await fence().getActiveArrivalFence()).toBeNull();
});
