/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';

import { endSession } from '@/services/signIn/ownSession';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { MAYA, OWEN } from '@/testing/people';
import { hushConsole } from '@/testing/hushConsole';

import { createShifts } from './shifts';

const HOUR = 60 * 60 * 1000;

const service = backend.serviceClient();
let shifts: ReturnType<typeof createShifts>;

beforeAll(() => signIn('maya@sentrova.test'));
beforeEach(async () => {
  hushConsole();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  await AsyncStorage.clear();
});
afterEach(() => backend.liftFaults());

async function addShift(id: string, startsIn: number, fields: Record<string, unknown> = {}): Promise<void> {
  const times = { shift_start_date: inHours(startsIn), shift_end_date: inHours(startsIn + 8) };
  const row = { bubble_id: id, provider: MAYA, status: 'Assigned', ...times, ...fields };
  await service.from('shifts').insert(row).throwOnError();
}

async function change(id: string, fields: Record<string, unknown>): Promise<void> {
  await service.from('shifts').update(fields).eq('bubble_id', id).throwOnError();
}

/** Starts the app again, with what the phone has kept. */
function start(userId = MAYA): void {
  shifts = createShifts();
  shifts.follow(userId);
}

async function until(isSo: () => boolean): Promise<void> {
  while (!isSo()) await new Promise((resolve) => setTimeout(resolve, 5));
}

const active = () => shifts.current().activeShift;
const listed = () => shifts.current().upcomingShifts.map(({ shiftId }) => shiftId);
const isConfirmed = (shiftId: string) =>
  shiftId in shifts.current().confirming ||
  shifts.current().upcomingShifts.some((shift) => shift.shiftId === shiftId && shift.confirmed);
const isKnown = () => !shifts.current().isLoadingShift;
/** All requests fail, with a status after which the client doesn't try again by itself. */
const dropNetwork = () => backend.fault({ kind: 'fail', path: '/v1/', status: 500, times: null });
const slowDown = () => backend.fault({ kind: 'slow', path: '/v1/', times: null, delayMs: 200 });

test("yesterday's shifts show at once, and the server corrects them", async () => {
  await addShift('early', 2);
  await addShift('late', 20);
  start();
  expect(isKnown()).toBe(false);
  await until(isKnown);
  expect([active()?.shiftId, listed()]).toEqual(['early', ['late', 'early']]);

  await change('early', { provider: OWEN });
  await change('late', { shift_start_date: inHours(19) });
  await slowDown();
  start();
  await until(isKnown);
  expect([active()?.shiftId, listed()]).toEqual(['early', ['late', 'early']]);
  await until(() => active()?.shiftId === 'late');
  expect(listed()).toEqual(['late']);
  expect(Date.parse(active()!.startDate)).toBeLessThan(Date.now() + 19.5 * HOUR);
});

test('what the phone has kept is called old while the server takes its time', async () => {
  await addShift('next', 2);
  start();
  await until(() => shifts.current().readAt !== null);
  await backend.fault({ kind: 'slow', path: '/v1/', times: null, delayMs: 3_000 });
  start();
  await until(() => shifts.current().isOld);
  expect(active()?.shiftId).toBe('next');
  await backend.liftFaults();
  await until(() => !shifts.current().isOld);
});

test('without a network the phone goes by what it knows', async () => {
  await addShift('next', 2);
  start();
  await until(isKnown);
  await AsyncStorage.removeItem('sentrova_active_shift');
  await AsyncStorage.setItem('sentrova_shifts_cached_at', inHours(-48));

  await dropNetwork();
  start();
  await until(isKnown);
  expect([active()?.shiftId, listed()]).toEqual(['next', ['next']]);
});

test('where nothing can be read, nobody is told that they have no shifts', async () => {
  await addShift('next', 2);
  await dropNetwork();
  start();
  await until(isKnown);
  expect(shifts.current().couldNotLoadShifts).toBe(true);
  await backend.liftFaults();
  await shifts.operations.refreshCurrentShift();
  expect(shifts.current()).toMatchObject({
    couldNotLoadShifts: false,
    activeShift: { shiftId: 'next' },
  });
});

test('what the server tells a stranger does not count', async () => {
  await addShift('next', 2);
  start();
  await until(isKnown);
  await endSession();
  await shifts.operations.refreshCurrentShift();
  expect([active()?.shiftId, listed()]).toEqual(['next', ['next']]);
  await signIn('maya@sentrova.test');
});

