import type { Page } from '@playwright/test';

import { putMayaToWork } from './atWork';
import { expect, test } from './journey';
import { answer, button, legacyIdOf, loseAnswer, shown, signIn, unlock } from './person';

const MAYA = 'maya@sentrova.test';

async function choosePhoto(page: Page, name = 'dawn') {
  const [before] = await page
    .getByAltText('The chosen photo')
    .evaluateAll((all) => all.map((one) => one.getAttribute('src')));
  const chooser = page.waitForEvent('filechooser');
  await button(page, 'Gallery').click();
  await (await chooser).setFiles(`backend/seed/files/feed-images/demo/${name}.jpg`);
  // The photo that was chosen before is still fading out.
  await expect(page.locator(`img[alt="The chosen photo"]:not([src="${before}"])`)).toBeVisible();
}

test('a photo from the field goes out once a moderator has let it through', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const maya = await openAppAs(MAYA);
  const marcus = await openBeside('marcus@sentrova.test');
  const badge = button(marcus, /^Dashboard/);
  await expect(badge).toContainText('2');

  await button(maya, 'New Post').click();
  await choosePhoto(maya);
  await maya.getByRole('textbox', { name: 'Caption' }).fill('Doors in ten minutes');
  await picture('new-post');
  await loseAnswer(maya, '**/rest/v1/feed_posts*');
  await button(maya, 'Submit').click();
  await expect(maya.getByRole('alertdialog')).toContainText('Submitted for Review');
  await answer(maya, 'OK');
  await expect(badge).toContainText('3');

  await button(marcus, 'Review pending posts').click();
  const approve = button(marcus, 'Approve').last();
  await approve.scrollIntoViewIfNeeded();
  await expect(marcus.getByText('Doors in ten minutes')).toHaveCount(1);
  await approve.click();
  await expect(badge).toContainText('2');

  const hana = await openBeside('hana@sentrova.test');
  await expect(hana.getByText(/Doors in ten minutes/)).toBeVisible();
  await button(hana, 'Like').first().click();
  await expect(shown(hana, '1 like')).toBeVisible();
  await button(hana, 'Comments').first().click();
  await hana.getByRole('textbox', { name: 'Write a comment...' }).fill('On my way!');
  await button(hana, 'Send comment').click();
  await expect(hana.getByText(/On my way!/)).toBeVisible();

  await button(maya, /^Notifications/).click();
  for (const notice of [/Hana.*liked/i, /Hana.*comment/i])
    await expect(maya.getByText(notice).first()).toBeVisible();
});

test('who wants a photo gone finds a moderator, and then nobody sees it', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const hana = await openAppAs('hana@sentrova.test');
  const caption = hana.getByText(/Hour nine, still smiling/);
  await caption.scrollIntoViewIfNeeded();
  await picture('feed');
  await button(hana, 'Post Options').nth(5).click();
  await answer(hana, 'Request Removal');
  await hana.getByRole('textbox').last().fill('I am in the background');
  await button(hana, 'Submit').click();
  await answer(hana, 'OK');

  const marcus = await openBeside('marcus@sentrova.test');
  await button(marcus, 'Review pending posts').click();
  await expect(marcus.getByText('Removal requested: I am in the background')).toBeVisible();
  await button(marcus, 'Reject').first().click();
  await button(marcus, 'Reject').last().click();
  await expect(marcus.getByText('Removal requested: I am in the background')).toBeHidden();
  await expect(caption).toBeHidden();
});

test('a photo that was replaced after a failed try stays unseen', async ({ openAppAs }) => {
  const maya = await openAppAs(MAYA);
  await button(maya, 'New Post').click();
  await choosePhoto(maya);
  await maya.route('**/rest/v1/feed_posts*', (route) => route.abort(), { times: 3 });
  await button(maya, 'Submit').click();
  await answer(maya, 'OK');
  await choosePhoto(maya, 'carts');
  const upload = maya.waitForResponse(/storage\/v1\/object\/feed-images/);
  await button(maya, 'Submit').click();
  expect((await upload).status()).toBe(200);
  await expect(maya.getByRole('alertdialog')).toContainText('Submitted for Review');
});

test('posts that are written in two tabs at once both stay, also over a reload', async ({
  backend,
  context,
  openAppAs,
}) => {
  const first = await openAppAs(MAYA);
  const second = await context.newPage();
  await second.goto(backend.url);
  await signIn(second, MAYA);
  const caption = (page: Page) => page.getByRole('textbox', { name: 'Caption' });
  const write = async (page: Page, text: string) => {
    await page.bringToFront();
    await button(page, 'New Post').click();
    await expect(caption(page)).toHaveValue('');
    await caption(page).fill(text);
    await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain(text);
  };
  await write(first, 'Gates are open');
  await choosePhoto(first);
  await write(second, 'Lights are out');

  await first.bringToFront();
  await first.reload();
  await unlock(first);
  await button(first, 'New Post').click();
  await expect(caption(first)).toHaveValue('Gates are open');
  await expect(first.getByAltText('The chosen photo')).toBeVisible();
  await button(first, 'Submit').click();
  await answer(first, 'OK');

  await second.bringToFront();
  await expect(caption(second)).toHaveValue('Lights are out');
  await second.reload();
  await unlock(second);
  await button(second, 'New Post').click();
  await expect(caption(second)).toHaveValue('Lights are out');
});

test('the feed waits while somebody cares for patients, and is back after the check-out', async ({
  backend,
  openAppAs,
}) => {
  await putMayaToWork(backend, 'Available');
  const page = await openAppAs(MAYA);
  const feed = page.getByText('Inside the Perimeter').filter({ visible: true });
  await expect(shown(page, 'My Charts')).toBeVisible();
  await expect(feed).toBeHidden();
  await backend
    .serviceClient()
    .from('shifts')
    .update({ clock_out: new Date().toISOString(), status: 'Completed' })
    .eq('provider', await legacyIdOf(backend, MAYA))
    .is('clock_out', null)
    .not('clock_in', 'is', null)
    .throwOnError();
  await expect(feed).toBeVisible();
});
