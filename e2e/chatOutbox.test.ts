import type { Page } from '@playwright/test';

import { BACK_END, expect, test } from './journey';
import { answer, button, messageStoreLoaded, seeTabs } from './person';

test('a first message shows at once, and an answer that is written without a network arrives once', async ({
  backend,
  page,
  openAppAs,
}) => {
  const storeLoaded = messageStoreLoaded(page);
  await openAppAs('maya@sentrova.test');
  await expect.poll(() => unreadOf(page)).toBeGreaterThan(0);
  const before = await unreadOf(page);
  const grace = await backend.signedIn('grace@sentrova.test');
  const { data: people } = await grace.rpc('search_chat_users', { p_query: 'Maya' }).throwOnError();
  const maya = people[0].id;
  await grace.rpc('create_connection', { p_other_user_id: maya, p_method: 'qr_scan' }).throwOnError();
  const { data: threads } = await grace.rpc('find_or_create_dm', { p_other_user_id: maya }).throwOnError();
  const thread_id = threads[0].thread_id;
  const { data: user } = await grace.auth.getUser();
  const message = { id: crypto.randomUUID(), thread_id, sender_id: user.user!.id, text: 'Where are you?' };
  await grace.from('messages').insert(message).throwOnError();
  await grace.functions.invoke('send_push_notification', {
    body: {
      messageId: message.id,
      threadId: thread_id,
      senderId: message.sender_id,
      senderName: 'Grace',
      messageText: message.text,
    },
  });
  await expect.poll(() => unreadOf(page)).toBe(before + 1);

  await expect(page.getByRole('button', { name: `Grace Lin, ${message.text}` })).toBeVisible();
  await storeLoaded;
  await page.context().setOffline(true);
  await page.getByRole('button', { name: 'Show more' }).click();
  await page.getByRole('textbox', { name: 'Reply' }).fill('At gate 4');
  await page.getByRole('textbox', { name: 'Reply' }).press('Enter');
  await expect(page.getByText('Sent')).toBeVisible();
  await button(page, 'Resources').click();
  await button(page, 'Log Out').click();
  await expect(page.getByRole('alertdialog')).toContainText('Some of your messages are not sent yet');
  await answer(page, 'Cancel');

  await page.route(BACK_END, (request) => request.abort());
  await page.context().setOffline(false);
  await page.reload();
  await seeTabs(page);
  await page.unroute(BACK_END);
  const readAnswers = async () => {
    const { data } = await grace.from('messages').select('text').match({ thread_id }).neq('id', message.id);
    return data?.map(({ text }) => text);
  };
  await expect.poll(readAnswers, { timeout: 40_000 }).toEqual(['At gate 4']);
});

async function unreadOf(page: Page): Promise<number> {
  const label = await page.getByRole('button', { name: /^Comms/ }).getAttribute('aria-label');
  return Number(label?.match(/, (\d+) new/)?.[1] ?? 0);
}
