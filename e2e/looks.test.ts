/*
 * Changes the theme mode and a text color in the settings, using the keyboard for some of the
 * steps, and checks that the color shows at once and survives a reload.
 */
import { expect, test } from './journey';

test('the looks change at once, by keyboard too, and hold over a restart', async ({
  openAppAs,
  picture,
  colorScheme,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  await page.getByRole('button', { name: 'Resources' }).click();
  await page.getByRole('button', { name: 'App Settings' }).click();
  const [mode, otherMode] =
    colorScheme === 'light' ? ['Light Mode', 'Dark Mode'] : ['Dark Mode', 'Light Mode'];
  await page.getByRole('switch', { name: mode }).press('Space');
  await expect(page.getByRole('switch', { name: otherMode })).toBeVisible();
  await picture('settings');

  await page.getByRole('button', { name: 'Style Editor' }).press('Enter');
  await page.getByRole('button', { name: 'Text 4' }).click();
  await page.getByRole('button', { name: 'Primary Text' }).click();
  await page.getByRole('textbox', { name: 'Hex color' }).fill('#123456');
  await picture('style-editor-color');
  await page.getByRole('button', { name: 'Apply Color' }).click();
  // The browser reports computed colors in decimal: hex 12, 34 and 56 are 18, 52 and 86.
  const ink = 'rgb(18, 52, 86)';
  await expect(page.getByRole('heading', { name: 'Style Editor' })).toHaveCSS('color', ink);

  await page.reload();
  // After a reload the app is locked, so the color is looked for on the password field.
  await expect(page.getByRole('textbox', { name: 'Password' })).toHaveCSS('color', ink);
});
