import type { SupabaseClient } from '@supabase/supabase-js';

import { MAYA, OWEN } from '../../src/testing/people';
import { Firm } from './firm';

const PLACE = { latitude: 40.5, longitude: -74 };

let firm: Firm;
let sofia: SupabaseClient;
let marcus: SupabaseClient;
let maya: SupabaseClient;
beforeAll(async () => {
  firm = await Firm.open();
  sofia = await firm.signedIn('sofia@sentrova.test');
  marcus = await firm.signedIn('marcus@sentrova.test');
  maya = await firm.signedIn('maya@sentrova.test');
});
afterAll(() => firm.close());
beforeEach(async () => {
  await firm.query('delete from public.timesheets');
  await firm.query('delete from public.shifts');
});

/** Gives Maya a shift that has just begun. */
async function addShift(id: string): Promise<void> {
  await firm.query(
    `insert into public.shifts (bubble_id, type, status, provider, shift_start_date, shift_end_date)
     values ($1, 'EMT', 'Assigned', $2, now(), now() + interval '8 hours')`,
    [id, MAYA],
  );
}

async function call(client: SupabaseClient, name: string, body: object): Promise<boolean> {
  const { data } = await client.functions.invoke<{ ok: boolean }>(name, { body });
  return data?.ok === true;
}

test('a check-out and a reviewer’s correction of the same hours both come through', async () => {
  await addShift('a');
  await call(maya, 'shift-check-in', { shift_id: 'a', ...PLACE });
  const [entry] = await firm.query<{ id: string }>('select id from public.timesheets');
  const field_changes = { time_end: new Date(Date.now() + 5 * 60_000), notes: 'Gate 4' };
  const answers = await firm.meet(`select from public.shifts where bubble_id = 'a' for update`, [
    () => call(maya, 'shift-check-out', { shift_id: 'a', ...PLACE }),
    () => call(sofia, 'timesheet-review-edit', { timesheet_id: entry!.id, field_changes }),
  ]);
  expect(answers).toEqual([true, true]);
  const hours = await firm.query(
    'select status, notes, time_end > now() as is_corrected from public.timesheets',
  );
  expect(hours).toEqual([{ status: 'Pending', notes: 'Gate 4', is_corrected: true }]);
});

test('of two phones that check the same person in to two shifts, one is told of the other', async () => {
  await addShift('a');
  await addShift('b');
  const answers = await firm.meet(`select from staff.people where bubble_user_id = '${MAYA}' for update`, [
    () => call(maya, 'shift-check-in', { shift_id: 'a', ...PLACE }),
    () => call(maya, 'shift-check-in', { shift_id: 'b', ...PLACE }),
  ]);
  expect(answers.filter(Boolean)).toHaveLength(1);
});

test('of two who enter the same hours at once, one is told of the other', async () => {
  const [me] = await firm.query<{ id: string }>('select id from staff.people where bubble_user_id = $1', [
    MAYA,
  ]);
  const [from, until] = [5, 3].map((hours) => new Date(Date.now() - hours * 3_600_000).toISOString());
  const answers = await firm.meet(`select from staff.people where bubble_user_id = '${MAYA}' for update`, [
    () =>
      maya.rpc('submit_missed_timesheet', {
        p_category: 'Chart Review',
        p_time_start: from,
        p_time_end: until,
        p_explanation: 'I forgot the clock. '.repeat(6),
      }),
    () =>
      sofia.rpc('timesheet_create_for_user', {
        p_contractor_user_id: me!.id,
        p_type: 'admin',
        p_task: 'Load In',
        p_time_start: from,
        p_time_end: until,
      }),
  ]);
  const refusals = answers.flatMap(({ error }) => error?.message ?? []);
  expect(refusals).toEqual([expect.stringContaining('overlaps another timesheet: ')]);
});

test('a check-in that waited on the phone leaves the hours that a reviewer enters just then', async () => {
  await addShift('a');
  const at = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
  await call(sofia, 'shift-admin-clock-in', { shift_id: 'a', clock_in_time: at(-30) });
  const [me] = await firm.query<{ id: string }>('select id from staff.people where bubble_user_id = $1', [
    MAYA,
  ]);
  const other = { p_type: 'admin', p_task: 'Load In', p_time_start: at(-55), p_time_end: at(-35) };
  const came = { location_source: 'offline_queued', client_event_time: at(-60) };
  const answers = await firm.meet('lock table public.timesheets in share mode', [
    async () =>
      !(await sofia.rpc('timesheet_create_for_user', { p_contractor_user_id: me!.id, ...other })).error,
    () => call(maya, 'shift-check-in', { shift_id: 'a', ...PLACE, ...came }),
  ]);
  expect(answers).toEqual([true, true]);
  const twice = await firm.query(
    `select from public.timesheets a join public.timesheets b
       on a.type = 'shift' and b.type = 'admin' and a.time_start < b.time_end`,
  );
  expect(twice).toEqual([]);
});

