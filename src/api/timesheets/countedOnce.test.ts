/** @jest-environment ./src/testing/withBackend.ts */
import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { backend, signIn } from '@/testing/backend';
import { hushConsole } from '@/testing/hushConsole';
import { MAYA } from '@/testing/people';

import { adminClockInProvider, checkInToShift, checkOutFromShift, undoCheckIn } from '../shifts/actions';
import { startAdminTimesheet } from './adminTimesheets';
import { submitMissedTimesheet } from './missed';
import { enterOffTime } from './offTime';
import { resubmitTimesheet } from './own';
import { createTimesheetForUser, editTimesheetByReviewer, reinstateTimesheet } from './review';

const service = backend.serviceClient();
const now = Date.now();
const ago = (hours: number) => new Date(now - hours * 3_600_000).toISOString();
const FIX = { latitude: 40.5, longitude: -74 };
const COUNTS = ['In Progress', 'Pending', 'Submitted'];

let maya: string;
let mayasRow: string;
beforeAll(async () => {
  hushConsole();
  maya = await signIn('maya@sentrova.test');
  const { data } = await service
    .from('users')
    .select('id')
    .eq('bubble_user_id', MAYA)
    .single()
    .throwOnError();
  mayasRow = data.id;
});
beforeEach(clear);

async function clear() {
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
}

async function addHours(fields: object): Promise<string> {
  const id = randomUuid();
  const row = { id, type: 'admin', task: 'Inventory', status: 'Submitted', contractor: maya };
  const times = { time_start: ago(5), time_end: ago(3), timesheet_date: ago(5) };
  await service
    .from('timesheets')
    .insert({ ...row, ...times, ...fields })
    .throwOnError();
  return id;
}

async function addShift(begins: number, ends: number, fields: object = {}) {
  const row = { bubble_id: 'a', provider: MAYA, status: 'Assigned', shift_start_date: ago(begins) };
  await service
    .from('shifts')
    .insert({ ...row, shift_end_date: ago(ends), ...fields })
    .throwOnError();
}

const asMaya = () => signIn('maya@sentrova.test');
const asSofia = () => signIn('sofia@sentrova.test');

/** A reviewer enters two hours for Maya. */
async function create(fields: Partial<Parameters<typeof createTimesheetForUser>[0]> = {}) {
  await asSofia();
  const entry = {
    type: 'admin',
    task: 'Load In',
    category: 'Load In',
    timeStart: ago(5),
    timeEnd: ago(3),
  } as const;
  const rest = { notes: null, linkedEvent: null, sourceShift: null, setInProgress: false };
  const nobody = { authUserId: null, bubbleUserId: null };
  return createTimesheetForUser({ contractorUserId: mayasRow, ...entry, ...rest, ...fields }, nobody);
}

/** Ways to enter the same two hours, and how the entry is called afterwards. */
const WAYS: Record<string, [name: string, enter: () => Promise<unknown>]> = {
  'a reviewer enters them': ['Load In', create],
  'the provider had forgotten them': [
    'Chart Review',
    async () => {
      await asMaya();
      const explanation = 'I went through the charts of the weekend and forgot the clock. '.repeat(2);
      await submitMissedTimesheet({
        category: 'Chart Review',
        timeStart: new Date(ago(5)),
        timeEnd: new Date(ago(3)),
        explanation,
      });
    },
  ],
  'a scheduler clocks the provider in': [
    'Shift',
    async () => {
      await addShift(5, 3);
      await asSofia();
      const result = await adminClockInProvider('a', ago(5), { clockOutTimeIso: ago(3) });
      if (!result.success) throw new Error(result.error);
    },
  ],
  'other hours are corrected to them': [
    'Inventory',
    async () => {
      const timesheetId = await addHours({ time_start: ago(30), time_end: ago(28) });
      await asSofia();
      await editTimesheetByReviewer({ timesheetId, changes: { timeStart: ago(5), timeEnd: ago(3) } });
    },
  ],
  'rejected ones are handed in again': [
    'Radios',
    async () => {
      const id = await addHours({ task: 'Radios', status: 'Rejected' });
      await asMaya();
      await resubmitTimesheet(id, '');
    },
  ],
  'a rejection is taken back': [
    'Training',
    async () => {
      const id = await addHours({ task: 'Training', status: 'Rejected' });
      await asSofia();
      await reinstateTimesheet(id);
    },
  ],
};

test.each(Object.keys(WAYS))('the same hours count once, however they came first, when %s', async (way) => {
  const [, enterAgain] = WAYS[way]!;
  for (const [name, enter] of Object.values(WAYS).filter(([, enter]) => enter !== enterAgain)) {
    await clear();
    await enter();
    await expect(enterAgain()).rejects.toThrow(`overlaps another timesheet: ${name}, `);
    const { data } = await service.from('timesheets').select().gt('time_start', ago(6)).in('status', COUNTS);
    expect(data).toHaveLength(1);
  }
});

test('nobody enters hours beside a running shift, however long that is', async () => {
  await addShift(14, -1, { clock_in: ago(14), status: 'In Progress' });
  const { data: shift } = await service.from('shifts').select('id').single().throwOnError();
  await addHours({
    type: 'shift',
    task: 'Shift',
    status: 'In Progress',
    source_shift: shift.id,
    time_start: ago(14),
    time_end: null,
  });
  await expect(create({ timeStart: ago(1), timeEnd: ago(0.5) })).rejects.toThrow(
    'another timesheet: Shift, ',
  );
  await asMaya();
  const work = {
    contractorAuthId: maya as AccountId,
    category: 'Load In',
    location: null,
    linkedEvent: null,
  };
  await expect(startAdminTimesheet(work)).rejects.toMatchObject({
    message: 'You are checked in to a shift. Check out before you start office work.',
  });
});

