import type { SupabaseClient } from '@supabase/supabase-js';

import { GRACE, HANA, MAYA } from '../../src/testing/people';
import { Firm } from './firm';

const people = ['sofia', 'marcus', 'maya', 'grace', 'hana'] as const;

let firm: Firm;
let as: Record<(typeof people)[number], SupabaseClient>;
beforeAll(async () => {
  firm = await Firm.open();
  const clients = people.map(async (name) => [name, await firm.signedIn(`${name}@sentrova.test`)]);
  as = Object.fromEntries(await Promise.all(clients));
  await firm.query(`update staff.people set approved_roles = '{EMT}'`);
});
afterAll(() => firm.close());
beforeEach(async () => {
  await firm.query('delete from public.shifts');
  await firm.query('delete from public.shift_interest');
  await firm.query('delete from public.shift_trade_requests');
});

/** Adds a shift for tomorrow: an open one, or one that its provider has offered to others. */
async function addShift(id: string, provider?: string): Promise<string> {
  const [row] = await firm.query<{ id: string }>(
    `insert into public.shifts (bubble_id, type, status, provider, trade_requested, shift_start_date, shift_end_date, shift_notes)
     values ($1, 'EMT', case when $2::text is null then 'Open' else 'Assigned' end, $2, $2 is not null,
       now() + interval '1 day', now() + interval '32 hours', $1) returning id`,
    [id, provider],
  );
  return row!.id;
}

const bid = (who: SupabaseClient, ...p_shift_ids: string[]) =>
  who.rpc('express_interest_group', { p_shift_ids });
const choose = (who: SupabaseClient, shift: string, ...p_user_bubble_ids: string[]) =>
  who.rpc('assign_shift_group_users_tx', { p_pool_shift_bubble_ids: [shift], p_user_bubble_ids });
const askToCover = (who: SupabaseClient, requesting_provider: string) =>
  who
    .from('shift_trade_requests')
    .insert({ bubble_id: requesting_provider, shift: 'a', requesting_provider, request_type: 'coverage' });
const approve = (who: SupabaseClient, p_request_bubble_id: string) =>
  who.rpc('approve_shift_trade_request_tx', { p_request_bubble_id });
const lockOf = (person: string) => `select from staff.people where bubble_user_id = '${person}' for update`;
const LOCK_OF_SHIFT = `select from public.shifts where bubble_id = 'a' for update`;

const readRequests = () =>
  firm.query('select requesting_provider as who, status from public.shift_trade_requests order by 1');

test('of two schedulers who assign and decline the same bidder, one is told that it is too late', async () => {
  await bid(as.grace, await addShift('a')).throwOnError();
  const answers = await firm.meet(lockOf(GRACE), [
    () => choose(as.sofia, 'a', GRACE),
    () =>
      as.marcus.rpc('decline_shift_group_user_tx', {
        p_pool_shift_bubble_ids: ['a'],
        p_user_bubble_id: GRACE,
      }),
  ]);
  expect(answers.map(({ data }) => data)).toMatchObject([{ ok: true }, { ok: false }]);
});

describe('two schedulers fill one pool at the same moment', () => {
  async function addPool(...ids: string[]) {
    const shifts = [];
    for (const id of ids) shifts.push(await addShift(id));
    await firm.query(`update public.shifts set shift_start_date = date_trunc('day', now()) + interval '2 days',
      shift_end_date = date_trunc('day', now()) + interval '3 days'`);
    for (const who of [as.maya, as.grace, as.hana]) await bid(who, ...shifts).throwOnError();
  }
  const readHolders = async () => {
    const rows = await firm.query<{ provider: string }>(
      'select provider from public.shifts where provider is not null order by 1',
    );
    return rows.map(({ provider }) => provider);
  };

  test.each([
    ['places for all', ['a', 'b', 'c'], { ok: true, assigned_count: 2 }, [MAYA, GRACE, HANA]],
    ['too few places', ['a', 'b'], { ok: false, error: 'Openings left: 0.' }, [MAYA, GRACE]],
  ])('with %s: nobody is placed twice, and no place is given twice', async (_, places, second, holders) => {
    await addPool(...places);
    const answers = await firm.meet(LOCK_OF_SHIFT, [
      () => choose(as.sofia, 'a', MAYA, GRACE),
      () => choose(as.marcus, places.at(-1)!, HANA, GRACE),
    ]);
    expect(answers.map(({ data }) => data)).toMatchObject([{ ok: true, assigned_count: 2 }, second]);
    expect(await readHolders()).toEqual(holders);
  });

  test('one of them in the form of its last opening, which is gone by then', async () => {
    await addPool('a');
    const [opening] = await firm.query<{ id: string; modified_date: string }>(
      'select id, modified_date::text from public.shifts',
    );
    const [chosen, entered] = await firm.meet<{ data: unknown }>(LOCK_OF_SHIFT, [
      () => choose(as.sofia, 'a', MAYA),
      () =>
        as.marcus
          .rpc('rpc_shift_update_with_audit', { p_id: opening!.id, p_changes: { provider: HANA } })
          .setHeader('if-match', `"${opening!.modified_date}"`),
    ]);
    expect([chosen!.data, entered!.data]).toMatchObject([
      { ok: true },
      { ok: false, error: { code: 'changed' } },
    ]);
    expect(await readHolders()).toEqual([MAYA]);
  });
});

