/*
 * Goes shopping as a member of staff and checks who sees which cart and which order. addShirts
 * fills a cart from the Resources page, and the first two tests build on it: one pays, the other
 * turns back and signs out. The third goes straight to the tables and then through a notification,
 * to show that an order stays hidden from colleagues. Text that occurs on several screens is
 * narrowed down to what is visible.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, legacyIdOf, seeTabs, shown, signIn, unlock } from './person';

/**
 * Of several buttons with the same name, takes the last visible one. Hidden ones don't count, so a
 * screen that stays in the page behind the current one doesn't get the click.
 */
const inFront = (page: Page, name: string | RegExp) => button(page, name).filter({ visible: true }).last();
/**
 * Without exact, "M" would match every option with an m in its name, as names are otherwise
 * compared by part and regardless of case.
 */
const choose = (page: Page, name: string) =>
  page.getByRole('radio', { name, exact: true }).filter({ visible: true }).click();

async function openStore(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^Uniform Store/).click();
}

/**
 * Expects an empty cart: one press on "more" raises the quantity from 1 to 2, and the cart's
 * button is looked for with exactly 2 in it. Two shirts come to $64.00, which the tests check
 * afterwards.
 */
async function addShirts(page: Page) {
  await openStore(page);
  await inFront(page, /^Field Polo/).click();
  await choose(page, 'M');
  await choose(page, 'Navy');
  await inFront(page, 'QTY: more').click();
  await inFront(page, 'Add to Cart').click();
  await inFront(page, 'Cart, 2 in it').click();
}

test('what Maya pays for is among her orders and no longer in her cart, and Uma hears of it', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const maya = await openAppAs('maya@sentrova.test');
  await openStore(maya);
  await expect(inFront(maya, /^Field Polo/)).toBeVisible();
  await picture('uniform-store');
  await inFront(maya, /^Field Polo/).click();
  await picture('uniform-product');
  // Goes back from the product to the store and out of it, because addShirts begins with the
  // Resources button.
  await maya.goBack();
  await maya.goBack();
  await addShirts(maya);
  await expect(shown(maya, '$64.00')).toBeVisible();
  await picture('uniform-cart');

  await inFront(maya, 'Proceed to Checkout').click();
  await maya.getByLabel('Where should we ship it?').fill('12 Harbor Street');
  await button(maya, /^Pay/).click();
  // Paying leads out of the app, which then starts anew and asks for the password.
  await unlock(maya);
  // The test doesn't navigate here: after the payment the app itself has to open the orders and
  // move the focus to their heading.
  await expect(maya.getByRole('heading', { name: 'My Orders' })).toBeFocused();
  const newest = button(maya, /^Order #/)
    .filter({ visible: true })
    .first();
  await expect(newest).toContainText('2 items');
  // $7.95 more than the $64.00 in the cart, as checkout adds to the price of the goods.
  await expect(newest).toContainText('$71.95');
  await picture('uniform-orders');
  // Keeps the text "Order #" with its digits. The later steps derive their own spelling from it:
  // the bare digits for the database, "Order 123" for the profile and "order #123" for the
  // notification.
  const number = /Order #\d+/.exec(await newest.innerText())![0];
  const service = backend.serviceClient();
  const orders = service.from('orders').select('id').eq('order_id', number.replace('Order #', ''));
  const { data: order } = await orders.single().throwOnError();
  // The shirt was bought in size M. With L written into the stored item, the profile can show
  // "Size: L" just by reading the order as it is in the database.
  await service.from('order_items').update({ size: 'L' }).eq('order_id', order.id).throwOnError();
  await maya.goBack();
  await button(maya, 'Resources').click();
  await button(maya, /^Maya Torres/).click();
  await maya.getByRole('tab', { name: 'Orders' }).click();
  await expect(shown(maya, number.replace('#', ''))).toBeVisible();
  await expect(shown(maya, 'Size: L | Qty: 2')).toBeVisible();
  await picture('profile-orders');
  await maya.goBack();
  await openStore(maya);
  await inFront(maya, 'Cart').click();
  // The paid shirts must be gone, or a second checkout would buy them again.
  await expect(shown(maya, 'Your cart is empty')).toBeVisible();

  const uma = await openBeside('uma@sentrova.test');
  await button(uma, /^Notifications/).click();
  await uma.getByText(new RegExp(`^New uniform ${number.toLowerCase()}`)).click();
  await expect(uma.getByText(number).filter({ visible: true }).first()).toBeVisible();
  await expect(uma.getByText('Field Polo').filter({ visible: true }).first()).toBeVisible();
});

