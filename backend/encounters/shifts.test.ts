import type { SupabaseClient } from '@supabase/supabase-js';

import { Firm } from './firm';

const GRACE = '1700000000000x000000000000000003';

let firm: Firm;
let sofia: SupabaseClient;
let marcus: SupabaseClient;
let grace: SupabaseClient;
beforeAll(async () => {
  firm = await Firm.open();
  [sofia, marcus, grace] = (await Promise.all(
    ['sofia', 'marcus', 'grace'].map((name) => firm.signedIn(`${name}@sentrova.test`)),
  )) as [SupabaseClient, SupabaseClient, SupabaseClient];
  await firm.query(`update staff.people set approved_roles = '{EMT}'`);
});
afterAll(() => firm.close());
beforeEach(async () => {
  await firm.query('delete from public.shifts');
});

async function addShift(id: string, fields: Record<string, unknown> = {}): Promise<string> {
  const shift = { bubble_id: id, type: 'EMT', status: 'Open', ...fields };
  const [row] = await firm.query<{ id: string }>(
    `insert into public.shifts (bubble_id, type, status, provider, shift_start_date, shift_end_date)
     select bubble_id, type, status, provider, now() + interval '1 day', now() + interval '32 hours'
     from jsonb_populate_record(null::public.shifts, $1) returning id`,
    [JSON.stringify(shift)],
  );
  return row!.id;
}

test('of two schedulers who assign and decline the same bidder, one is told that it is too late', async () => {
  const shift = await addShift('a');
  await grace.rpc('express_interest_group', { p_shift_ids: [shift] }).throwOnError();
  const pool = { p_pool_shift_bubble_ids: ['a'] };
  const answers = await firm.meet(`select from staff.people where bubble_user_id = '${GRACE}' for update`, [
    () => sofia.rpc('assign_shift_group_users_tx', { ...pool, p_user_bubble_ids: [GRACE] }),
    () => marcus.rpc('decline_shift_group_user_tx', { ...pool, p_user_bubble_id: GRACE }),
  ]);
  expect(answers.map(({ data }) => data)).toMatchObject([{ ok: true }, { ok: false }]);
});
