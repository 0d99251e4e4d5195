import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, legacyIdOf, shown, unlock } from './person';

const MAYA = 'maya@sentrova.test';
const PICTURE = 'backend/seed/files/feed-images/demo/crew.jpg';

async function openProfile(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^Maya Torres/).click();
  await expect(page.getByRole('textbox', { name: 'Phone' })).toBeVisible();
}

async function openAccount(marcus: Page) {
  await button(marcus, 'Resources').click();
  await button(marcus, /^Manage Users/).click();
  await marcus.getByRole('searchbox', { name: 'Search by name...' }).fill('Maya');
  await button(marcus, /^Maya Torres/).click();
}

async function pick(page: Page, name: string) {
  const chooser = page.waitForEvent('filechooser');
  await button(page, name).click();
  await (await chooser).setFiles(PICTURE);
}

test('a typed number outlives a new photo and a look at another tab, and both reach the account', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const maya = await openAppAs(MAYA);
  await openProfile(maya);
  await picture('profile');
  const phone = maya.getByRole('textbox', { name: 'Phone' });
  await phone.fill('+47 922 34 567');
  const upload = maya.waitForResponse(/upload-profile-photo/);
  await pick(maya, 'Upload Photo');
  await expect(maya.locator('img[src^="blob:"]').first()).toBeVisible();
  await upload;
  await expect(button(maya, 'Upload Photo')).toBeEnabled();
  await maya.getByRole('tab', { name: 'Training' }).click();
  await maya.getByRole('tab', { name: 'Details' }).click();
  await expect(phone).toHaveValue('+47 922 34 567');

  await button(maya, 'Save Changes').click();
  await expect(maya.getByRole('alertdialog')).toContainText('Invalid Phone Number');
  await answer(maya, 'OK');
  await phone.fill('(646) 555-0177');
  // A manager corrects Maya's pronouns meanwhile. Her own changes must not undo that.
  const id = await legacyIdOf(backend, MAYA);
  const people = backend.serviceClient().from('users');
  await people.update({ pronouns: 'She/Her' }).eq('bubble_user_id', id).throwOnError();
  let letThrough = () => {};
  await maya.route(/update_my_profile/, async (route) => {
    await new Promise<void>((resolve) => (letThrough = resolve));
    return route.continue();
  });
  const sent = maya.waitForRequest(/update_my_profile/);
  await button(maya, 'Save Changes').click();
  await sent;
  await button(maya, 'Disable SMS').press('Enter');
  await expect(button(maya, 'Disable SMS')).toBeVisible();
  letThrough();
  await answer(maya, 'OK');
  await expect(button(maya, 'Pronouns, She/Her')).toBeVisible();

  const marcus = await openBeside('marcus@sentrova.test');
  await openAccount(marcus);
  await expect(shown(marcus, '(646) 555-0177')).toBeVisible();
  await expect(marcus.locator('img[src*="profile-photos"]').last()).toBeVisible();
});

test('a certificate is checked, and shows the day that was typed', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const maya = await openAppAs(MAYA);
  await openProfile(maya);
  await maya.getByRole('tab', { name: 'Training' }).click();
  await picture('profile-trainings');
  await button(maya, 'Add New Training').click();
  await button(maya, /^Training Type/).click();
  await maya.getByRole('radio', { name: 'Advanced EMT' }).click();
  await pick(maya, 'Click to Upload Document');
  await expect(button(maya, 'Document Attached')).toBeVisible();
  // Android may end the app before the training is sent.
  await maya.reload();
  await unlock(maya);
  await openProfile(maya);
  await maya.getByRole('tab', { name: 'Training' }).click();
  await button(maya, 'Add New Training').click();
  await expect(button(maya, 'Document Attached')).toBeVisible();
  await button(maya, 'Submit Training for Review').click();
  await expect(maya.getByRole('alertdialog')).toContainText('Expiration date must be after issue date');
  await answer(maya, 'OK');
  await maya.getByRole('textbox', { name: 'Expiration Date' }).fill('2/28/2031');
  await picture('profile-new-training');
  await button(maya, 'Submit Training for Review').click();
  await answer(maya, 'OK');
  await expect(shown(maya, 'Valid Through: 2/28/31')).toBeVisible();

  const marcus = await openBeside('marcus@sentrova.test');
  await openAccount(marcus);
  await button(marcus, 'Verify Advanced EMT').click();
  await expect(button(marcus, 'Verify Advanced EMT')).toBeHidden();
  await maya.reload();
  await unlock(maya);
  await openProfile(maya);
  await maya.getByRole('tab', { name: 'Training' }).click();
  await expect(shown(maya, 'Valid Through: 2/28/31')).toBeVisible();
  await expect(maya.getByText('VERIFIED')).toHaveCount(2);

  const filed = backend.serviceClient().from('trainings').select('attachment').eq('type', 'Advanced EMT');
  const { data } = await filed.single().throwOnError();
  const open = async (email: string) =>
    (await backend.signedIn(email)).storage.from('training-documents').download(data.attachment);
  expect((await open('marcus@sentrova.test')).data?.size).toBeGreaterThan(0);
  expect((await open('owen@sentrova.test')).data).toBeNull();
});