test('who turns back at the payment page finds their cart, and the next person on the phone an empty one', async ({
  openAppAs,
}) => {
  const page = await openAppAs('owen@sentrova.test');
  await addShirts(page);
  await inFront(page, 'Proceed to Checkout').click();
  await page.getByRole('link', { name: 'Back to my cart' }).click();
  // The app was closed while the payment page was open, so it asks for the password.
  await unlock(page);
  // Turning back is no purchase, so the cart has to survive both the trip to the payment page and
  // the restart.
  await expect(shown(page, 'Field Polo')).toBeVisible();
  await expect(shown(page, '$64.00')).toBeVisible();

  await page.goBack();
  await button(page, 'Resources').click();
  await button(page, 'Log Out').click();
  await answer(page, 'Sign Out');
  // Hana signs in on the same page, and so with the same browser storage. Her empty cart shows
  // that Owen's doesn't stay behind on the phone.
  await signIn(page, 'hana@sentrova.test');
  await seeTabs(page);
  await openStore(page);
  await inFront(page, 'Cart').click();
  await expect(shown(page, 'Your cart is empty')).toBeVisible();
});

test("nobody gets at a colleague's order, and a manager's own orders are his own", async ({
  backend,
  openAppAs,
  openBeside,
}) => {
  const service = backend.serviceClient();
  const { data: order } = await service
    .from('orders')
    .select('id, bubble_id, order_id')
    .eq('customer', await legacyIdOf(backend, 'owen@sentrova.test'))
    .limit(1)
    .single()
    .throwOnError();
  const asMaya = await backend.signedIn('maya@sentrova.test');
  // The tables refer to an order in different ways: order_items by its id, the logs and shipments
  // by its bubble_id. With the wrong key a query would find nothing and prove nothing.
  for (const [table, column, key] of [
    ['orders', 'bubble_id', order.bubble_id],
    ['order_items', 'order_id', order.id],
    ['order_logs', 'parent_order', order.bubble_id],
    ['uniform_shipments', 'parent_order', order.bubble_id],
  ] as const) {
    // Expects an empty list and not an error: a query that fails has null as its data, which
    // doesn't equal []. The table's name is shown if the check fails.
    expect((await asMaya.from(table).select().eq(column, key)).data, table).toEqual([]);
  }

  const { data: account } = await asMaya.auth.getUser();
  // The notification is addressed to Maya but points to Owen's order. Opening it takes the way
  // through the app, where a link must not get her further than the queries above.
  await service
    .from('app_notifications')
    .insert({
      user_id: account.user!.id,
      category: 'uniform',
      title: 'An order',
      body: '',
      data: { type: 'new_uniform_order', orderId: order.bubble_id },
    })
    .throwOnError();
  const maya = await openAppAs('maya@sentrova.test');
  await button(maya, /^Notifications/).click();
  await maya.getByText('An order', { exact: true }).click();
  await expect(shown(maya, 'Order not found.')).toBeVisible();

  const marcus = await openBeside('marcus@sentrova.test');
  await openStore(marcus);
  await marcus.getByRole('button', { name: 'My Orders' }).click();
  // Marcus may manage other people's orders, yet this list is about what he bought himself, which
  // is nothing.
  await expect(shown(marcus, 'No orders yet')).toBeVisible();
});
