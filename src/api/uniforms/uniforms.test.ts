/** @jest-environment ./src/testing/withBackend.ts */
import { randomUuid } from '@/lib/randomUuid';
import { askFunction } from '@/services/askFunction';
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';

import { orderAmountToCents } from './amounts';
import { markItemRefundedNoCharge, packItem, setItemSize, setItemStatus, swapItem } from './lines';
import { fetchMyOrders } from './myOrders';
import {
  acknowledgeOrders,
  fetchOrder,
  insertAdminOrderLog,
  nextHandoff,
  notRefunded,
  refundableRest,
  saveOrderText,
} from './order';
import { ordersIn, ordersLike, uniformPipeline, type OrderSection } from './orders';
import { createProduct, fetchAllProducts, fetchStoreProducts, updateProduct } from './products';
import { cancelAdminOrder, processStripeItemRefund, processStripeOrderRefund } from './refunds';
import { confirmDelivery, recipientShifts, shipItems } from './shipments';

/**
 * Without the cast the map yields a plain string[], and under strict index checks each name could
 * be undefined. The tuple type lets them be passed as strings to signIn and used as keys of ids.
 */
const [MAYA, OWEN, UMA, MARCUS] = ['maya', 'owen', 'uma', 'marcus'].map(
  (name) => `${name}@sentrova.test`,
) as [string, string, string, string];
/**
 * This client acts apart from whoever signIn has signed in, so a test can change shifts, users or
 * events in the background while a manager stays signed in.
 */
const service = backend.serviceClient();
/**
 * Maps an email to that person's legacy id. It is filled in beforeAll, so it may be read inside
 * tests and helpers but not while the module loads.
 */
const ids: Record<string, string> = {};

beforeAll(async () => {
  const { data } = await service.from('users').select('email, bubble_user_id').throwOnError();
  for (const person of data) ids[person.email!] = person.bubble_user_id!;
});

/**
 * Posts the payment form and returns the text of the answer. A refused or expired payment doesn't
 * reject, so callers have to look for words such as 'refused', 'expired' or 'is paid'.
 */
async function pay(url: string, card = 'good'): Promise<string> {
  const headers = { 'content-type': 'application/x-www-form-urlencoded' };
  return (await fetch(url, { method: 'POST', headers, body: `address=1+Main+Street&card=${card}` })).text();
}

/**
 * Builds a cart line from what the store sells at this moment. A product that is inactive or
 * renamed isn't found, and the helper then fails on product.id instead of returning an empty line.
 */
async function pick(name: string, color: string | null, qty = 1) {
  const product = (await fetchStoreProducts()).find((sold) => sold.name === name)!;
  return { product_id: product.id, size: 'M', color, qty };
}

/** Returns the address of the payment page. */
async function checkOut(items: object[]): Promise<string> {
  return (await askFunction('create-checkout-session', { items }, 'Checkout failed')).url as string;
}

/**
 * Takes the first of the buyer's orders and so relies on fetchMyOrders returning the newest first.
 * The buyer should be the one signed in, as in buyShirts.
 */
const lastOrder = async (buyer = MAYA) => (await fetchMyOrders(ids[buyer]!))[0]!;

/** Two shirts that the buyer has paid for: $32.00 and $18.00, and $7.95 for shipping. */
async function buyShirts(buyer = MAYA): Promise<string> {
  // The buyer stays signed in after this helper returns. A test that goes on as a manager has to
  // sign in again afterwards, or its changes are refused.
  await signIn(buyer);
  await pay(await checkOut([await pick('Field Polo', 'Navy'), await pick('Medic T-Shirt', null)]));
  // The key of the new order. Its total is 3200 + 1800 + 795 = 5795 cents, the number that later
  // refund tests count down from.
  return (await lastOrder(buyer)).bubbleId;
}

/**
 * For orders that the signed-in person can see. fetchOrder gives null for a hidden order, so the
 * test of that case calls it directly.
 */
const order = async (key: string) => (await fetchOrder(key))!;
const statuses = async (key: string) => (await order(key)).items.map(({ status }) => status);
/**
 * Loads the first page of a section and no more, so an order that has slipped to a later page
 * counts as not listed.
 */
const listed = async (section: OrderSection) =>
  (await ordersIn(section).loadPage(null)).rows.map(({ bubbleId }) => bubbleId);

test('a cart becomes an order once it is paid, and only once', async () => {
  await signIn(MAYA);
  // The tests share one back end and this buyer may have earlier orders, so the checks compare
  // with this count rather than with a fixed number.
  const before = await fetchMyOrders(ids[MAYA]!);
  const polos = await pick('Field Polo', 'Navy', 2);
  const page = await checkOut([polos]);
  // An unchanged cart that isn't paid yet leads back to the same payment page instead of opening a
  // second one.
  expect(await checkOut([polos])).toBe(page);
  expect(await pay(page, 'refused')).toContain('refused');
  expect(await fetchMyOrders(ids[MAYA]!)).toHaveLength(before.length);

  // Two payments that arrive together must still leave one order. This page was refused a moment
  // ago, so it also shows that a refusal doesn't use the page up.
  await Promise.all([pay(page), pay(page)]);
  expect(await fetchMyOrders(ids[MAYA]!)).toHaveLength(before.length + 1);
  const order = await lastOrder();
  // Two polos at 3200 cents and 795 for shipping make 7195.
  expect(order).toMatchObject({
    status: 'Pending',
    orderTotal: 7195,
    items: [{ productName: 'Field Polo', color: 'Navy', qty: 2 }],
  });
  // Matches notices whose data include both this type and this order's key, so notices about other
  // orders don't disturb the count.
  const { data: notices } = await service
    .from('app_notifications')
    .select('user_id')
    .contains('data', { type: 'new_uniform_order', orderId: order.bubbleId })
    .throwOnError();
  // Four people run the store.
  expect(notices).toHaveLength(4);
  // Buying the same items again is another order.
  expect(await checkOut([polos])).not.toBe(page);

  // Each entry spoils one field of a line that is otherwise valid, so a rejection can be put down
  // to that field.
  for (const wrong of [{ size: 'XS' }, { color: 'Pink' }, { qty: 0 }, { product_id: 'x' }]) {
    await expect(checkOut([{ ...polos, ...wrong }])).rejects.toThrow(/^(Please|Something)/);
  }
  await expect(checkOut([])).rejects.toThrow('empty');
});

