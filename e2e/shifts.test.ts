import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { legacyIdOf, shown } from './person';

test('who signs in sees their next shift', async ({ backend, openAppAs, picture }) => {
  const { event } = await nextShiftOf(backend, 'hana@sentrova.test');
  const page = await openAppAs('hana@sentrova.test');
  await expect(shown(page, event)).toBeVisible();
  await picture('next-shift');
});

test('a shift that is withdrawn leaves the phone by itself', async ({ backend, openAppAs }) => {
  const { event, id } = await nextShiftOf(backend, 'maya@sentrova.test');
  const page = await openAppAs('maya@sentrova.test');
  const shift = page.getByRole('button', { name: new RegExp(`${event}.* Start `) });
  await expect(shift).toBeVisible();
  const sofia = await backend.signedIn('sofia@sentrova.test');
  await sofia.functions.invoke('shift-unpublish', { body: { shift_bubble_ids: [id] } });
  await expect(shift).toBeHidden();
});

test('a shift confirmed while the network is gone shows at once, and goes back', async ({
  backend,
  context,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('milo@sentrova.test');
  const nextShift = page
    .getByRole('button', { name: /^Upcoming/ })
    .first()
    .locator('..');
  const confirm = nextShift.getByRole('button', { name: 'Confirm' });
  await expect(confirm).toBeVisible();
  // The app's database runs in a script of its own, which a browser can't load without a network. So the test waits for it
  // first.
  await page.waitForEvent('worker', { timeout: 3_000 }).catch(() => {});
  await page.waitForTimeout(2_000);

  let giveUp = () => {};
  const isGivenUp = new Promise<void>((resolve) => (giveUp = resolve));
  await page.route('**/shift-confirm', (route) => isGivenUp.then(() => route.abort('internetdisconnected')));
  await context.setOffline(true);
  await confirm.click();
  await expect(confirm).toBeHidden();

  giveUp();
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText('Failed to confirm shift');
  await picture('not-confirmed');
  await alert.getByRole('button', { name: 'OK' }).click();
  await expect(confirm).toBeVisible();
  expect((await nextShiftOf(backend, 'milo@sentrova.test')).confirmation).toBeNull();

  await context.setOffline(false);
  await page.unroute('**/shift-confirm');
  await confirm.click();
  await expect(confirm).toBeHidden();
  await expect
    .poll(async () => (await nextShiftOf(backend, 'milo@sentrova.test')).confirmation)
    .not.toBeNull();
});

async function nextShiftOf(backend: TestBackend, email: string) {
  const { data: shift } = await backend
    .serviceClient()
    .from('shifts')
    .select('bubble_id, confirmation, events(event_name)')
    .eq('provider', await legacyIdOf(backend, email))
    .gt('shift_start_date', new Date().toISOString())
    .order('shift_start_date')
    .limit(1)
    .single<{ bubble_id: string; confirmation: string | null; events: { event_name: string } }>()
    .throwOnError();
  return { id: shift.bubble_id, confirmation: shift.confirmation, event: shift.events.event_name };
}
