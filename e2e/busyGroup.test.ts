import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { button, openConversation, shown } from './person';

const OWEN_AND_MAYA = '7d000000-0000-4000-8000-000000000001';

test('whoever reads back to the first day never loses their place', async ({ backend, openAppAs }) => {
  const thread = await openGroup(backend, 'Night crew');
  await write(backend, thread, 'Message', 160, 200);
  const page = await openAppAs('maya@sentrova.test');
  await openConversation(page, 'Night crew');
  await expect(shown(page, 'Message 160')).toBeInViewport();

  let letThrough = () => {};
  await page.route(/\/messages\?.*created_at=lt/, async (route) => {
    await new Promise<void>((resolve) => (letThrough = resolve));
    return route.continue();
  });
  const waiting = page.getByLabel('Loading earlier messages').last();
  for (const number of [120, 70, 20]) {
    const asked = page.waitForRequest(/created_at=lt/);
    await scrollToTop(page);
    await asked;
    await expect(waiting).toBeInViewport();
    const message = shown(page, `Message ${number}`);
    const before = (await message.boundingBox())!;
    letThrough();
    await expect(waiting).not.toBeInViewport();
    await expect(message).toBeInViewport();
    const { y } = (await message.boundingBox())!;
    expect(Math.abs(y - before.y), `how far message ${number} moved`).toBeLessThan(2);
  }
  await scrollToTop(page);
  await expect(page.getByText(/^Created .* 2 members/).last()).toBeInViewport();
  await expect(shown(page, 'Message 1')).toBeInViewport();
});

test('whoever is at the end stays there when many messages come at once', async ({ backend, openAppAs }) => {
  const thread = await openGroup(backend, 'Day crew');
  await write(backend, thread, 'Message', 20, 30);
  const page = await openAppAs('maya@sentrova.test');
  await openConversation(page, 'Day crew');
  await expect(shown(page, 'Message 20')).toBeInViewport();
  await write(backend, thread, 'News', 25);
  await expect(shown(page, 'News 25')).toBeInViewport();
  await write(backend, thread, 'The last', 1);
  await expect(shown(page, 'The last 1')).toBeInViewport();
});

test('a notice leads to its message, also when long ones have come since', async ({ backend, openAppAs }) => {
  const text =
    'Gate 4 is closed until 18:00. Park at the north lot, walk in through the staff entrance, and tell whoever comes after you';
  await write(backend, OWEN_AND_MAYA, text, 11);
  const page = await openAppAs('maya@sentrova.test');
  await button(page, /^Notifications/).click();
  await button(page, /Are you bringing the second trauma bag/).click();
  const messages = page.getByTestId('messages');
  await expect(messages.getByText('Are you bringing the second trauma bag tonight?')).toBeInViewport();
});

/** Creates a group with Maya and Owen in it. */
async function openGroup(backend: TestBackend, name: string): Promise<string> {
  const service = backend.serviceClient();
  const group = { name, type: 'channel', visibility_type: 'private' };
  const { data: thread } = await service.from('threads').insert(group).select('id').single().throwOnError();
  const people = service.from('chat_users').select('id').in('display_name', ['Maya Torres', 'Owen Reid']);
  const members = (await people.throwOnError()).data.map(({ id }) => ({ thread_id: thread.id, user_id: id }));
  await service.from('thread_members').insert(members).throwOnError();
  return thread.id;
}

/**
 * Writes messages as Owen: one each quarter of an hour from `quartersAgo` on, or all at once without it. Some are longer
 * than others.
 */
async function write(backend: TestBackend, thread_id: string, words: string, count: number, quartersAgo = 0) {
  const service = backend.serviceClient();
  const owen = service.from('chat_users').select('id').eq('display_name', 'Owen Reid').single();
  const { data } = await owen.throwOnError();
  const messages = Array.from({ length: count }, (_, index) => ({
    thread_id,
    sender_id: data.id,
    text: `${words} ${index + 1}${index % 5 === 2 ? ', and more to say about it'.repeat(1 + (index % 8)) : ''}`,
    created_at: new Date(Date.now() - Math.max(0, quartersAgo - index) * 900_000 + index).toISOString(),
  }));
  await service.from('messages').insert(messages).throwOnError();
}

async function scrollToTop(page: Page): Promise<void> {
  const { x, y } = (await page.getByTestId('messages').boundingBox())!;
  await page.mouse.move(x + 50, y + 200);
  for (let turn = 0; turn < 12; turn++) await page.mouse.wheel(0, -1000);
}