test('only what is in the cart now can be paid, and only while it is sold', async () => {
  await signIn(MAYA);
  const [polo, shirt] = [await pick('Field Polo', 'Navy'), await pick('Medic T-Shirt', null)];
  // The second checkout holds a different cart, which ends the first page. If both stayed open,
  // the buyer could pay for the polo twice.
  const left = await checkOut([polo]);
  const page = await checkOut([polo, shirt]);
  expect(await pay(left)).toContain('expired');

  await signIn(UMA);
  // The product is taken off sale after the page was opened, so the check has to happen on payment
  // and not just at checkout. Other tests pick this shirt too and need it active again afterwards.
  await updateProduct(shirt.product_id, { status: 'Inactive' });
  expect(await pay(page)).toContain('expired');
  await updateProduct(shirt.product_id, { status: 'Active' });
  // The page wasn't ended for good: once the product is back on sale, the same address takes the
  // payment.
  expect(await pay(page)).toContain('is paid');
});

test('buyers see their own orders and no costs, and change nothing', async () => {
  const key = await buyShirts();
  const { id, items } = await order(key);
  const client = getDataClient();
  // 42501 is PostgreSQL's code for insufficient privilege, so the database itself refuses,
  // whatever the screens offer.
  await expect(acknowledgeOrders([id])).rejects.toMatchObject({ code: '42501' });
  await expect(insertAdminOrderLog(key, 'Mine')).rejects.toMatchObject({ code: '42501' });
  await expect(processStripeOrderRefund(await order(key), 'k')).rejects.toThrow('not allowed');
  // Row level security hides rows from an update rather than raising an error. The proof is
  // therefore that no changed row comes back, not that the call rejects.
  expect((await client.from('orders').update({ status: 'Delivered' }).eq('id', id).select()).data).toEqual(
    [],
  );
  await expect(packItem(items[0]!.id, true)).rejects.toThrow();
  expect((await fetchAllProducts()).every(({ cost }) => cost === null)).toBe(true);
  await expect(updateProduct(items[0]!.productId!, { price: 1 })).rejects.toMatchObject({ code: '42501' });
  for (const read of [ordersIn('new').loadPage(null), uniformPipeline.load()]) {
    await expect(read).rejects.toMatchObject({ code: '42501' });
  }

  await signIn(OWEN);
  expect(await fetchOrder(key)).toBeNull();
  // The tables that hang on an order are read directly, because hiding the order alone wouldn't
  // hide its lines, log or shipments.
  for (const table of ['order_items', 'order_logs', 'uniform_shipments'] as const) {
    const { data } = await client.from(table).select('parent_order').throwOnError();
    expect(data.some((row) => row.parent_order === key)).toBe(false);
  }
  await signIn(MARCUS);
  // A manager may see everybody's orders, yet this list holds just the person's own. The check
  // needs this manager never to have bought anything in an earlier test.
  expect((await fetchMyOrders(ids[MARCUS]!)).length).toBe(0);
  expect((await fetchAllProducts()).some(({ cost }) => cost !== null)).toBe(true);
});

