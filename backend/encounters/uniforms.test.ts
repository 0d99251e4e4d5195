import { randomUUID } from 'node:crypto';

import type { SupabaseClient } from '@supabase/supabase-js';

import { Firm } from './firm';

const ORDER = 'stripe_pi_demo_owen';
const LOCK_OF_ORDER = `select from public.orders where bubble_id = '${ORDER}' for update`;

let firm: Firm;
let uma: SupabaseClient;
let marcus: SupabaseClient;
/** The order's three lines, which cost $64.00, $56.00 and $16.00. */
let items: { id: string; status: string }[];

beforeAll(async () => {
  firm = await Firm.open();
  uma = await firm.signedIn('uma@sentrova.test');
  marcus = await firm.signedIn('marcus@sentrova.test');
});
afterAll(() => firm.close());
beforeEach(async () => {
  await firm.query('delete from uniforms.refunds');
  await firm.query('delete from payments.refunds');
  await firm.query('delete from public.uniform_shipments where parent_order = $1', [ORDER]);
  await firm.query(
    `update public.orders set status = 'Acknowledged', payment_status = 'Paid', refunded = 0 where bubble_id = $1`,
    [ORDER],
  );
  await firm.query(`update public.order_items set status = 'Packed', refunded = 0 where parent_order = $1`, [
    ORDER,
  ]);
  items = await readItems();
});

const readItems = () =>
  firm.query<{ id: string; status: string }>(
    'select id, status from public.order_items where parent_order = $1 order by line_total desc',
    [ORDER],
  );

const send = (who: SupabaseClient, lines: number[], how: { p_method: string; p_shift_id?: string }) =>
  who.rpc('ship_uniform_items', {
    p_id: randomUUID(),
    p_order: ORDER,
    p_items: lines.map((line) => items[line]!.id),
    ...how,
  });
const ship = (who: SupabaseClient, ...lines: number[]) => send(who, lines, { p_method: 'Ship via UPS' });

async function giveBack(who: SupabaseClient, body: object): Promise<boolean> {
  const { error } = await who.functions.invoke('manage-order', { body: { bubble_order_id: ORDER, ...body } });
  return error === null;
}

const moneySent = async () =>
  (await firm.query<{ sum: number }>('select sum(amount)::int from payments.refunds'))[0]!.sum;

test('what two managers send at the same moment goes out once', async () => {
  const answers = await firm.meet(LOCK_OF_ORDER, [() => ship(uma, 0, 1), () => ship(marcus, 1, 2)]);
  expect(answers.map(({ error }) => error?.message)).toEqual([
    undefined,
    expect.stringContaining('since been sent or closed'),
  ]);
  expect((await readItems()).map(({ status }) => status)).toEqual(['Fulfilled', 'Fulfilled', 'Packed']);
});

test('a line that is packed, sent and refunded at the same moment comes through without a deadlock', async () => {
  const answers = await firm.meet<unknown>(LOCK_OF_ORDER, [
    () => ship(uma, 0, 1, 2),
    () => marcus.rpc('change_uniform_item', { p_id: items[0]!.id, p_change: 'packed', p_value: 'false' }),
    () => giveBack(marcus, { action: 'refund', item_id: items[0]!.id }),
  ]);
  expect(answers[2]).toBe(true);
  expect(JSON.stringify(answers)).not.toContain('deadlock');
  expect((await readItems())[0]).toMatchObject({ status: 'Refunded' });
  expect(await moneySent()).toBe(6400);
});

test.each([
  ['the same line', { action: 'refund' }, 6400],
  ['a line of an order that is cancelled', { action: 'cancel' }, 14395],
])('two managers who refund %s give back no more than was paid', async (_, second, cents) => {
  const item_id = items[0]!.id;
  const answers = await firm.meet(LOCK_OF_ORDER, [
    () => giveBack(uma, { action: 'refund', item_id }),
    () => giveBack(marcus, second.action === 'refund' ? { ...second, item_id } : second),
  ]);
  expect(answers[0]).toBe(true);
  expect(await moneySent()).toBe(cents);
});

test('two managers who mean the same part of a line give it back once', async () => {
  const part = { action: 'refund', item_id: items[0]!.id, amount_cents: 2000, refunded_cents: 0 };
  const answers = await firm.meet(
    LOCK_OF_ORDER,
    [uma, marcus].map((who) => () => giveBack(who, part)),
  );
  expect(answers).toEqual([true, false]);
  expect(await moneySent()).toBe(2000);
});

test('an order whose money went back while the server stopped is not sent, and cancelled a minute later', async () => {
  await firm.query(
    `with asked as (
       insert into uniforms.refunds (order_id, cancels, amount, asked_by)
       select o.id, true, o.order_total, p.id from public.orders o, staff.people p
       where o.bubble_id = $1 and p.email = 'uma@sentrova.test' returning id, order_id, amount
     )
     insert into payments.refunds
     select asked.id, o.stripe_payment_intent_id, amount from asked join public.orders o on o.id = asked.order_id`,
    [ORDER],
  );
  expect((await ship(marcus, 0, 1)).error?.message).toContain('in progress');
  const { error } = await firm.serviceClient().functions.invoke('refunds-finish');
  expect(error).toBeNull();
  expect((await readItems()).map(({ status }) => status)).toEqual(['Cancelled', 'Cancelled', 'Cancelled']);
  expect((await ship(marcus, 0, 1)).error?.message).toContain('cancelled');
  expect(await moneySent()).toBe(14395);
});

test('a hand-off that is planned while its shift is moved moves with it', async () => {
  const sofia = await firm.signedIn('sofia@sentrova.test');
  const [shift] = await firm.query<{ id: string; later: string }>(
    `select s.id, s.shift_start_date + interval '1 hour' as later from public.shifts s
     join public.orders o on o.customer = s.provider
     where o.bubble_id = $1 and s.status = 'Assigned' and s.shift_start_date > now() order by 2 desc`,
    [ORDER],
  );
  await firm.meet('lock table market.prepared_notices in share mode', [
    () =>
      sofia
        .rpc('rpc_shift_update_with_audit', {
          p_id: shift!.id,
          p_changes: { shift_start_date: shift!.later },
        })
        .throwOnError(),
    () => send(uma, [0], { p_method: 'Issue on Shift', p_shift_id: shift!.id }).throwOnError(),
  ]);
  const planned = await firm.query(
    'select scheduled_date from public.uniform_shipments where parent_order = $1',
    [ORDER],
  );
  expect(planned).toEqual([{ scheduled_date: shift!.later }]);
});