test('what overlapped before can be shortened and annotated, but not grow, and calls come during other work', async () => {
  const timesheetId = await addHours({});
  await addHours({ task: 'Old', time_start: ago(4), time_end: ago(2) });
  await addHours({ type: 'call', task: 'Call', time_start: ago(8), time_end: ago(6) });
  await addHours({ type: null, bubble_id: 'call:old', time_start: ago(8), time_end: ago(6) });
  await asSofia();
  const correct = (changes: object) => editTimesheetByReviewer({ timesheetId, changes });
  await correct({ notes: 'Gate 4' });
  await correct({ timeEnd: ago(3.5) });
  await correct({ timeStart: ago(7) });
  await expect(correct({ timeEnd: ago(2.5) })).rejects.toThrow('overlaps another timesheet: Old');
});

test('a shift begins where its reviewer has put it, also for whoever clocks its provider in anew', async () => {
  await addShift(5, -3);
  await asSofia();
  const begun = await adminClockInProvider('a', ago(5));
  if (!begun.success) throw new Error(begun.error);
  const correct = (changes: object) => editTimesheetByReviewer({ timesheetId: begun.timesheetId!, changes });
  await correct({ timeStart: ago(2) });
  await create();
  await undoCheckIn('a');
  expect(await adminClockInProvider('a', ago(5), { clockOutTimeIso: ago(1) })).toMatchObject({
    error: expect.stringContaining('overlaps another timesheet: Load In'),
  });
  await clear();

  // Maya remembers to check in only as she leaves.
  await addShift(5, 0.05);
  await asMaya();
  const late = await checkInToShift('a', FIX);
  if (!late.success) throw new Error(late.error);
  await asSofia();
  const changes = { timeStart: ago(5), timeEnd: ago(0.1) };
  await editTimesheetByReviewer({ timesheetId: late.timesheetId!, changes });
  const { data: shift } = await service.from('shifts').select('clock_in, clock_out').single().throwOnError();
  expect(Date.parse(shift.clock_in)).toBeLessThan(Date.parse(shift.clock_out));
});

test('work may begin in the minute in which a clock has stopped', async () => {
  const minute = new Date(ago(3)).setSeconds(0, 0);
  await addHours({ time_end: new Date(minute + 40_000).toISOString() });
  await expect(
    create({ timeStart: new Date(minute - 60_000).toISOString(), timeEnd: ago(1) }),
    // Phones may be in another zone.
  ).rejects.toThrow(/overlaps another timesheet: Inventory, .* \d\d:\d\d–\d\d:\d\d E[DS]T/);
  await create({ timeStart: new Date(minute).toISOString(), timeEnd: ago(1) });
});

test('a clock that was forgotten for days doesn’t end beyond what was entered since', async () => {
  const id = await addHours({ status: 'In Progress', time_start: ago(30), time_end: null });
  await create();
  await asMaya();
  await expect(enterOffTime(id, new Date(ago(4)), '')).rejects.toThrow('overlaps another timesheet: Load In');
  await enterOffTime(id, new Date(ago(22)), '');
});

test('office work that a reviewer links to a shift leaves it to be worked', async () => {
  await addShift(0, -8);
  const { data: shift } = await service.from('shifts').select('id').single().throwOnError();
  await create({ sourceShift: shift.id });
  await asMaya();
  expect(await checkInToShift('a', FIX)).toMatchObject({ success: true });
});

test('a check-in ends office work, and goes on with what a reviewer began for the shift', async () => {
  await addShift(0, -8);
  const officeWork = await create({ timeStart: ago(2), timeEnd: null, setInProgress: true });
  await asMaya();
  // A provider who missed the first answer gets it again from the second.
  for (const answer of [await checkInToShift('a', FIX), await checkInToShift('a', FIX)]) {
    expect(answer).toMatchObject({ success: true, endedOfficeWork: 'Load In' });
  }
  const { data: ended } = await service.from('timesheets').select().eq('id', officeWork).single();
  const { data: begun } = await service.from('timesheets').select().neq('id', officeWork).single();
  expect(ended).toMatchObject({ status: 'Submitted', time_end: begun.time_start });

  await clear();
  await addShift(0, -8);
  const forgotten = await addHours({ status: 'In Progress', time_start: ago(40), time_end: null });
  expect(await checkInToShift('a', FIX)).toMatchObject({
    success: true,
    endedOfficeWork: undefined,
    unfinishedWork: expect.stringMatching(/^Inventory, .+–now$/),
  });
  const { data: waiting } = await service.from('timesheets').select().eq('id', forgotten).single();
  expect(waiting).toMatchObject({ status: 'Submitted', time_end: null });

  await clear();
  await addShift(0, -8);
  const shiftHours = { type: 'shift', task: 'Shift', category: null, setInProgress: true } as const;
  const running = await create({ ...shiftHours, timeStart: ago(0.5), timeEnd: null });
  await asMaya();
  expect(await checkInToShift('a', FIX)).toMatchObject({ success: true, timesheetId: running });
  expect(await checkOutFromShift('a', FIX)).toMatchObject({ success: true });
  const { data: hours } = await service.from('timesheets').select('id, status').throwOnError();
  expect(hours).toEqual([{ id: running, status: 'Pending' }]);
});