test('one shirt is handed over, the other goes by mail, and nothing goes twice', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const { id, items } = await order(key);
  // Sent twice on purpose. The filter on the log further down expects a single 'Order
  // acknowledged.' entry.
  await acknowledgeOrders([id]);
  await acknowledgeOrders([id]);
  // Three changes to one line start without waiting for each other. The last one asked for has to
  // win, so the line must end as packed and not as whatever happened to arrive last.
  await Promise.all([
    packItem(items[0]!.id, true),
    packItem(items[0]!.id, false),
    packItem(items[0]!.id, true),
  ]);
  expect(await statuses(key)).toEqual(['Packed', 'Pending']);

  const [shift] = await recipientShifts(ids[MAYA]!).load();
  const handoff = {
    order: key,
    items: [items[0]!.id],
    method: 'Issue on Shift',
    tracking: '',
    cost: 0,
    shiftId: shift!.shiftId,
  };
  // The id stands for one intended shipment. Repeating it is taken as the same request and
  // succeeds, while a new id for the same line is a second shipment and is refused.
  const shipmentId = randomUuid();
  await shipItems(handoff, shipmentId);
  await shipItems(handoff, shipmentId);
  await expect(shipItems(handoff, randomUuid())).rejects.toThrow('since been sent or closed');
  await expect(packItem(items[0]!.id, false)).rejects.toThrow('since been sent or closed');
  const planned = await order(key);
  // A planned hand-off doesn't count as shipped yet, and its date comes from the shift, since
  // handoff itself carries no date.
  expect(planned).toMatchObject({ status: 'Acknowledged', shipments: [{ scheduledDate: shift!.start }] });
  expect(planned.logs.filter(({ log }) => log === 'Order acknowledged.')).toMatchObject([
    { author: 'Uma Fields' },
  ]);
  // The order is in two sections at once: its second line still has to be packed, and its first
  // waits to be handed over.
  expect(await listed('pending')).toContain(key);
  expect(await listed('deliveries')).toContain(key);
  const { data: tasks } = await getDataClient().rpc('get_my_uniform_handoffs').throwOnError();
  expect(tasks.map((task) => task.order_bubble_id)).toContain(key);

  await shipItems(
    { order: key, items: [items[1]!.id], method: 'Ship via UPS', tracking: '1Z', cost: 8.4 },
    randomUuid(),
  );
  // The order is now shipped although the hand-off is still open, because no line is left to pack.
  // It joins the 'shipments' section only after the hand-off is confirmed, as the checks below
  // show.
  expect(await order(key)).toMatchObject({ status: 'Shipped' });
  expect(await listed('shipments')).not.toContain(key);

  await signIn(MARCUS);
  // A different manager from the one who planned the hand-off confirms it, so the log has to name
  // whoever confirmed.
  const next = nextHandoff((await order(key)).shipments)!;
  await confirmDelivery({ shipmentId: next.id, method: 'scan', recipient: ids[MAYA] });
  // A repeated confirmation succeeds without a second log entry. confirmDelivery relies on this
  // when it sends again after a lost answer.
  await confirmDelivery({ shipmentId: next.id, method: 'scan', recipient: ids[MAYA] });
  const done = await order(key);
  expect(done.status).toBe('Shipped');
  // The newest entry comes first. The match is exact, so it also shows that neither planning the
  // hand-off nor sending the parcel wrote an entry here.
  expect(done.logs.map(({ log }) => log)).toEqual([
    'Delivered — scan — confirmed by Marcus Hale.',
    'Order acknowledged.',
  ]);
  // The parcel is first and has no delivery date; the hand-off is second and has one. One
  // delivered shipment therefore doesn't make the whole order delivered.
  expect(done.shipments.map(({ deliveredDate }) => deliveredDate !== null)).toEqual([false, true]);
  expect(await listed('shipments')).toContain(key);
  expect(await listed('deliveries')).not.toContain(key);

  // Uma was wrong about the parcel. Her correction is sent twice.
  await setItemStatus(items[1]!.id, 'Pending');
  await setItemStatus(items[1]!.id, 'Pending');
  await setItemSize(items[1]!.id, 'L');
  // The swap comes after the size change, so the log names the old product in the size entry, and
  // the new product keeps size L.
  await swapItem(items[1]!.id, items[0]!.productId!);
  const corrected = await order(key);
  // Reopening a line takes the order back from Shipped to Acknowledged, even though its other line
  // was already delivered.
  expect(corrected).toMatchObject({
    status: 'Acknowledged',
    items: [{}, { productName: 'Field Polo', size: 'L' }],
  });
  // Three entries for four calls: the repeated status change left none.
  expect(corrected.logs.slice(0, 3).map(({ log }) => log)).toEqual([
    'Swapped Medic T-Shirt for Field Polo.',
    'Medic T-Shirt size changed from M to L.',
    'Medic T-Shirt marked as PENDING.',
  ]);
});

/** All that Maya has bought waits for her at her last shift. */
async function planHandOff() {
  // Leaves a manager signed in. The returned items were read before the shipment was made, so
  // their ids are of use but their statuses are out of date.
  const key = await buyShirts();
  await signIn(UMA);
  const { items } = await order(key);
  // Takes the last coming shift, while other tests take the first. The test below deletes the
  // shift it gets, so the next call has to find another.
  const shift = (await recipientShifts(ids[MAYA]!).load()).at(-1)!;
  const parts = { order: key, method: 'Issue on Shift', tracking: '', cost: 0, shiftId: shift.shiftId };
  await shipItems({ ...parts, items: items.map(({ id }) => id) }, randomUuid());
  return { key, items, shift };
}

test('a hand-off moves with its shift, and needs another time when its recipient is taken off', async () => {
  const { key, items, shift } = await planHandOff();
  const change = (fields: object) =>
    service.from('shifts').update(fields).eq('id', shift.shiftId).throwOnError();
  const later = new Date(Date.parse(shift.start!) + 60 * 60_000);
  // Gives a shift of eight hours from the given moment. Both ends move together, so the end can't
  // fall before the start.
  const evening = (start: number) => ({
    shift_start_date: new Date(start).toISOString(),
    shift_end_date: new Date(start + 8 * 60 * 60_000).toISOString(),
  });
  // The hand-off also follows a shift that gets a new day after it was rained off.
  for (const start of [Date.now() - 24 * 60 * 60_000, later.getTime()]) {
    await change(evening(start));
    // Compares moments rather than text, since the same time can be written in more than one way.
    expect(Date.parse((await order(key)).shipments[0]!.scheduledDate!)).toBe(start);
  }
  // The shift only points to its event. Renaming that event must show on the shipment, which
  // wouldn't happen if the name had been copied when the hand-off was planned.
  const { data: moved } = await service.from('shifts').select('event').eq('id', shift.shiftId).single();
  await service.from('events').update({ event_name: 'Moved' }).eq('bubble_id', moved!.event).throwOnError();
  expect((await order(key)).shipments).toMatchObject([{ shiftEventName: 'Moved' }]);

  // For a while, Owen has the shift instead of Maya.
  await change({ provider: ids[OWEN] });
  // The shipment stays but loses its time and event name, because the shift no longer belongs to
  // the recipient.
  expect((await order(key)).shipments).toMatchObject([{ scheduledDate: null, shiftEventName: null }]);
  // Giving the shift back restores the hand-off with its changed time, so the link to the shift
  // must outlast the gap.
  await change({ provider: ids[MAYA] });
  expect((await order(key)).shipments).toMatchObject([{ shiftEventName: 'Moved' }]);
  expect(Date.parse((await order(key)).shipments[0]!.scheduledDate!)).toBe(later.getTime());

  // A hand-off has no shift while its recipient is deactivated.
  for (const disabled of [true, false]) {
    await service.from('users').update({ disabled }).eq('bubble_user_id', ids[MAYA]).throwOnError();
    expect((await order(key)).shipments).toMatchObject([{ shiftEventName: disabled ? null : 'Moved' }]);
  }

  // A cancelled shift that is assigned again gets its hand-off back, whereas deleting it, as
  // happens next, leaves the hand-off without a time.
  await change({ status: 'Cancelled' });
  await change({ status: 'Assigned' });
  expect((await order(key)).shipments).toMatchObject([{ shiftEventName: 'Moved' }]);
  await service.from('shifts').delete().eq('id', shift.shiftId).throwOnError();
  const called = await order(key);
  expect(called.shipments).toMatchObject([{ scheduledDate: null }]);
  // The author is null because no manager did this: the entry follows from the deletion of the
  // shift.
  expect(called.logs[0]).toMatchObject({ log: expect.stringContaining('new time'), author: null });
  expect(await recipientShifts(ids[MAYA]!).load()).not.toContainEqual(
    expect.objectContaining({ shiftId: shift.shiftId }),
  );
  // Lines that aren't handed over after all leave the hand-off.
  await setItemStatus(items[0]!.id, 'Pending');
  expect((await order(key)).shipments).toMatchObject([{ itemsContained: [items[1]!.id] }]);
  await setItemStatus(items[1]!.id, 'Unavailable');
  // The first line has already left, so closing the second empties the hand-off, and an empty
  // shipment isn't kept.
  expect((await order(key)).shipments).toEqual([]);
});