describe('a confirmation', () => {
  beforeEach(async () => {
    await addShift('next', 2);
    start();
    // A confirmation says which times the provider has seen, so the shift must be loaded first.
    await shifts.operations.refreshCurrentShift();
  });

  test('shows before the server answers, and stays', async () => {
    await slowDown();
    const answer = shifts.operations.confirmShift('next');
    expect(isConfirmed('next')).toBe(true);
    await shifts.operations.refreshCurrentShift();
    expect(isConfirmed('next')).toBe(true);
    expect(await answer).toBe(true);
    start();
    await until(isKnown);
    expect(isConfirmed('next')).toBe(true);
  });

  test('doesn’t count for times that the provider hasn’t seen, and shows the new ones', async () => {
    const shift_start_date = inHours(5);
    await change('next', { shift_start_date });
    expect(await shifts.operations.confirmShift('next')).toBe('moved');
    expect(isConfirmed('next')).toBe(false);
    expect(Date.parse(active()!.startDate)).toBe(Date.parse(shift_start_date));
    expect(await shifts.operations.confirmShift('next')).toBe(true);
  });

  test('stays when only its answer got lost', async () => {
    loseAnswer('shift-confirm');
    expect(await shifts.operations.confirmShift('next')).toBe(true);
    expect(isConfirmed('next')).toBe(true);
  });

  test.each([
    ['refuses it', () => change('next', { status: 'Cancelled' })],
    ['cannot be reached', dropNetwork],
  ])('goes back when the server %s', async (_, spoil) => {
    await spoil();
    const answer = shifts.operations.confirmShift('next');
    expect(isConfirmed('next')).toBe(true);
    expect(await answer).toBe(false);
    expect(isConfirmed('next')).toBe(false);
  });
});

test('a confirmation that the server has taken back shows no more', async () => {
  await addShift('next', 2);
  start();
  await until(isKnown);
  await shifts.operations.confirmShift('next');
  await change('next', { confirmation: null, status: 'Assigned' });
  await shifts.operations.refreshCurrentShift();
  expect(isConfirmed('next')).toBe(false);
});

test('overtime keeps the shift that is worked', async () => {
  await addShift('now', -12.5, {
    clock_in: inHours(-12.5),
    status: 'In Progress',
    last_extended_at: inHours(-0.2),
  });
  await addShift('next', 20);
  start();
  await until(isKnown);
  expect(active()).toMatchObject({ shiftId: 'now', status: 'checked_in' });
});

test('an event that moves to a venue without a pin keeps no old one', async () => {
  const venues = [
    { bubble_id: 'pier', name: 'Pier 4', full_address: '{"address":"1 Pier Rd","lat":40.5,"lng":-74}' },
    { bubble_id: 'field', name: 'County Field' },
  ];
  await service.from('venues').insert(venues).throwOnError();
  await service.from('events').insert({ bubble_id: 'marathon', venue: 'pier' }).throwOnError();
  await addShift('next', 2, { event: 'marathon' });
  start();
  await until(isKnown);
  expect(active()).toMatchObject({ venueName: 'Pier 4', latitude: 40.5 });

  await service.from('events').update({ venue: 'field' }).eq('bubble_id', 'marathon').throwOnError();
  await shifts.operations.refreshCurrentShift();
  expect(active()).toMatchObject({ venueName: 'County Field', address: undefined, latitude: undefined });
});

describe('what is done to a shift', () => {
  const { updateShift, readShift } = {
    updateShift: (...update: Parameters<typeof shifts.operations.updateShift>) =>
      shifts.operations.updateShift(...update),
    readShift: (id: string) => shifts.operations.readShift(id, true),
  };

  test('changes that one only, and begins it unless another is worked', async () => {
    await addShift('now', 0);
    await addShift('tonight', 9);
    start();
    await until(isKnown);
    updateShift('tonight', { status: 'in_route', enrouteTime: inHours(0) });
    expect(active()?.shiftId).toBe('tonight');
    updateShift('now', { status: 'checked_in', clockInTime: inHours(0) });
    updateShift('tonight', { eta: inHours(1) });
    expect(active()).toMatchObject({ shiftId: 'now', status: 'checked_in' });
    expect(active()?.eta).toBeUndefined();
    expect(shifts.current().upcomingShifts[0]).toMatchObject({ shiftId: 'tonight', status: 'in_route' });
  });

  test('shows on its page too, whoever works it, and a read from before takes nothing back', async () => {
    await addShift('hers', 0, { provider: OWEN });
    start();
    await until(isKnown);
    await readShift('hers');
    const shown = () => shifts.current().openShifts.hers;
    await slowDown();
    const early = readShift('hers');
    updateShift('hers', { status: 'checked_in', clockInTime: inHours(0) });
    expect(shown()?.status).toBe('checked_in');
    await early;
    expect(shown()?.status).toBe('checked_in');
    expect(active()).toBeNull();

    await change('hers', { clock_in: inHours(0), status: 'In Progress' });
    const late = readShift('hers');
    updateShift('hers', { status: 'not_checked_in', clockInTime: undefined });
    await late;
    expect(shown()?.status).toBe('not_checked_in');
    await readShift('hers');
    expect(shown()?.status).toBe('checked_in');
  });
});

