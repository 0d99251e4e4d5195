import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { legacyIdOf, shown, signIn } from './person';

test.use({ permissions: ['geolocation'], geolocation: { latitude: 40.7447, longitude: -73.9485 } });

test('Maya opens her shift by its link, and its page follows each step until she has checked in', async ({
  backend,
  openApp,
  picture,
}) => {
  const page = await openApp({ path: `/shift/${await nextShiftOfMaya(backend)}` });
  await signIn(page, 'maya@sentrova.test');
  const locked = page.getByText('Check in to unlock');
  await expect(locked).toBeVisible();
  await picture('event-page-confirmed');

  await page.getByRole('button', { name: 'On My Way' }).click();
  await page.getByRole('radio', { name: '5 min', exact: true }).click();
  await page.getByRole('button', { name: "I'm on my way" }).click();
  await expect(page.getByText('En Route').filter({ visible: true })).toBeVisible();

  await page.getByRole('button', { name: 'Check In' }).click();
  const question = page.getByRole('alertdialog');
  await expect(question).toContainText('This will start your timesheet.');
  await question.getByRole('button', { name: 'Check In' }).click();
  await expect(shown(page, 'Checked In')).toBeVisible();
  await expect(locked).toBeHidden();
  await picture('event-page-active');

  await page.getByRole('button', { name: 'Return to Dashboard' }).click();
  // Maya's unit has to get ready first.
  await expect(page.getByRole('dialog', { name: 'Ready up' })).toBeVisible();
  await expect(shown(page, 'Current event')).toBeVisible();
});

/** Maya's next shift. In the demo firm it may begin at any moment, so this sets its time. */
async function nextShiftOfMaya(backend: TestBackend): Promise<string> {
  const service = backend.serviceClient();
  const { data: next } = await service
    .from('shifts')
    .select('id, bubble_id')
    .eq('provider', await legacyIdOf(backend, 'maya@sentrova.test'))
    .gt('shift_end_date', new Date().toISOString())
    .order('shift_start_date')
    .limit(1)
    .single()
    .throwOnError();
  const start = new Date(Date.now() + 10 * 60_000).toISOString();
  await service.from('shifts').update({ shift_start_date: start }).eq('id', next.id).throwOnError();
  return next.bubble_id;
}