test('whoever is to hand something over hears when its shift goes elsewhere or is taken away', async () => {
  const { key, shift } = await planHandOff();
  // Has a client of her own, so the shifts change under her name while the manager stays signed in
  // for the order calls.
  const sofia = await backend.signedIn('sofia@sentrova.test');
  // Makes the given changes one after the other, lets the notices go out and returns their titles.
  // Called without changes, it reports what something done before the call has caused.
  const told = async (...changes: object[]) => {
    for (const fields of changes) {
      await sofia
        .rpc('rpc_shift_update_with_audit', { p_id: shift.shiftId, p_changes: fields })
        .throwOnError();
    }
    // Both runs finish before the notices are read. A notice that the second run repeated would
    // therefore show up as an extra title.
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
    // Deletes the notices and returns the deleted rows in one step, so the next call sees nothing
    // but new ones.
    const { data } = await service
      .from('app_notifications')
      .delete()
      .like('title', 'A hand-off%')
      .select('title, data')
      .throwOnError();
    expect(data.every((notice) => (notice.data as { orderId: string }).orderId === key)).toBe(true);
    return data.map(({ title }) => title);
  };
  const earlier = new Date(Date.parse(shift.start!) - 60 * 60_000).toISOString();
  expect(await told({ shift_start_date: earlier })).toEqual(['A hand-off has a new time']);
  // The shift goes back to its old time and then to the earlier one before the notices run. The
  // outcome is what was last told, so nothing is sent.
  expect(await told({ shift_start_date: shift.start }, { shift_start_date: earlier })).toEqual([]);
  const { data: at } = await service.from('shifts').select('event').eq('id', shift.shiftId).single();
  // Leaves out the shift's present venue by name, because moving the event to where it already is
  // wouldn't be news.
  const { data: places } = await service.from('venues').select('bubble_id').neq('name', shift.venueName);
  const elsewhere = { event_bubble_id: at!.event, patch: { venue: places![0]!.bubble_id } };
  await sofia.functions.invoke('event-settings-update', { body: elsewhere });
  expect(await told()).toEqual(['A hand-off has a new location']);
  // Taking the provider off has no status in it, but putting them back sets the shift to Assigned
  // as well.
  const [off, on] = [{ provider: null }, { provider: ids[MAYA], status: 'Assigned' }];
  // Off and on within one call cancel each other out. In separate calls, as below, each change
  // lasts until the notices run and is told.
  expect(await told(off, on)).toEqual([]);
  expect(await told(off)).toEqual(['A hand-off needs a new time']);
  expect(await told(on)).toEqual(['A hand-off has a time again']);
  // Nobody is told of the shift once nothing of the order is to be handed over.
  await sofia.rpc('rpc_shift_update_with_audit', { p_id: shift.shiftId, p_changes: off }).throwOnError();
  await cancelAdminOrder(await order(key), 'off');
  expect(await told()).toEqual([]);
});

