import type { SupabaseClient } from '@supabase/supabase-js';

import { MAYA } from '../../src/testing/people';
import { Firm } from './firm';

const PLACE = { latitude: 40.5, longitude: -74 };

let firm: Firm;
let sofia: SupabaseClient;
let maya: SupabaseClient;
beforeAll(async () => {
  firm = await Firm.open();
  sofia = await firm.signedIn('sofia@sentrova.test');
  maya = await firm.signedIn('maya@sentrova.test');
});
afterAll(() => firm.close());
beforeEach(async () => {
  await firm.query('delete from public.timesheets');
  await firm.query('delete from public.shifts');
});

/** A shift of Maya's that has just begun. */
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
