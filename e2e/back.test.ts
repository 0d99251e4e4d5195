/*
 * Checks that going back retraces the way in, once by clicks and once by keyboard. Log Out stands
 * for the Resources screen.
 */
import { expect, test } from './journey';
import { button } from './person';

test("the arrow and the browser's own back lead from screen to screen", async ({ openAppAs }) => {
  const page = await openAppAs('maya@sentrova.test');
  const settings = page.getByRole('heading', { name: 'App Settings' });
  const logOut = page.getByRole('button', { name: 'Log Out' });
  await page.getByRole('button', { name: 'Resources' }).click();

  await page.getByRole('button', { name: 'App Settings' }).click();
  await page.getByRole('button', { name: 'Back', exact: true }).click();
  await expect(logOut).toBeVisible();

  await page.getByRole('button', { name: 'App Settings' }).click();
  await page.getByRole('button', { name: 'Style Editor' }).click();
  await expect(page.getByRole('heading', { name: 'Style Editor' })).toBeVisible();
  await page.goBack();
  await expect(settings).toBeVisible();
  await page.goBack();
  await expect(logOut).toBeVisible();
  // This holds only if the arrow left no extra entry in the history: from Style Editor, the steps
  // back are App Settings, Resources and then the Dashboard, not the first visit to App Settings.
  await page.goBack();
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible();
});

test('whoever uses the keyboard is taken along to a screen, and back to where they were', async ({
  openAppAs,
}) => {
  const page = await openAppAs('dario@sentrova.test');
  // press focuses the button first, so focus is where a keyboard user would have it.
  await button(page, 'Resources').press('Enter');
  await button(page, /^App Settings/).press('Enter');
  await expect(page.getByRole('heading', { name: 'App Settings' })).toBeFocused();
  await page.goBack();
  await expect(button(page, /^App Settings/)).toBeFocused();
});