test('what a manager can’t hand over any more is every manager’s to do, until they are back', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const { items } = await order(key);
  const [shift] = await recipientShifts(ids[MAYA]!).load();
  const parts = { order: key, method: 'Issue on Shift', tracking: '', cost: 0, shiftId: shift!.shiftId };
  await shipItems({ ...parts, items: items.map(({ id }) => id) }, randomUuid());
  await signIn(MARCUS);
  // Looks for this order at this time, since the second manager may have other hand-offs to do
  // from earlier tests.
  const isTask = async () => {
    const { data } = await getDataClient().rpc('get_my_uniform_handoffs').throwOnError();
    return data.some((task) => task.order_bubble_id === key && task.scheduled_date === shift!.start);
  };
  // Changes the planning manager's account and returns whether the hand-off has become the other
  // manager's task.
  const change = async (fields: object) => {
    await service.from('users').update(fields).eq('email', UMA).throwOnError();
    return isTask();
  };
  expect(await isTask()).toBe(false);
  for (const [lost, had] of [
    [{ user_level: 4 }, { user_level: 5 }],
    [{ p_uniform_mgmt: false }, { p_uniform_mgmt: true }],
    [{ disabled: true }, { disabled: false }],
  ] as const) {
    // The array is filled from left to right: first the loss, then the return. Each round gives
    // the manager back what was taken, so the next one tests a single cause.
    expect([await change(lost), await change(had)]).toEqual([true, false]);
  }

  // Only changes that last are told.
  for (const fields of [{ disabled: true }, { disabled: false }]) {
    await change(fields);
    for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
  }
  // Reads as the second manager, oldest first, which lets the test below tell the notice of the
  // loss from that of the return.
  const told = async () => {
    const notices = getDataClient().from('app_notifications').select('body, data');
    return (await notices.like('title', '%hand over%').order('created_at').throwOnError()).data;
  };
  const data = { type: 'new_uniform_order', orderId: expect.any(String) };
  // Two notices, from the loop that let the job run between its changes. The quick losses before
  // it were undone before any run and left none. The counts are matched by pattern because other
  // tests leave hand-offs too.
  expect(await told()).toEqual([
    { body: expect.stringMatching(/^\d+ hand-offs need somebody else. The next: Order #\d+ · \w/), data },
    { body: expect.stringMatching(/^\d+ hand-offs are theirs again. The next: Order #\d+ · \w/), data },
  ]);

  // Marcus may no longer run the store when the notice goes out, so he isn't told.
  const setLevel = (user_level: number) =>
    service.from('users').update({ user_level }).eq('email', MARCUS).throwOnError();
  // The hand-offs fall to the others while this manager still runs the store, and they lose that
  // right before the job runs. The recipient has to be checked on sending, not when the notice is
  // prepared.
  await change({ disabled: true });
  await setLevel(4);
  for (let minute = 0; minute < 2; minute++) await service.functions.invoke('late-notices');
  expect(await told()).toHaveLength(2);
  // Both managers get their rights back, which the tests after this one depend on.
  await setLevel(6);
  await change({ disabled: false });
});

test('an order is no longer on its way once its last hand-off is called off', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const bought = await order(key);
  const [polo, tee] = bought.items;
  const parts = { order: key, method: 'Issue on Shift', tracking: '', cost: 0 };
  // One shipment for each line, so one can be delivered and the other called off. Neither names a
  // shift.
  for (const { id } of bought.items) await shipItems({ ...parts, items: [id] }, randomUuid());
  // Finds the shipment by its line, so the test doesn't depend on the order in which shipments are
  // listed.
  const given = (await order(key)).shipments.find(({ itemsContained }) => itemsContained.includes(polo!.id))!;
  await confirmDelivery({ shipmentId: given.id, method: 'manual' });
  expect(await order(key)).toMatchObject({ status: 'Shipped' });
  // The order was read before anything was sent, yet the refund goes through:
  // processStripeItemRefund passes on what was refunded on the line and nothing about shipments.
  // As the whole line is refunded, its open hand-off goes, and only the delivered one is left.
  await processStripeItemRefund(bought, tee!.id, tee!.lineTotal, 'called off');
  expect(await order(key)).toMatchObject({ status: 'Delivered', shipments: [{ id: given.id }] });
});

test('an order has come as far as the lines that are left of it, also when one is closed or opened again', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const { items } = await order(key);
  const handOver = (item: number, id: string) =>
    shipItems({ order: key, items: [items[item]!.id], method: 'Issue on Shift', tracking: '', cost: 0 }, id);
  const first = randomUuid();
  await handOver(0, first);
  await handOver(1, randomUuid());
  await confirmDelivery({ shipmentId: first, method: 'manual' });
  // Changes the second line and returns what the order becomes. The cast merely satisfies the
  // parameter type of setItemStatus.
  const becomes = async (status: string) => {
    await setItemStatus(items[1]!.id, status as 'Pending');
    return (await order(key)).status;
  };
  // With the second line unavailable, only the delivered one counts, so the order is Delivered.
  // Opened again, that line needs packing and the order falls back to Acknowledged.
  expect([await becomes('Unavailable'), await becomes('Pending')]).toEqual(['Delivered', 'Acknowledged']);
  const bought = await order(key);
  await processStripeItemRefund(bought, items[1]!.id, 1800, 'last');
  expect((await order(key)).status).toBe('Delivered');
});

test('an order is never to be packed again because its lines were refunded', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const bought = await order(key);
  const [polo, tee] = bought.items;
  // Uses the line's id as the key, which is distinct for the two lines. The old view of the order
  // is good enough because each line is refunded once.
  const refund = async ({ id, lineTotal }: typeof polo & object) => {
    await processStripeItemRefund(bought, id, lineTotal, id);
    return (await order(key)).status;
  };
  const parcel = { order: key, items: [polo!.id], method: 'Ship via UPS', tracking: '', cost: 0 };
  await shipItems(parcel, randomUuid());
  // After the first refund, the other line is still to be packed.
  expect([await refund(polo!), await refund(tee!)]).toEqual(['Acknowledged', 'Shipped']);

  // Nothing of Milo's order has left, and what was paid for shipping can still be refunded.
  const planned = await order('stripe_pi_demo_milo');
  const [line] = planned.items;
  await shipItems(
    { order: planned.bubbleId, items: [line!.id], method: 'Issue on Shift', tracking: '', cost: 0 },
    randomUuid(),
  );
  // The only thing planned was this hand-off and it has gone with the refund, so the order becomes
  // Cancelled rather than Shipped, as in the case above where a parcel had left.
  await processStripeItemRefund(planned, line!.id, line!.lineTotal, 'planned');
  expect(await order(planned.bubbleId)).toMatchObject({ status: 'Cancelled', shipments: [] });
  await processStripeOrderRefund(await order(planned.bubbleId), 'its shipping');
  // The status stays Cancelled when the rest goes back. Only the payment status tells that nothing
  // is left to refund.
  expect(await order(planned.bubbleId)).toMatchObject({ status: 'Cancelled', paymentStatus: 'Refunded' });

  // An order is cancelled once all of its lines are unavailable and refunded.
  const missing = await order(await buyShirts());
  // buyShirts has left the buyer signed in, who may not change lines.
  await signIn(UMA);
  for (const { id, lineTotal } of missing.items) {
    await setItemStatus(id, 'Unavailable');
    // Being unavailable isn't enough to cancel the order. In the second round one line is already
    // refunded, and the order still waits for the other.
    expect(await order(missing.bubbleId)).toMatchObject({ status: 'Pending' });
    await processStripeItemRefund(missing, id, lineTotal, id);
  }
  expect(await order(missing.bubbleId)).toMatchObject({ status: 'Cancelled' });
});

