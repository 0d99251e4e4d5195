/*
 * Plays the uniform managers' work in the browser and compares the result with the database where
 * money or stock is concerned. The tests ship one order in two ways, refund one line from two
 * phones, refuse a cancellation and put a product on sale. openManager leads to the start page
 * from which openOrder or the catalog can be reached. The camera's film is needed for the
 * handover, where the recipient's card has to be in the file before the scan.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { Page } from '@playwright/test';

import { browserWith } from './browser';
import { fakeCamera, filmCode } from './fakeCamera';
import { expect, test } from './journey';
import { answer, button, legacyIdOf, loseAnswer, shown, unlock } from './person';

const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-camera-'));
const film = path.join(folder, 'code.y4m');
// Applies to every test here, although just the first one scans. The browser is given the path,
// and filmCode supplies the card under it.
test.use({ launchOptions: browserWith(...fakeCamera(film)) });
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

const UMA = 'uma@sentrova.test';
const MARCUS = 'marcus@sentrova.test';

async function openManager(page: Page): Promise<void> {
  await button(page, 'Resources').click();
  await button(page, /^Uniform Manager/).click();
  await expect(button(page, /^New Orders/)).toBeVisible();
}

/**
 * Starts on the manager's first page. The name goes into the pattern unescaped, so it must be free
 * of characters with a special meaning there. If the customer has several orders, the first in the
 * list is taken.
 */
async function openOrder(page: Page, customer: string): Promise<void> {
  await page.getByPlaceholder('Search by customer or order #...').fill(customer);
  await button(page, new RegExp(`^#.*${customer}`))
    .first()
    .click();
  await expect(page.getByRole('tab', { name: 'Items' })).toBeVisible();
}

const chooseInSheet = async (page: Page, item: string, action: string) => {
  await button(page, `More options: ${item}`).click();
  await button(page, action).click();
};

test('one shirt is handed over at a shift while the other travels by mail', async ({
  backend,
  context,
  openAppAs,
  openBeside,
  picture,
}) => {
  // The order is Maya's, so it is her card that Marcus scans later. A card of anybody else
  // wouldn't be the recipient's.
  const uid = await legacyIdOf(backend, 'maya@sentrova.test');
  filmCode(film, JSON.stringify({ type: 'halvoric_id', version: 1, uid, ts: Date.now() }));
  await context.grantPermissions(['camera']);

  const uma = await openBeside(UMA);
  await openManager(uma);
  await button(uma, /^New Orders/).click();
  // The locator is evaluated at each use, so it finds the order first under New Orders, then
  // proves that it has left, and later opens it under Pending.
  const order = button(uma, /^#.*Maya Torres/);
  // The order number isn't known in advance, so it is read from the row: a text with "#1042" gives
  // "1042". The same order is found by it on Marcus's phone.
  const number = /#(\d+)/.exec((await order.textContent())!)![1]!;
  await button(uma, `Acknowledge order #${number}`).click();
  await expect(order).toBeHidden();
  await button(uma, 'Back').filter({ visible: true }).click();
  await button(uma, /^Pending/).click();
  await order.click();
  // Both shirts are marked as packed before the order is shipped in two parts.
  for (const shirt of ['Field Polo', 'Medic T-Shirt']) {
    await uma.getByRole('checkbox', { name: `Mark packed: ${shirt}` }).click();
  }
  await button(uma, 'Ship order').click();
  // Takes the T-shirt out of the selection, which leaves the polo alone for the handover. The
  // second "Ship order" then sends what remains, the T-shirt, by UPS.
  await uma.getByRole('checkbox', { name: /^Medic T-Shirt/ }).click();
  await uma.getByRole('radio', { name: 'Issue on Shift' }).click();
  await button(uma, /^Hand off at/).click();
  await uma.getByRole('radio').filter({ visible: true }).first().click();
  await button(uma, 'Ship selected items').click();
  await button(uma, 'Ship order').click();
  await uma.getByRole('radio', { name: 'Ship via UPS' }).click();
  await button(uma, 'Ship selected items').click();
  await uma.getByRole('tab', { name: 'Details' }).click();
  await expect(button(uma, /^Order status: Shipped/)).toBeVisible();

  const marcus = await openAppAs(MARCUS);
  await openManager(marcus);
  await picture('uniform-manager');
  await button(marcus, /^Deliveries/).click();
  await picture('uniform-deliveries');
  await button(marcus, new RegExp(`^#${number}`)).click();
  await expect(shown(marcus, 'Field Polo')).toBeVisible();
  // A delivery lists what is handed over at the shift, so the shirt in the mail must not be on it.
  await expect(marcus.getByText('Medic T-Shirt')).toBeHidden();
  await picture('uniform-delivery');
  await button(marcus, "Scan recipient's Digital ID to confirm delivery").click();
  // The scan is confirmed once the delivery has left the list. The order itself is still found
  // under Shipments.
  await expect(button(marcus, new RegExp(`^#${number}`))).toBeHidden();
  await button(marcus, 'Back').filter({ visible: true }).click();
  await button(marcus, /^Shipments/).click();
  await button(marcus, new RegExp(`^#${number}`)).click();
  await picture('uniform-order-items');
  await marcus.getByRole('tab', { name: 'Details' }).click();
  await expect(marcus.getByText('Delivered — scan — confirmed by Marcus Hale.')).toBeVisible();
  // One of two parcels has arrived, so the order as a whole stays Shipped. Were it to count as
  // delivered, the T-shirt would drop out of sight.
  await expect(button(marcus, /^Order status: Shipped/)).toBeVisible();
  await picture('uniform-order-details');
});

test('two managers refund the same line, and its money goes back once', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const [uma, marcus] = [await openAppAs(UMA), await openBeside(MARCUS)];
  // Both get as far as the refund button while the line is still unrefunded, so that each acts on
  // the same old state.
  for (const page of [uma, marcus]) {
    await openManager(page);
    await openOrder(page, 'Owen Reid');
    await chooseInSheet(page, 'Cargo Pants', 'Refund this item');
    await expect(button(page, 'Refund $56.00')).toBeVisible();
  }
  await picture('uniform-refund');
  // This click just opens the confirmation on both phones; the money moves after "Refund" in the
  // dialog. That is why the loss of the answer can be arranged in between.
  for (const page of [uma, marcus]) await button(page, 'Refund $56.00').click();
  // The answer to Uma's refund gets lost.
  await loseAnswer(uma, '**/functions/v1/manage-order');
  await answer(uma, 'Refund');
  await expect(shown(marcus, 'This item was already refunded.')).toBeVisible();
  // Marcus confirms although his screen already knows better. The refusal therefore has to come at
  // the moment of the refund, not merely from a disabled button.
  await answer(marcus, 'Refund');
  await expect(marcus.getByRole('alertdialog')).toContainText('This was already refunded.');
  await answer(marcus, 'OK');
  await button(marcus, 'Back').filter({ visible: true }).click();
  for (const page of [uma, marcus]) {
    // exact leaves out the sentences that merely contain the word, such as "This item was already
    // refunded."
    await expect(page.getByText('Refunded', { exact: true }).filter({ visible: true })).toBeVisible();
  }
  const { data } = await backend
    .serviceClient()
    .from('orders')
    .select('refunded')
    .eq('bubble_id', 'stripe_pi_demo_owen')
    .single()
    .throwOnError();
  // The amount is kept in cents: $56.00 is 5600. A second refund by Marcus, or a repeat after
  // Uma's lost answer, would make it 11200.
  expect(data.refunded).toBe(5600);
});

