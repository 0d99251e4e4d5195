/** @jest-environment ./src/testing/withBackend.ts */
import { ONLY_LOOKING_SENTENCE } from '@/lib/text/errorText';
import { viewAs } from '@/services/viewedPerson';
import { backend, signIn } from '@/testing/backend';
import { MAYA, OWEN, SOFIA } from '@/testing/people';
import { hushConsole } from '@/testing/hushConsole';

import { checkOutWithBackdatedTime } from '../timesheets/offTime';
import {
  adminClockInProvider,
  checkInToShift,
  checkOutFromShift,
  confirmShiftAttendance,
  markEnRoute,
  submitShiftWrapUp,
  undoCheckIn,
} from './actions';
import { confirmShiftRollover } from './rollovers';

const MINUTE = 60 * 1000;
const FIX = { latitude: 40.5, longitude: -74, accuracy: 12 };

const inMinutes = (minutes: number) => new Date(Date.now() + minutes * MINUTE).toISOString();
const service = backend.serviceClient();

let made = 0;
/** A shift of Maya's that starts in so many minutes and lasts for four hours. */
async function addShift(startsIn: number, fields: Record<string, unknown> = {}): Promise<string> {
  const bubble_id = `shift ${++made}`;
  const times = { shift_start_date: inMinutes(startsIn), shift_end_date: inMinutes(startsIn + 240) };
  await service
    .from('shifts')
    .insert({ bubble_id, provider: MAYA, status: 'Assigned', type: 'EMT', ...times, ...fields })
    .throwOnError();
  return bubble_id;
}

async function read(shiftId: string) {
  const { data: shift } = await service
    .from('shifts')
    .select()
    .eq('bubble_id', shiftId)
    .single()
    .throwOnError();
  const { data: timesheets } = await service
    .from('timesheets')
    .select()
    .eq('source_shift', shift!.id)
    .order('created_at')
    .throwOnError();
  return { shift, timesheets: timesheets! };
}

let authId: string;
beforeAll(async () => {
  hushConsole();
  authId = await signIn('maya@sentrova.test');
});