test('managers see what a buyer has paid for something unavailable until it is refunded', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const bought = await order(key);
  const [polo, tee] = bought.items;
  // Asks for the sum in two ways, from the full order and from its row in the list, so that the
  // two calculations can't drift apart unnoticed.
  const owed = async () => {
    const { rows } = await ordersLike(String(bought.orderId)).loadPage(null);
    return [notRefunded(await order(key)), rows.find(({ bubbleId }) => bubbleId === key)!.notRefunded];
  };
  const parcel = { order: key, items: [polo!.id], method: 'Ship via UPS', tracking: '', cost: 0 };
  await shipItems(parcel, randomUuid());
  expect(await owed()).toEqual([0, 0]);
  await setItemStatus(tee!.id, 'Unavailable');
  expect(await order(key)).toMatchObject({ status: 'Shipped' });
  expect(await owed()).toEqual([1800, 1800]);
  await processStripeItemRefund(bought, tee!.id, 500, 'some of it');
  expect(await owed()).toEqual([1300, 1300]);
  // Needs the order read again. The old view says that nothing was refunded on this line, while
  // 500 cents have gone back, so it would be refused.
  await processStripeItemRefund(await order(key), tee!.id, 1300, 'the rest of it');
  expect(await owed()).toEqual([0, 0]);
});

/**
 * Reads the refunds through the service client in the order of the lines. Returned with the total,
 * they show that a refund is recorded on the line and doesn't lower the order total.
 */
const sentBack = async (key: string) => {
  const { orderTotal } = await order(key);
  const { data } = await service
    .from('order_items')
    .select('refunded')
    .eq('parent_order', key)
    .order('place')
    .throwOnError();
  return { orderTotal, lines: data.map(({ refunded }) => refunded) };
};

test('money goes back once, however often and by whomever it is asked for', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const bought = await order(key);
  const [polo, tee] = bought.items;
  await processStripeItemRefund(bought, polo!.id, 1000, 'first');
  // The same key and the same refund: it succeeds and sends nothing. The view is out of date by
  // now, so the key has to be looked at before what the manager saw.
  await processStripeItemRefund(bought, polo!.id, 1000, 'first');
  // 1000 of 3200 cents went back. A line that is refunded in part stays open and can still be
  // packed.
  expect(await order(key)).toMatchObject({
    paymentStatus: 'Partially Refunded',
    items: [{ status: 'Pending' }, {}],
  });
  // A key that was used for one refund can't be used for another.
  await expect(processStripeItemRefund(bought, polo!.id, 1500, 'first')).rejects.toThrow(
    'Nothing more was refunded',
  );
  await expect(processStripeItemRefund(bought, tee!.id, 1000, 'first')).rejects.toThrow(
    'Nothing more was refunded',
  );
  // The key belongs to one request of whatever kind, so a cancellation can't reuse that of a
  // refund either.
  await expect(cancelAdminOrder(bought, 'first')).rejects.toThrow('Nothing more was refunded');

  await signIn(MARCUS);
  // Marcus hasn't seen yet that Uma has refunded this.
  await expect(processStripeItemRefund(bought, polo!.id, 1000, 'second')).rejects.toThrow(
    '$10.00 was already refunded',
  );
  await expect(processStripeOrderRefund(bought, 'second')).rejects.toThrow('$10.00 was already refunded');
  const seen = await order(key);
  // Of 3200 cents 1000 have gone back, which leaves 2200. More than that is refused rather than
  // cut down to what is left.
  await expect(processStripeItemRefund(seen, polo!.id, 3200, 'second')).rejects.toThrow('Only $22.00');
  // The key of refused requests can still be used, because no refund was made with it.
  await processStripeItemRefund(seen, polo!.id, 2200, 'second');
  await expect(processStripeItemRefund(seen, polo!.id, 2200, 'third')).rejects.toThrow('already refunded');
  expect(await sentBack(key)).toEqual({ orderTotal: 5795, lines: [3200, 0] });
  await expect(packItem(polo!.id, true)).rejects.toThrow('already refunded');

  // What is left is 5795 - 3200 = 2595 cents: the other shirt at 1800 and the shipping at 795.
  await processStripeOrderRefund(await order(key), 'rest');
  const refunded = await order(key);
  expect(refunded).toMatchObject({ status: 'Refunded', paymentStatus: 'Refunded' });
  // One entry for each refund that was made, the newest first. The repeated and the refused
  // requests left none.
  expect(refunded.logs.map(({ log }) => log)).toEqual([
    'Full refund issued ($25.95).',
    'Field Polo refunded ($22.00).',
    'Field Polo refunded ($10.00).',
  ]);
  await expect(packItem(tee!.id, true)).rejects.toThrow('This order was refunded.');
  await expect(processStripeOrderRefund(bought, 'again')).rejects.toThrow('already refunded');
});

