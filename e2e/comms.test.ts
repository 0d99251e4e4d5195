import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { legacyIdOf, shown } from './person';

test('a crew has the group of its event among its conversations, for as long as it works there', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const service = backend.serviceClient();
  const provider = await legacyIdOf(backend, 'maya@sentrova.test');
  const { data: shift } = await service
    .from('shifts')
    .select('id, event')
    .match({ provider, status: 'Confirmed' })
    .limit(1)
    .single()
    .throwOnError();
  const { data: event } = await service
    .from('events')
    .select('id')
    .eq('bubble_id', shift.event)
    .single()
    .throwOnError();
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const group = {
    p_type: 'event',
    p_name: 'All Staff tonight',
    p_event_id: event.id,
    p_channel_type: 'all_staff',
  };
  await sofia.rpc('create_thread', group).throwOnError();

  const page = await openAppAs('maya@sentrova.test');
  await press(page, /^Comms/);
  await expect(page.getByRole('button', { name: 'All Staff tonight' })).toBeVisible();
  await picture('comms');
  await press(page, /^Groups/);
  await press(page, /^Event Groups/);
  await expect(shown(page, 'All Staff tonight')).toBeVisible();
  await picture('comms-groups');

  await service.from('shifts').update({ status: 'Cancelled' }).eq('id', shift.id).throwOnError();
  await press(page, 'Back');
  await press(page, /^Event Groups/);
  await expect(shown(page, 'Harbor Half Marathon')).toBeVisible();
  await expect(page.getByText('All Staff tonight')).toHaveCount(0);
});

test('a channel is put away with a swipe, and brought back', async ({ openAppAs, picture }) => {
  const page = await openAppAs('elena@sentrova.test');
  await press(page, /^Comms/);
  await press(page, /^Channels/);
  await press(page, 'Options for field-ops');
  await press(page, 'Star');
  await expect(page.getByText('field-ops').filter({ visible: true })).toHaveCount(2);

  // A swipe that begins while the rows still move has no effect, so it is tried again.
  await expect(async () => {
    await swipeLeft(page, 'field-ops');
    await expect(page.getByRole('button', { name: 'Archive', exact: true })).toBeEnabled({ timeout: 2_000 });
  }).toPass();
  await picture('comms-swipe');
  await press(page, 'Archive');
  await expect(shown(page, 'new-york')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Options for field-ops' })).toHaveCount(0);
  await press(page, /^Archived/);
  await press(page, 'Unarchive field-ops');
  await expect(page.getByRole('button', { name: 'Options for field-ops' })).toHaveCount(2);

  const search = page.getByPlaceholder('Search channels...');
  await search.fill('bands');
  await page.getByRole('button', { name: 'Clear search' }).click();
  // After the search is cleared, one can go on typing in its field.
  await page.keyboard.type('badges');
  await expect(page.getByRole('button', { name: 'Options for field-ops' })).toHaveCount(0);
  await expect(shown(page, 'new-york')).toBeVisible();
});

async function press(page: Page, name: string | RegExp): Promise<void> {
  const button = page.getByRole('button', { name, exact: true });
  await button.filter({ visible: true }).first().click();
}

async function swipeLeft(page: Page, name: string): Promise<void> {
  const { x, y } = (await shown(page, name).boundingBox())!;
  const finger = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', moved?: number) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: moved === undefined ? [] : [{ x: x + 220 - moved, y: y + 10 }],
    });
  await touch('touchStart', 0);
  for (let moved = 20; moved <= 240; moved += 20) await touch('touchMove', moved);
  await touch('touchEnd');
}