describe('a shift that is worked', () => {
  beforeEach(async () => {
    await addShift('now', 0);
    await addShift('next', 20);
    start();
    await until(isKnown);
  });

  test('stays through a lost connection and while the server knows nothing of it, until it ends there', async () => {
    shifts.operations.updateShift('now', { status: 'checked_in', clockInTime: inHours(0) });
    await shifts.operations.refreshCurrentShift();
    expect(active()).toMatchObject({ shiftId: 'now', status: 'checked_in' });
    await dropNetwork();
    await shifts.operations.refreshCurrentShift();
    start();
    await until(isKnown);
    await shifts.operations.refreshCurrentShift();
    expect(active()).toMatchObject({ shiftId: 'now', status: 'checked_in', isActive: true });

    await backend.liftFaults();
    await change('now', { clock_in: inHours(-1), clock_out: inHours(0), status: 'Completed' });
    await shifts.operations.refreshCurrentShift();
    expect(active()).toMatchObject({ shiftId: 'next', isUpcoming: true });
  });

  test('is followed by the next one, into which the server takes its provider, without a break', async () => {
    await change('now', { clock_in: inHours(-1), status: 'In Progress' });
    await shifts.operations.refreshCurrentShift();
    await change('now', { clock_out: inHours(0), status: 'Completed' });
    await change('next', { clock_in: inHours(0), status: 'In Progress' });
    const seen = new Set<string | undefined>();
    const stop = shifts.subscribe(() => seen.add(active()?.status));
    await shifts.operations.refreshCurrentShift();
    stop();
    expect([active()?.shiftId, [...seen]]).toEqual(['next', ['checked_in']]);
  });

  test('is over once the server takes back the check-in that it had listed', async () => {
    await change('now', { clock_in: inHours(0), status: 'In Progress' });
    await shifts.operations.refreshCurrentShift();
    expect(active()?.status).toBe('checked_in');
    await change('now', { clock_in: null, status: 'Assigned' });
    await shifts.operations.refreshCurrentShift();
    expect(active()).toMatchObject({ shiftId: 'now', status: 'not_checked_in' });
  });

  test('stays over without a network, also after a restart', async () => {
    await change('now', { clock_in: inHours(0), status: 'In Progress' });
    await shifts.operations.refreshCurrentShift();
    shifts.operations.updateShift('now', { status: 'checked_out', clockOutTime: inHours(0) });
    await dropNetwork();
    start();
    await until(isKnown);
    expect(active()?.shiftId).toBe('next');
    expect(shifts.current().upcomingShifts).toContainEqual(
      expect.objectContaining({ shiftId: 'now', status: 'checked_out' }),
    );
  });

  test('is not undone by an answer from before the check-in', async () => {
    await slowDown();
    const refresh = shifts.operations.refreshCurrentShift();
    shifts.operations.updateShift('now', { status: 'checked_in', clockInTime: inHours(0) });
    await refresh;
    expect(active()?.status).toBe('checked_in');
  });
});

test('nobody sees the shifts of somebody else', async () => {
  await addShift('hers', 2);
  start();
  await until(isKnown);
  await slowDown();
  const underWay = [shifts.operations.confirmShift('hers'), shifts.operations.refreshCurrentShift()];
  shifts.follow(null);
  await Promise.all(underWay);
  expect([active(), listed(), isKnown()]).toEqual([null, [], true]);
  expect(await AsyncStorage.getAllKeys()).toEqual([]);

  await backend.liftFaults();
  start();
  await until(isKnown);
  start(OWEN);
  await until(() => isKnown() || active() !== null);
  expect([active(), listed()]).toEqual([null, []]);
});

test('whoever has looked at the app as somebody else still has their own shift, also without a network', async () => {
  await addShift('hers', -1, { clock_in: inHours(-1), status: 'In Progress' });
  await addShift('his', 2, { provider: OWEN });
  start();
  await until(isKnown);
  shifts.follow(OWEN, true);
  await until(() => listed().includes('his'));
  await shifts.operations.refreshCurrentShift();
  await dropNetwork();
  await shifts.operations.refreshCurrentShift();
  expect(listed()).toEqual(['his']);
  shifts.follow(MAYA);
  await until(isKnown);
  expect([active()?.shiftId, listed()]).toEqual(['hers', ['hers']]);
});