test('two schedulers who share out the same bidders both get through', async () => {
  const shifts = [await addShift('a'), await addShift('b')];
  await firm.query(`update public.shifts set assigned_unit = bubble_id`);
  for (const who of [as.maya, as.hana]) await bid(who, ...shifts).throwOnError();
  // Each scheduler has settled the other bids of the bidder they chose, and goes on to the bids of those they didn't choose.
  const answers = await firm.meet('lock table market.prepared_notices in share mode', [
    () => choose(as.sofia, 'a', MAYA),
    () => choose(as.marcus, 'b', HANA),
  ]);
  expect(answers.map(({ data }) => data)).toMatchObject([{ ok: true }, { ok: true }]);
  const outcomes = await firm.query(
    'select shift_bubble_id as shift, admin_outcome as outcome from public.shift_interest order by 1, 2',
  );
  expect(outcomes).toEqual([
    { shift: 'a', outcome: 'approved' },
    { shift: 'a', outcome: 'auto_rejected_for_conflict' },
    { shift: 'b', outcome: 'approved' },
    { shift: 'b', outcome: 'auto_rejected_for_conflict' },
  ]);
});

test('whoever bids while they get another shift at that time is out of the pool, or is refused', async () => {
  const shifts = { a: await addShift('a'), b: await addShift('b') };
  await firm.query(`update public.shifts set assigned_unit = bubble_id`);
  await bid(as.maya, shifts.a).throwOnError();
  const [chosen, refused] = await firm.meet<{ data: unknown; error: { message: string } | null }>(
    lockOf(MAYA),
    [() => choose(as.sofia, 'a', MAYA), () => bid(as.maya, shifts.b)],
  );
  expect(chosen!.data).toMatchObject({ ok: true });
  expect(refused!.error?.message).toMatch('overlaps with your shift');
});

test('a shift is covered by one colleague, though two schedulers each approve another', async () => {
  await addShift('a', MAYA);
  await askToCover(as.grace, GRACE).throwOnError();
  await askToCover(as.hana, HANA).throwOnError();
  const answers = await firm.meet(LOCK_OF_SHIFT, [
    () => approve(as.sofia, GRACE),
    () => approve(as.marcus, HANA),
  ]);
  expect(answers.map(({ data }) => data)).toMatchObject([
    { ok: true },
    { ok: false, error: 'This request has already been decided.' },
  ]);
  expect(await readRequests()).toEqual([
    { who: GRACE, status: 'approved' },
    { who: HANA, status: 'cancelled' },
  ]);
});

test('an offer is withdrawn while a scheduler approves who would cover it', async () => {
  await addShift('a', MAYA);
  await askToCover(as.hana, HANA).throwOnError();
  const [withdrawn, approved] = await firm.meet<{ error: unknown; data: unknown }>(LOCK_OF_SHIFT, [
    () => as.maya.from('shifts').update({ trade_requested: false }).eq('bubble_id', 'a'),
    () => approve(as.sofia, HANA),
  ]);
  expect([withdrawn!.error, approved!.data]).toMatchObject([null, { ok: false }]);
  expect(await readRequests()).toEqual([{ who: HANA, status: 'cancelled' }]);
});

test.each([
  ['before', []],
  ['after', [{ who: HANA, status: 'cancelled' }]],
])('no request outlives its shift, which is deleted right %s it', async (order, requests) => {
  const p_id = await addShift('a', MAYA);
  const steps = [
    () => as.sofia.rpc('rpc_shift_delete_with_audit', { p_id }),
    () => askToCover(as.hana, HANA),
  ];
  await firm.meet<unknown>(LOCK_OF_SHIFT, order === 'before' ? steps : steps.reverse());
  expect(await readRequests()).toEqual(requests);
});