test('an order whose money is refused is not cancelled', async ({ openAppAs, picture }) => {
  const marcus = await openAppAs(MARCUS);
  await openManager(marcus);
  await openOrder(marcus, 'Dario Petrov');
  await marcus.getByRole('tab', { name: 'Details' }).click();
  await button(marcus, 'Cancel order').click();
  await answer(marcus, 'Cancel & Refund');
  // The refund has to succeed before the order may be cancelled. Otherwise the customer would be
  // left with neither the goods nor the money, so the status below must be the old one.
  await expect(marcus.getByRole('alertdialog')).toContainText('The order was not cancelled.');
  await picture('uniform-cancel-alert');
  await answer(marcus, 'OK');
  await expect(button(marcus, /^Order status: Acknowledged/)).toBeVisible();
});

test('a new product is in the store once it is saved, and gone once it is not sold', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const uma = await openAppAs(UMA);
  await openManager(uma);
  await button(uma, 'Manage Catalog').click();
  await expect(button(uma, /^Field Polo/)).toBeVisible();
  await picture('uniform-catalog');
  await button(uma, 'New Product').click();
  await uma.getByRole('textbox', { name: 'Title *' }).fill('Wool Beanie');
  // Selling to staff makes the price compulsory. The first Save is therefore refused, and the form
  // stays open with its title.
  await uma.getByRole('switch', { name: 'Sell to staff' }).click();
  await button(uma, 'Save').click();
  await expect(uma.getByRole('alertdialog')).toContainText('Price required for store items');
  await answer(uma, 'OK');
  await uma.getByRole('textbox', { name: 'Price (staff-facing)' }).fill('24.5');
  // The wait begins before the click that opens the file chooser, as the event could otherwise
  // pass unheard.
  const chooser = uma.waitForEvent('filechooser');
  await button(uma, 'Add Photo').click();
  await (await chooser).setFiles('backend/seed/files/product-images/demo/cap.jpg');
  // The button's new name shows that the photo was taken over. The reload has to wait for this, or
  // it might come too early for the photo to be kept.
  await expect(button(uma, 'Change photo')).toBeVisible();

  // A restart of the app loses neither the entered text nor the photo.
  await uma.reload();
  await unlock(uma);
  await openManager(uma);
  await button(uma, 'Manage Catalog').click();
  await button(uma, 'New Product').click();
  await expect(uma.getByRole('textbox', { name: 'Title *' })).toHaveValue('Wool Beanie');
  await expect(button(uma, 'Change photo')).toBeVisible();
  await picture('uniform-product');
  await button(uma, 'Save').click();

  // Asks as Maya and not with the service client, so the answer is what a member of staff may see
  // in the store. Each call queries afresh, which allows a comparison before and after.
  const sold = async () => {
    const maya = await backend.signedIn('maya@sentrova.test');
    const { data } = await maya
      .from('products')
      .select('price, image')
      .eq('name', 'Wool Beanie')
      .eq('status', 'Active')
      .throwOnError();
    return data;
  };
  // The row appears in the catalog once the product is saved, so waiting for it here keeps the
  // query below from running too soon.
  await button(uma, /^Wool Beanie/).click();
  const [beanie] = await sold();
  // The entered 24.5 dollars are stored as 2450 cents.
  expect(beanie!.price).toBe(2450);
  // Fetched without any login, so the stored address itself has to lead to the picture.
  expect((await fetch(beanie!.image)).status).toBe(200);
  await button(uma, 'Deactivate Product').click();
  await answer(uma, 'Deactivate');
  // Waits until the change has gone through before the store is asked again.
  await expect(button(uma, /^Wool Beanie/)).toContainText('Inactive');
  expect(await sold()).toEqual([]);
});
