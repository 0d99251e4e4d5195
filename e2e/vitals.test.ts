import { chartIdOf } from '../src/testing/charts';

import { expect, test } from './journey';
import { button, shown, signIn } from './person';

test('Maya types a set with a pulse of 140, sees that it is critical, and corrects it', async ({
  backend,
  openApp,
  picture,
}) => {
  const page = await openApp({ path: `/chart/${await chartIdOf(backend, 'Priya Raman')}` });
  const press = async (...names: string[]) => {
    for (const name of names) await page.getByRole('button', { name, exact: true }).last().click();
  };
  await signIn(page, 'maya@sentrova.test');
  await page.getByRole('tab', { name: 'Vitals' }).click();
  await press('Add vitals');
  await button(page, /^Blood Pressure/).click();
  await press('1', '1', '8', '7', '6');
  await press('Next: Heart Rate');
  await press('1', '4', '0');
  await expect(shown(page, 'CRITICAL')).toBeVisible();
  await picture('vital-pad');
  await press('Next: Respirations');
  await press('1', '6');
  // The browser's back button keeps the entered value too.
  await page.goBack();
  await expect(button(page, 'Respirations, 16')).toBeVisible();
  await picture('vitals-entry');
  await press('Save Vitals');

  const set = button(page, /CRITICAL.*118\/76.*140/);
  await expect(set).toHaveCSS('border-color', /^rgba\(239, 68, 68/);
  await picture('vitals');
  await set.click();
  await button(page, 'Heart Rate, 140').click();
  // On a computer, the digits are typed on the keyboard.
  await page.keyboard.press('Delete');
  await page.keyboard.type('94');
  await press('Done');
  await expect(button(page, 'Heart Rate, 94')).toBeVisible();
  await press('Update Vitals');
  await expect(button(page, /118\/76.*94/)).toBeVisible();
  await expect(set).toBeHidden();
});