test('an order whose money went back by another road has none left to refund', async () => {
  await signIn(UMA);
  const cancelled = await order('stripe_pi_demo_ruben');
  // refundableRest has to agree with the server, which refuses both the whole order and a single
  // line below.
  expect(refundableRest(cancelled)).toBe(0);
  await expect(processStripeOrderRefund(cancelled, 'o')).rejects.toThrow('already refunded');
  const [line] = cancelled.items;
  await expect(processStripeItemRefund(cancelled, line!.id, 100, 'l')).rejects.toThrow('already refunded');
});

test('of two who write notes at the same moment neither loses a line', async () => {
  await signIn(UMA);
  const noted = await order('stripe_pi_demo_owen');
  // Kept before the spy replaces it, since the replacement has to pass requests on to the real
  // fetch.
  const send = global.fetch;
  const theirs = { notes: 'Call before you come.' };
  // Slips the colleague's note in after the saver has read the order and before its change is
  // sent. The spy removes itself first; otherwise the colleague's own PATCH would be caught as
  // well and go round in circles.
  const line = jest.spyOn(global, 'fetch').mockImplementation(async (input, init) => {
    if (init?.method === 'PATCH') {
      line.mockRestore();
      await service.from('orders').update(theirs).eq('id', noted.id).throwOnError();
    }
    return send(input, init);
  });
  // Passes the text that the writer started from as over, which lets the save notice that the
  // stored notes have changed meanwhile.
  await saveOrderText(noted, 'notes', { text: 'Leave it at the desk.', over: noted.notes ?? '' });
  const { notes } = await order(noted.bubbleId);
  // Sorted because either line may come first. What matters is that both are there, once each.
  expect(notes!.split('\n').toSorted()).toEqual([theirs.notes, 'Leave it at the desk.']);
});

test('what was written on an order is saved, though no answer says so', async () => {
  await signIn(UMA);
  const seen = await order('stripe_pi_demo_owen');
  loseAnswer('orders', 3, 'PATCH');
  // Here over is the current text, so the notes of the test before are replaced and not merged
  // with.
  await saveOrderText(seen, 'notes', { text: 'Ring twice.', over: seen.notes ?? '' });
  loseAnswer('orders', 3, 'PATCH');
  const address = { text: '7 New Road', over: seen.shippingAddress ?? '' };
  expect(await saveOrderText(seen, 'shipping_address', address)).toBe(true);
  loseAnswer('order_logs', 3);
  await insertAdminOrderLog(seen.bubbleId, 'Rang twice.');
  const now = await order(seen.bubbleId);
  expect(now).toMatchObject({ notes: 'Ring twice.', shippingAddress: '7 New Road' });
  // The entry is sent again after a lost answer, so it must be recognised as the same one.
  // Otherwise the log would hold it twice.
  expect(now.logs.filter(({ log }) => log === 'Rang twice.')).toHaveLength(1);
});

test('nobody sends money back to themselves', async () => {
  // The manager buys for herself and stays signed in, so she is both the buyer and somebody who
  // may otherwise refund.
  const key = await buyShirts(UMA);
  const own = await order(key);
  const refusal = "You can't refund or cancel your own order.";
  await expect(processStripeOrderRefund(own, 'own')).rejects.toThrow(refusal);
  await expect(cancelAdminOrder(own, 'own')).rejects.toThrow(refusal);
  await signIn(MARCUS);
  // The order was read by the first manager. That is fine, because the view counts and not who
  // took it, and nothing has changed since.
  await cancelAdminOrder(own, 'his');
  expect(await order(key)).toMatchObject({ status: 'Cancelled', paymentStatus: 'Refunded' });
});

test('what was never paid here is marked refunded without any money', async () => {
  await signIn(UMA);
  const old = await order('1690000000000x270');
  expect(old).toMatchObject({
    orderTotal: 3795,
    items: [{ lineTotal: 3000, productName: 'Medic T-Shirt (2019)' }],
  });
  await markItemRefundedNoCharge(old.items[0]!.id);
  // Marking the line a second time is no error and changes nothing.
  await markItemRefundedNoCharge(old.items[0]!.id);
  expect(await statuses(old.bubbleId)).toEqual(['Refunded']);
  await expect(processStripeOrderRefund(old, 'old')).rejects.toThrow('no payment on file');
  // No payment is on file, so there is no money to wait for and the cancellation goes through. The
  // log then says just that the order was cancelled, without 'and refunded'.
  await cancelAdminOrder(old, 'old');
  expect(await order(old.bubbleId)).toMatchObject({
    status: 'Cancelled',
    logs: [{ log: 'Order cancelled.' }],
  });

  const paid = await order('stripe_pi_demo_owen');
  await expect(markItemRefundedNoCharge(paid.items[0]!.id)).rejects.toThrow('Issue a refund instead');
});