beforeEach(async () => {
  for (const table of ['timesheets', 'shifts']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
});

test('a working day: confirm, set out, check in, wrap up, check out', async () => {
  const id = await addShift(10);
  const { confirmedAt } = (await confirmShiftAttendance(id)) as { confirmedAt: string };
  expect(await markEnRoute(id, { etaMinutes: 15, eta: inMinutes(15) })).toEqual({ success: true });
  const checkIn = await checkInToShift(id, FIX);
  expect(checkIn).toMatchObject({ success: true, clockInTime: expect.stringMatching(/Z$/) });
  expect((await read(id)).shift).toMatchObject({ status: 'In Progress', enroute: expect.any(String) });

  await submitShiftWrapUp(id, { notes: null, releasedBy: 'Sofia' });
  const checkOut = await checkOutFromShift(id, FIX);
  const { shift, timesheets } = await read(id);
  expect(shift).toMatchObject({ status: 'Completed', wrap_up_released_by: 'Sofia' });
  expect(checkOut).toEqual({ success: true, clockOutTime: new Date(shift.clock_out).toISOString() });
  expect(new Date(shift.confirmation).toISOString()).toBe(confirmedAt);
  expect(timesheets).toEqual([
    expect.objectContaining({
      id: (checkIn as { timesheetId: string }).timesheetId,
      contractor: authId,
      status: 'Pending',
      time_start: shift.clock_in,
      time_end: shift.clock_out,
      check_in_lat: 40.5,
      check_out_long: -74,
      flags: ['early_check_out'],
    }),
  ]);
});

test.each([
  [121, {}, { errorCode: 'too_early', error: expect.stringMatching(/^It's not time to check in/) }],
  [42, {}, { errorCode: 'early_reason_required', errorDetails: { minutes_until_start: 42 } }],
  [42, { earlyCheckInReason: 'Set-up [gate 2]' }, { notes: '[Early check-in: Set-up (gate 2)]' }],
  [15, {}, { flags: [] }],
  [-5.9, {}, { flags: [] }],
  [
    -6,
    { lateCheckInReason: 'Road closed' },
    { flags: ['late_check_in'], notes: '[Late check-in: Road closed]' },
  ],
])('a check-in %d minutes before the start with %j', async (minutes, options, expected) => {
  const id = await addShift(minutes);
  const result = await checkInToShift(id, FIX, options);
  const { timesheets } = await read(id);
  expect(result.success ? timesheets[0] : result).toMatchObject(expected);
  expect(timesheets).toHaveLength(result.success ? 1 : 0);
});

test('a request that is sent again changes nothing and gets the same answer', async () => {
  const id = await addShift(0);
  const first = await checkInToShift(id, FIX, { idempotencyKey: 'once' });
  await undoCheckIn(id);
  expect(await checkInToShift(id, FIX, { idempotencyKey: 'once' })).toEqual(first);
  expect((await read(id)).shift).toMatchObject({ clock_in: null });

  const again = await checkInToShift(id, FIX);
  expect(await checkInToShift(id, FIX)).toEqual(again);
  const statuses = (await read(id)).timesheets.map(({ status }) => status);
  expect(statuses).toEqual(['Discarded', 'In Progress']);
});

test('a check-in is undone until its hours are in review', async () => {
  const id = await addShift(0, { confirmation: inMinutes(-60) });
  await checkInToShift(id, FIX);
  expect(await undoCheckIn(id, 'Wrong shift')).toEqual({
    success: true,
    shiftStatus: 'Confirmed',
    actorRole: 'provider',
  });
  expect((await read(id)).timesheets).toEqual([
    expect.objectContaining({ status: 'Discarded', notes: '[Check-in undone: Wrong shift]' }),
  ]);
  const { clockInTime } = (await checkInToShift(id, FIX)) as { clockInTime: string };
  for (const [seen, success] of [
    [{ providerId: MAYA, clockInTime: inMinutes(-1) }, false],
    [{ providerId: OWEN, clockInTime }, false],
    [{ providerId: MAYA, clockInTime }, true],
  ] as const) {
    expect(await undoCheckIn(id, undefined, seen)).toMatchObject({ success });
  }
  await checkInToShift(id, FIX);
  await checkOutFromShift(id, FIX);
  expect(await undoCheckIn(id)).toMatchObject({ success: false, errorCode: 'timesheet_locked' });
});

test('whoever looks at the app as somebody else reads that this is why nothing was changed', async () => {
  const id = await addShift(0, { clock_in: inMinutes(-5) });
  viewAs('token');
  expect(await undoCheckIn(id)).toMatchObject({ success: false, error: ONLY_LOOKING_SENTENCE });
  viewAs(null);
});

test('after a reminder the provider tells when they finished, also if they have worked on', async () => {
  const id = await addShift(-300, { clock_in: inMinutes(-300), last_nudged_at: inMinutes(-30) });
  const isAsked = async () =>
    expect(await checkOutFromShift(id, FIX)).toMatchObject({ success: false, errorCode: 'nudge_active' });
  await isAsked();
  const maya = await backend.signedIn('maya@sentrova.test');
  await maya.rpc('shift_extend_tx', { p_shift_bubble_id: id, p_lat: 40, p_lng: -74 }).throwOnError();
  const { data: extended } = await service.from('activity_events').select().eq('action', 'extended');
  expect(extended).toMatchObject([{ entity_id: id, details: { lat: 40, lng: -74 } }]);
  await isAsked();
});

test('whose check-out after a reminder got only half through gives another time', async () => {
  const id = await addShift(-300, { clock_in: inMinutes(-300), last_nudged_at: inMinutes(-30) });
  await backend.fault({ kind: 'refuse', path: 'timesheet_enter_off_time', body: { message: 'Not now' } });
  await expect(checkOutWithBackdatedTime(id, new Date(inMinutes(-60)))).rejects.toThrow('Not now');
  const finish = inMinutes(-90);
  await checkOutWithBackdatedTime(id, new Date(finish));
  const { shift, timesheets } = await read(id);
  expect([shift.clock_out, timesheets[0].time_end].map(Date.parse)).toEqual(
    Array(2).fill(Date.parse(finish)),
  );
});

test.each([
  ['counts from when it was made', 60, 60],
  ['counts from now, if the phone says that it was before the check-in', 300, 0],
])('a check-out that waited for the network %s', async (_, phoneIsBehind, countsFrom) => {
  const id = await addShift(-240, { clock_in: inMinutes(-240) });
  const expected = Date.parse(inMinutes(-countsFrom));
  jest.useFakeTimers({
    now: Date.now() - phoneIsBehind * MINUTE,
    doNotFake: ['setTimeout', 'clearTimeout', 'nextTick', 'setImmediate'],
  });
  await checkOutFromShift(id, FIX, undefined, { offline: true });
  jest.useRealTimers();
  const { shift, timesheets } = await read(id);
  expect(Math.abs(Date.parse(shift.clock_out) - expected)).toBeLessThan(MINUTE);
  expect(timesheets[0].notes).toBe(countsFrom ? '[Recorded offline: sent 60 minutes later]' : null);
});

test('nobody works two shifts at once, but one that is over can still be entered', async () => {
  const [first, second] = [await addShift(0, { event: null, type: 'RN' }), await addShift(5)];
  await checkInToShift(first, FIX);
  expect(await checkInToShift(second, FIX)).toMatchObject({
    success: false,
    error: expect.stringMatching(/^Another shift is still open: .* · RN.*Check out there first\.$/),
  });
  await signIn('sofia@sentrova.test');
  expect(await adminClockInProvider(second, inMinutes(-1))).toMatchObject({ success: false });
  const over = await addShift(-300);
  const clockOutTimeIso = inMinutes(-120);
  expect(await adminClockInProvider(over, inMinutes(-300), { clockOutTimeIso })).toMatchObject({
    shiftStatus: 'Completed',
  });
  await signIn('maya@sentrova.test');
  expect((await read(first)).shift).toMatchObject({ status: 'In Progress', clock_out: null });
});

test("nobody acts on another's shift, and schedulers only for them", async () => {
  const id = await addShift(0, { provider: OWEN });
  const actions = [
    () => checkInToShift(id, FIX),
    () => markEnRoute(id),
    () => confirmShiftAttendance(id),
    () => undoCheckIn(id),
    () => adminClockInProvider(id, inMinutes(-10)),
  ];
  for (const act of actions)
    expect(await act()).toMatchObject({ success: false, errorCode: 'not_your_shift' });
  expect(await submitShiftWrapUp(id, { notes: null, releasedBy: 'Me' })).toMatchObject({ success: false });
  const own = await addShift(0);
  expect(await adminClockInProvider(own, inMinutes(-10))).toMatchObject({ errorCode: 'forbidden' });

  await signIn('sofia@sentrova.test');
  expect(await checkInToShift(id, FIX)).toMatchObject({ errorCode: 'not_your_shift' });
  const sofias = await addShift(0, { provider: SOFIA });
  expect(await adminClockInProvider(sofias, inMinutes(-10))).toMatchObject({ errorCode: 'forbidden' });
  expect(await adminClockInProvider(id, inMinutes(6))).toMatchObject({ errorCode: 'in_the_future' });
  await adminClockInProvider(id, inMinutes(-10));
  const options = { clockOutTimeIso: inMinutes(-20), note: 'Phone was dead' };
  expect(await adminClockInProvider(id, inMinutes(-20), options)).toMatchObject({
    errorCode: 'invalid_times',
  });
  expect(await adminClockInProvider(id, inMinutes(-60), options)).toMatchObject({
    errorCode: 'already_clocked_in',
  });
  await undoCheckIn(id);
  expect(await adminClockInProvider(id, inMinutes(-60), options)).toMatchObject({ shiftStatus: 'Completed' });
  const { timesheets } = await read(id);
  expect(timesheets.map(({ status }) => status)).toEqual(['Discarded', 'Pending']);
  expect(timesheets[1]).toMatchObject({ time_interval: 2400, flags: ['admin_override'] });
  await signIn('maya@sentrova.test');
});

test('without a server that answers, the failure says so', async () => {
  await backend.fault({ kind: 'refuse', path: 'shift-confirm', body: { message: 'Not now' } });
  expect(await confirmShiftAttendance('any')).toEqual({
    success: false,
    errorCode: 'unreachable',
  });
  await backend.liftFaults();
});

test('an answer about a rollover that the server refuses says why', async () => {
  const answer = confirmShiftRollover('00000000-0000-4000-8000-000000000000', null, null);
  await expect(answer).rejects.toThrow('confirm-shift-rollover failed: There is nothing to confirm.');
});