test('whoever would cover a shift loses the role while a scheduler approves them', async () => {
  await addShift('a', MAYA);
  await askToCover(as.hana, HANA).throwOnError();
  const service = firm.serviceClient();
  const setRoles = (approved_roles: string[], primary_role: string) =>
    service.from('users').update({ approved_roles, primary_role }).eq('bubble_user_id', HANA);
  const [approved, changed] = await firm.meet<{ data: unknown; error: unknown }>(
    'lock table public.activity_events in share mode',
    [() => approve(as.sofia, HANA), () => setRoles(['RN'], 'RN')],
  );
  await setRoles(['EMT'], 'EMT').throwOnError();
  expect([approved!.data, changed!.error]).toMatchObject([{ ok: true }, null]);
  expect(await readRequests()).toEqual([{ who: HANA, status: 'approved' }]);
});

test.each([
  ['open', 'Open'],
  ['drafts again', 'Unpublished'],
])(
  'two schedulers each call off one of two identical openings that are %s, and who asked for both hears it',
  async (_, status) => {
    const shifts = [await addShift('a'), await addShift('b')];
    await firm.query(`update public.shifts set shift_start_date = date_trunc('day', now()) + interval '2 days',
      shift_end_date = date_trunc('day', now()) + interval '3 days'`);
    await bid(as.maya, ...shifts).throwOnError();
    await firm.query('update public.shifts set status = $1', [status]);
    const answers = await firm.meet<{ data: { notifications: object[] } | null }>(
      'lock table public.activity_events in share mode',
      [
        () => as.sofia.rpc('rpc_shift_delete_with_audit', { p_id: shifts[0] }),
        () =>
          as.marcus.rpc('rpc_shift_update_with_audit', {
            p_id: shifts[1],
            p_changes: { status: 'Cancelled' },
          }),
      ],
    );
    expect(answers.flatMap(({ data }) => data!.notifications)).toMatchObject([
      { recipients: [MAYA], title: 'A shift you bid on was cancelled' },
    ]);
  },
);

test.each([
  ['takes them off it', { provider: null }],
  ['makes it longer', { shift_end_date: new Date(Date.now() + 40 * 3_600_000).toISOString() }],
])('whoever is deactivated while a scheduler %s', async (_, p_changes) => {
  const shift = await addShift('a', MAYA);
  const setDisabled = (disabled: boolean) =>
    firm.serviceClient().from('users').update({ disabled }).eq('bubble_user_id', MAYA);
  const [deactivated, changed] = await firm.meet<{ data: unknown; error: unknown }>(
    'lock table public.shift_withdrawals in share mode',
    [() => setDisabled(true), () => as.sofia.rpc('rpc_shift_update_with_audit', { p_id: shift, p_changes })],
  );
  await setDisabled(false).throwOnError();
  expect([deactivated!.error, changed!.error]).toEqual([null, null]);
});

test('schedulers who have heard that somebody can’t come hear days later that they can again', async () => {
  const hear = async () => {
    const notices = `select notice ->> 'title' as title from market.take_late_notices() notice`;
    const heard = [
      await firm.query<{ title: string }>(notices),
      await firm.query<{ title: string }>(notices),
    ];
    return heard.flat().map(({ title }) => title);
  };
  const block = async (starts: string, ends: string) => {
    const [row] = await firm.query<{ id: string }>(
      `insert into public.availability_blocks (user_id, starts_at, ends_at)
       select id, now() + $2::interval, now() + $3::interval from staff.people where bubble_user_id = $1 returning id`,
      [MAYA, starts, ends],
    );
    return () => as.maya.rpc('clear_availability_block', { p_block_id: row!.id }).throwOnError();
  };
  await addShift('a', MAYA);
  await hear();
  const unblock = await block('20 hours', '30 hours');
  expect(await hear()).toEqual(['Maya Torres is unavailable']);
  await firm.query(`update market.prepared_notices set prepared_at = now() - interval '3 days'`);
  expect(await hear()).toEqual([]);
  // Schedulers have heard of the first blocked time. This second one is gone before they hear of it.
  const unblockMore = await block('28 hours', '40 hours');
  await unblock();
  await unblockMore();
  expect(await hear()).toEqual(['Maya Torres is available again']);
});

test('whoever is deactivated while a scheduler deletes their shift', async () => {
  const p_id = await addShift('a', MAYA);
  const setDisabled = (disabled: boolean) =>
    firm.serviceClient().from('users').update({ disabled }).eq('bubble_user_id', MAYA);
  const answers = await firm.meet<{ error: unknown }>('lock table public.activity_events in share mode', [
    () => as.sofia.rpc('rpc_shift_delete_with_audit', { p_id }),
    () => setDisabled(true),
  ]);
  await setDisabled(false).throwOnError();
  expect(answers).toMatchObject([{ error: null }, { error: null }]);
});
