import type { Locator } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, openConversation, shown } from './person';

/** Longer than a double tap takes. */
const PAUSE_MS = 500;

async function middleOf(target: Locator) {
  const { x, y, width, height } = (await target.boundingBox())!;
  return [x + width / 2, y + height / 2] as const;
}

/**
 * Taps twice as a shaking hand does: the second tap meets whatever lies under the finger by then. The taps carry their own
 * times, so that a busy machine makes no difference.
 */
async function tapTwice(target: Locator, second?: readonly [number, number]) {
  const page = target.page();
  const browser = await page.context().newCDPSession(page);
  async function tap([x, y]: readonly [number, number], timestamp: number) {
    await browser.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [{ x, y }],
      timestamp,
    });
    await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
  }
  await page.waitForTimeout(PAUSE_MS);
  // The trial click waits until the target stands still.
  await target.click({ trial: true });
  const first = await middleOf(target);
  const seconds = Date.now() / 1000;
  await tap(first, seconds);
  await page.waitForTimeout(120);
  await tap(second ?? first, seconds + 0.12);
  await page.waitForTimeout(PAUSE_MS);
}

test('the second of two quick taps presses nothing that has just come up', async ({ openAppAs }) => {
  const page = await openAppAs('maya@sentrova.test');
  await button(page, /^Shifts/).click();
  await tapTwice(button(page, /^My Upcoming Shifts/));
  await expect(page.getByRole('heading', { name: 'My Upcoming Shifts' })).toBeVisible();
  await page.goBack();

  await button(page, 'Resources').click();
  await button(page, 'App Settings').click();
  await button(page, 'Style Editor').click();
  await expect(page.getByRole('heading', { name: 'Style Editor' })).toBeVisible();
  const back = page.getByRole('button', { name: 'Back', exact: true }).filter({ visible: true });
  await tapTwice(back);
  await expect(page.getByRole('heading', { name: 'App Settings' })).toBeVisible();
  await back.click();

  const signOut = page.getByRole('alertdialog').getByRole('button', { name: 'Sign Out' });
  await button(page, 'Log Out').click();
  const place = await middleOf(signOut);
  await answer(page, 'Cancel');
  await tapTwice(button(page, 'Log Out'), place);
  await signOut.press('Enter');
  await expect(shown(page, 'LOG IN')).toBeVisible();
});

test('the second of two quick taps on a name adds nobody else', async ({ openAppAs }) => {
  const page = await openAppAs('ada@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Admin Groups/).click();
  await button(page, /Operations/)
    .filter({ visible: true })
    .click();
  await button(page, 'Add member').first().click();
  await page.getByPlaceholder(/^Search users/).fill('ma');
  await expect(button(page, /^Sofia Marsh/)).toBeVisible();
  await tapTwice(button(page, /^Maya Torres/));
  await expect(button(page, 'Remove Maya Torres')).toBeVisible();
  await expect(button(page, 'Remove Sofia Marsh')).toHaveCount(0);
});

test('a menu that opens under a resting finger takes no tap from it', async ({ openAppAs }) => {
  const page = await openAppAs('maya@sentrova.test');
  await openConversation(page, 'Owen Reid');
  const [x, y] = await middleOf(shown(page, 'Are you bringing the second trauma bag tonight?'));
  const browser = await page.context().newCDPSession(page);
  await page.waitForTimeout(PAUSE_MS);
  await browser.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
  const line = button(page, 'Copy Text');
  // This looks more often than `expect`. A finger that rests much longer clicks nothing when it lifts.
  await line.waitFor();
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
  await page.waitForTimeout(PAUSE_MS);
  await expect(line).toBeVisible();
});