test('of a correction and an approval of the same hours, only one comes through', async () => {
  const [entry] = await firm.query<{ id: string; time_start: Date; time_end: Date }>(
    `insert into public.timesheets (type, status, contractor, time_start, time_end)
     values ('admin', 'Submitted', $1, now() - interval '5 hours', now() - interval '3 hours') returning *`,
    [MAYA],
  );
  const { id: timesheet_id, time_start: seen_start, time_end: seen_end } = entry!;
  const field_changes = { time_end: new Date(seen_end.getTime() - 60_000) };
  const answers = await firm.meet(`select from public.timesheets where id = '${timesheet_id}' for update`, [
    () => call(sofia, 'timesheet-review-edit', { timesheet_id, field_changes }),
    () => call(marcus, 'timesheet-approve', { timesheet_id, seen_start, seen_end }),
  ]);
  expect(answers.filter(Boolean)).toHaveLength(1);
});

/** Adds two shifts of Maya's: "a" has just ended while she is still clocked in, and "b" begins. */
async function addTwoInRow(): Promise<void> {
  await addShift('b');
  await addShift('a');
  // Shifts are locked in the order of their ids. With this id, the later shift "b" is locked first.
  await firm.query(`update public.shifts set shift_start_date = now() - interval '8 hours',
    shift_end_date = (select shift_start_date from public.shifts where bubble_id = 'b'),
    clock_in = now() - interval '8 hours', id = 'ffffffff-ffff-4fff-8fff-ffffffffffff' where bubble_id = 'a'`);
}

/**
 * Lets the server move Maya from shift "a" into "b". Returns the id of the question whether she is there, or null if she
 * isn't moved.
 */
async function runOn(): Promise<string | null> {
  const [question] = await firm.query<{ id: string | null }>(
    `select shift_clock.roll_over(a.id, b.id) as id from public.shifts a join public.shifts b on b.bubble_id = 'b'
     where a.bubble_id = 'a'`,
  );
  return question!.id;
}

async function rollOver(): Promise<string> {
  await addTwoInRow();
  return (await runOn())!;
}

test('nobody is taken into a next shift that is given away or reset just then', async () => {
  for (const [shift, change] of [
    ['b', `provider = '${OWEN}'`],
    ['a', 'clock_in = null'],
  ] as const) {
    await firm.query('delete from public.shifts');
    await addTwoInRow();
    const [, question] = await firm.meet<unknown>(
      `select from public.shifts where bubble_id = '${shift}' for update`,
      [() => firm.query(`update public.shifts set ${change} where bubble_id = '${shift}'`), runOn],
    );
    expect(question).toBeNull();
    expect(await firm.query('select from public.shifts where clock_out is not null')).toEqual([]);
  }
});

test('of an approval and its provider’s word that they had left earlier, only one changes the hours', async () => {
  const rolloverId = await rollOver();
  const [entry] = await firm.query<{ id: string; time_start: Date; time_end: Date }>(
    `select * from public.timesheets where status = 'Pending'`,
  );
  const { id: timesheet_id, time_start: seen_start, time_end: seen_end } = entry!;
  const left_at = new Date(seen_end.getTime() - 3_600_000);
  const [isTaken, isApproved] = await firm.meet(
    `select from staff.people where bubble_user_id = '${MAYA}' for update`,
    [
      () => call(maya, 'confirm-shift-rollover', { action: 'reject', rolloverId, left_at }),
      () => call(marcus, 'timesheet-approve', { timesheet_id, seen_start, seen_end }),
    ],
  );
  expect(isTaken).toBe(true);
  const [hours] = await firm.query(
    `select status, time_end, notes like '%Left on%' as is_remarked from public.timesheets where id = $1`,
    [timesheet_id],
  );
  expect(hours).toEqual(
    isApproved
      ? { status: 'Pending', time_end: seen_end, is_remarked: true }
      : { status: 'Pending', time_end: left_at, is_remarked: null },
  );
});

test('whoever checks out while they say that they aren’t at the next shift has left once', async () => {
  const answer = { action: 'reject', rolloverId: await rollOver() };
  const answers = await firm.meet(`select from public.shifts where bubble_id = 'a' for update`, [
    () => call(maya, 'shift-check-out', { shift_id: 'a', ...PLACE }),
    () => call(maya, 'confirm-shift-rollover', answer),
  ]);
  expect(answers).toEqual([true, true]);
  const hours = await firm.query('select status from public.timesheets order by 1');
  expect(hours).toEqual([{ status: 'Discarded' }, { status: 'Pending' }]);
});

test.each([
  ['before', [true, false], 'cancelled'],
  ['after', [true, true], 'rejected'],
])(
  'the office resets a check-in right %s its provider says that they aren’t there',
  async (order, ok, status) => {
    const answer = { action: 'reject', rolloverId: await rollOver() };
    const steps = [
      () => call(sofia, 'shift-undo-check-in', { shift_id: 'b' }),
      () => call(maya, 'confirm-shift-rollover', answer),
    ];
    const answers = await firm.meet(
      `select from public.shifts where bubble_id = 'b' for update`,
      order === 'before' ? steps : steps.reverse(),
    );
    expect(answers).toEqual(ok);
    expect(await firm.query('select status from public.shift_rollover_pending')).toEqual([{ status }]);
    expect(await firm.query('select status from public.timesheets order by 1')).toEqual([
      { status: 'Discarded' },
      { status: 'Pending' },
    ]);
  },
);
