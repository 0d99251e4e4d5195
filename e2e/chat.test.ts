import path from 'node:path';

import type { Page } from '@playwright/test';

import { BACK_END, expect, test } from './journey';
import { openConversation, shown, signIn } from './person';

const PHOTO = path.join(__dirname, '../assets/icon.png');

test('two people write to each other, and each sees what the other does', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const maya = await openAppAs('maya@sentrova.test');
  const owen = await openBeside('owen@sentrova.test');
  await owen.getByRole('button', { name: /^Comms/ }).click();
  await openConversation(maya, 'Owen Reid');
  await write(maya, 'Meet me at gate 4');
  await expect(maya.getByRole('textbox').last()).toBeFocused();
  const news = owen.getByRole('button', { name: /^Maya Torres, 1 unread, Meet me at gate 4/ });
  await expect(news.first()).toBeVisible();

  await openConversation(owen, 'Maya Torres');
  await expect(shown(owen, 'Meet me at gate 4')).toBeVisible();
  await actOn(owen, 'Meet me at gate 4', 'React with Thumbs up');
  await expect(maya.getByRole('button', { name: '👍 1' }).last()).toBeInViewport();
  await actOn(owen, 'Meet me at gate 4', 'Reply');
  await write(owen, 'On my way');
  await expect(maya.getByText('Replied to Maya Torres').last()).toBeVisible();

  await actOn(maya, 'Meet me at gate 4', 'Edit Message');
  await maya.getByRole('textbox', { name: 'Message', exact: true }).fill('Meet me at gate 5');
  await maya.getByRole('button', { name: 'OK' }).click();
  await expect(shown(owen, 'Meet me at gate 5')).toBeVisible();
  await picture('conversation');
  await actOn(maya, 'Meet me at gate 5', 'Delete Message');
  await maya.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect(shown(owen, 'Message deleted')).toBeVisible();
  await expect(shown(owen, 'Meet me at gate 5')).toBeHidden();

  await owen.getByRole('button', { name: /^Back/ }).click();
  await expect(owen.getByRole('button', { name: /^Maya Torres, On my way/ })).toBeVisible();
});

test('what is written without a network arrives once and in order, also after a restart', async ({
  backend,
  context,
  openApp,
  page,
  picture,
}) => {
  test.slow();
  await page.clock.install();
  // Without this, the app would be locked after the restart, and it needs a network to check the password.
  await page.addInitScript(() => sessionStorage.removeItem('sentrova_last_activity'));
  await openApp();
  await signIn(page, 'maya@sentrova.test');
  await openConversation(page, 'Dario Petrov');
  await expect(shown(page, 'Got it, thank you.')).toBeVisible();

  await context.setOffline(true);
  await write(page, 'The cart has a flat tyre');
  await page.getByRole('button', { name: 'Add media' }).click();
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Media Gallery' }).click();
  await (await chooser).setFiles(PHOTO);
  await write(page, 'Here it is');
  await page.clock.fastForward('03:00');
  await write(page, 'Who can help?');
  await expect(page.getByText('Queued (offline)')).toHaveCount(3);
  await picture('conversation-offline');

  await page.route(BACK_END, (route) => route.abort());
  await context.setOffline(false);
  await page.reload();
  await openConversation(page, 'Dario Petrov');
  await expect(shown(page, 'Who can help?')).toBeVisible();
  await expect(page.getByText('Chat is in offline mode')).toBeVisible();
  await page.unroute(BACK_END);

  const dario = await backend.signedIn('dario@sentrova.test');
  const readArrived = async () => {
    const { data } = await dario
      .from('messages')
      .select('text, attachments (file_name)')
      .gt('created_at', new Date(Date.now() - 600_000).toISOString())
      .in('text', ['The cart has a flat tyre', 'Here it is', 'Who can help?'])
      .order('created_at')
      .throwOnError();
    return data.map(({ text, attachments }) => [text, attachments.length]);
  };
  await expect.poll(readArrived, { timeout: 40_000 }).toEqual([
    ['The cart has a flat tyre', 0],
    ['Here it is', 1],
    ['Who can help?', 0],
  ]);
  await expect(page.getByText('Chat is in offline mode')).toBeHidden();
  await expect(page.getByText('Queued (offline)')).toHaveCount(0);
});

async function write(page: Page, text: string): Promise<void> {
  await page.getByPlaceholder(/^Message /).fill(text);
  await page.getByRole('button', { name: 'Send' }).click();
  await expect(shown(page, text)).toBeVisible();
}

async function actOn(page: Page, text: string, action: string): Promise<void> {
  await shown(page, text).click({ delay: 700 });
  await page.getByRole('button', { name: action, exact: true }).click();
}