test('an order is cancelled only when its money goes back', async () => {
  await signIn(MARCUS);
  const disputed = await order('stripe_pi_demo_dario');
  await expect(cancelAdminOrder(disputed, 'a')).rejects.toThrow('bank');
  // The same key again after a refusal must be refused again. If the key alone counted, the second
  // call would look like a success although no money went back.
  await expect(cancelAdminOrder(disputed, 'a')).rejects.toThrow('bank');
  expect(await order(disputed.bubbleId)).toMatchObject({ status: 'Acknowledged', paymentStatus: 'Paid' });

  const key = await buyShirts();
  await signIn(UMA);
  const bought = await order(key);
  await shipItems(
    { order: key, items: [bought.items[0]!.id], method: 'Issue on Shift', tracking: '', cost: 0 },
    randomUuid(),
  );
  // The hand-off was planned after this view was taken, yet the cancellation is accepted: allOf
  // counts shipments with a fulfillment date, and a planned one doesn't count as sent.
  await cancelAdminOrder(bought, 'b');
  // With the same key the repetition succeeds, though the order has changed since. The single log
  // entry below shows that nothing happened twice.
  await cancelAdminOrder(bought, 'b');
  expect(await order(key)).toMatchObject({
    status: 'Cancelled',
    paymentStatus: 'Refunded',
    items: [{ status: 'Cancelled' }, { status: 'Cancelled' }],
    shipments: [],
    logs: [{ log: 'Order cancelled and refunded.', author: 'Uma Fields' }],
  });
});

test('whoever decides on the whole order hears first of what a colleague has sent or refunded since', async () => {
  const key = await buyShirts();
  await signIn(UMA);
  const bought = await order(key);
  const [polo, tee] = bought.items;
  // Tries both ways to end the whole order from the old view. A new key for each attempt makes
  // sure that the refusal comes from that view and not from a used key.
  const isRefused = async (words: string) => {
    for (const callOff of [cancelAdminOrder, processStripeOrderRefund]) {
      await expect(callOff(bought, randomUuid())).rejects.toThrow(words);
    }
  };
  const parcel = { order: key, items: [polo!.id], method: 'Ship via UPS', tracking: '', cost: 0 };
  await shipItems(parcel, randomUuid());
  await isRefused('has now been sent. Check it');
  await processStripeItemRefund(bought, tee!.id, 500, 'part');
  // The parcel is still unseen too, but the refund is what the manager is told of when both have
  // changed.
  await isRefused('$5.00 was already refunded. Check the order');
  expect(await order(key)).toMatchObject({ status: 'Acknowledged', refunded: 500 });

  // A manager who has seen the order as it is now can still cancel it.
  await cancelAdminOrder(await order(key), 'seen');
  // Cancelling returns everything that is left, also for the line that was sent: 500 + 5295 = 5795
  // cents.
  expect(await order(key)).toMatchObject({ status: 'Cancelled', refunded: 5795 });
});

test('managers find orders page by page, by number and by name', async () => {
  const { data: people } = await service.from('users').select('bubble_user_id').limit(5).throwOnError();
  // Makes paging hard: every third order has no date and the others share ten timestamps. A page
  // boundary that rested on the date alone would skip or repeat orders.
  await service
    .from('orders')
    .insert(
      Array.from({ length: 70 }, (_, index) => ({
        bubble_id: `many_${index}`,
        order_id: 990000 + index,
        status: 'On Hold',
        customer: people[index % 5]!.bubble_user_id,
        created_date: index % 3 ? `2026-01-01T00:00:0${index % 10}Z` : null,
      })),
    )
    .throwOnError();
  await signIn(UMA);
  const keys: string[] = [];
  // The cursor is null both before the first page and after the last, so isFirst is needed to
  // enter the loop at all.
  for (let next: string | null = null, isFirst = true; isFirst || next; isFirst = false) {
    const page = await ordersIn('onhold').loadPage(next);
    keys.push(...page.rows.map(({ bubbleId }) => bubbleId));
    next = page.next;
  }
  const { onhold } = await uniformPipeline.load();
  // The distinct keys match the section's count, and so does the length of the list below.
  // Together they show that no order was missed and none came twice. The count also includes
  // orders on hold that aren't from this test.
  expect(new Set(keys).size).toBe(onhold);
  expect(keys).toHaveLength(onhold);

  const found = async (text: string) => (await ordersLike(text).loadPage(null)).rows;
  expect((await found('990012')).map(({ orderId }) => orderId)).toEqual([990012]);
  // Surrounding spaces and capitals don't matter, and the beginning of the second name is enough.
  expect((await found(' MAYA t')).every(({ customerName }) => customerName === 'Maya Torres')).toBe(true);
  // Names and numbers are searched, but the email isn't.
  expect(await found('maya@')).toEqual([]);
});

test('a product keeps what nobody changed', async () => {
  await signIn(UMA);
  const id = randomUuid();
  const fields = {
    name: 'Beanie',
    description: null,
    price: 1200,
    cost: 500,
    image: null,
    itemNumber: null,
    hasSizes: false,
    availableSizes: [],
    availableColors: ['Navy'],
    isPurchasable: true,
    inventoryQty: null,
    status: 'Active',
  };
  // The caller chooses the id, so creating the product again with the same one leaves a single
  // product, as the filter below confirms.
  await createProduct(id, fields);
  await createProduct(id, fields);
  await updateProduct(id, { status: 'Inactive' });
  const all = await fetchAllProducts();
  // Only the status was passed to updateProduct, so the other fields, including those that are
  // null, must be as they were created.
  expect(all.filter(({ name }) => name === 'Beanie')).toMatchObject([{ ...fields, id, status: 'Inactive' }]);
  expect((await fetchStoreProducts()).some((product) => product.id === id)).toBe(false);
});

// Keys that begin with 'stripe_' come with amounts in cents, which stay as they are. Other keys,
// or none, mean dollars: 1.15 becomes 115, which takes rounding because 1.15 * 100 falls just
// short of it in floating point, and 12.345 rounds up to 1235.
test.each([
  ['stripe_1', 115, 115],
  ['1690x2', 1.15, 115],
  [null, 12.345, 1235],
])('of the order %s, %d are %d cents', (key, stored, cents) =>
  expect(orderAmountToCents(key, stored)).toBe(cents),
);
