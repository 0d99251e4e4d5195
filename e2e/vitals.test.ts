import { chartIdOf } from '../src/testing/charts';

import { expect, test } from './journey';
import { answer, button, messageStoreLoaded, shown, signIn, unlock } from './person';

const UNSTORED = "Not sent yet. Your phone's storage is full, so keep the app open until this is sent.";

test('Maya types a set with a pulse of 140, sees that it is critical, and corrects it', async ({
  backend,
  openApp,
  page,
  picture,
}) => {
  await page.clock.install();
  await openApp({ path: `/chart/${await chartIdOf(backend, 'Priya Raman')}` });
  const press = async (...names: string[]) => {
    for (const name of names) await page.getByRole('button', { name, exact: true }).last().click();
  };
  await signIn(page, 'maya@sentrova.test');
  await page.getByRole('tab', { name: 'Vitals' }).click();
  await press('Add vitals');
  await button(page, /^Blood Pressure/).click();
  await press('1', '1', '8');
  // On a small tablet on its side, all keys are in sight.
  await page.setViewportSize({ width: 960, height: 600 });
  await expect(page.getByRole('button', { name: '0', exact: true })).toBeInViewport({ ratio: 1 });
  await page.setViewportSize({ width: 390, height: 844 });
  await press('7', '6');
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
  // On a computer, the digits are typed on the keyboard. Enter doesn't press the key that was clicked last.
  await press('1');
  await page.keyboard.press('Delete');
  await page.keyboard.type('9');
  await page.keyboard.press('Enter');
  // What is typed beside the lock's password field doesn't reach the pad.
  await page.clock.fastForward('05:30');
  await expect(page.getByRole('textbox', { name: 'Password' })).toBeFocused();
  await page.clock.runFor(1_000);
  await shown(page, 'Authenticate to access Sentrova').click();
  await page.keyboard.type('2');
  await unlock(page);
  await button(page, '4').waitFor();
  await page.keyboard.type('4');
  await press('Done');
  await expect(button(page, 'Heart Rate, 94')).toBeVisible();
  await press('Update Vitals');
  await expect(button(page, /118\/76.*94/)).toBeVisible();
  await expect(set).toBeHidden();
});

test('a set for which a full phone has no room outlives a sign-out, and is in the chart once', async ({
  backend,
  openApp,
  picture,
}) => {
  const chartId = await chartIdOf(backend, 'Priya Raman');
  const page = await openApp({ path: `/chart/${chartId}` });
  const isLoaded = messageStoreLoaded(page);
  await signIn(page, 'maya@sentrova.test');
  await page.getByRole('tab', { name: 'Vitals' }).click();
  await isLoaded;
  await page.evaluate(() => {
    const { setItem } = Storage.prototype;
    Storage.prototype.setItem = function (key, text) {
      if (this === localStorage && sessionStorage.isFull) throw new DOMException('', 'QuotaExceededError');
      setItem.call(this, key, text);
    };
    sessionStorage.isFull = 'yes';
  });
  await page.context().setOffline(true);
  await button(page, 'Add vitals').click();
  await button(page, /^Heart Rate/).click();
  await page.keyboard.type('131');
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText("Your phone's storage is full");
  await answer(page, 'OK');
  await button(page, 'Done').last().click();
  await button(page, 'Save Vitals').click();
  await expect(shown(page, UNSTORED)).toBeVisible();
  await picture('vitals-full-phone');

  await button(page, 'Back').last().click();
  await button(page, 'Resources').click();
  await button(page, 'Log Out').click();
  await expect(alert).toContainText(
    /patients is not sent yet.*storage is full: what is not sent yet may be lost/s,
  );
  await answer(page, 'Sign Out');
  await expect(page.getByRole('heading', { name: 'Welcome!' })).toBeVisible();
  await page.evaluate(() => sessionStorage.removeItem('isFull'));
  await page.context().setOffline(false);
  await signIn(page, 'maya@sentrova.test');
  const taken = () =>
    backend.serviceClient().from('chart_vitals').select('id').match({ chart_id: chartId, heart_rate: 131 });
  await expect.poll(async () => (await taken().throwOnError()).data).toHaveLength(1);
});
