import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, legacyIdOf, shown, signIn } from './person';

const REASON = 'Set-up begins early at gate 2';

test.use({ permissions: ['geolocation'], geolocation: { latitude: 40.7447, longitude: -73.9485 } });

const checkedIn = (page: Page) => shown(page, 'Checked In');

async function shiftsOf(backend: TestBackend, email: string) {
  const { data } = await backend
    .serviceClient()
    .from('shifts')
    .select('id, bubble_id, status, event, clock_in, clock_out')
    .eq('provider', await legacyIdOf(backend, email))
    .gt('shift_end_date', new Date().toISOString())
    .order('shift_start_date')
    .throwOnError();
  return data;
}

test('Milo sets out and checks in early with a reason, and every screen says so', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('milo@sentrova.test');
  await button(page, 'On My Way').click();
  await picture('on-my-way');
  await page.getByRole('radio', { name: '30 min' }).click();
  // Milo turns a tablet, which lays out all cards anew.
  await page.setViewportSize({ width: 1180, height: 820 });
  await expect(button(page, 'Next shift')).toBeAttached();
  await expect(page.getByRole('radio', { name: '30 min' })).toBeChecked();
  await page.getByRole('switch', { name: /^Remind me/ }).click();
  await button(page, "I'm on my way").click();
  await expect(shown(page, '~30 min')).toBeVisible();
  await page.setViewportSize({ width: 390, height: 844 });
  await expect(page.getByText("You're on site")).toBeVisible();
  await page.getByRole('button', { name: 'Check In', exact: true }).click();

  await page.getByRole('textbox').fill(REASON);
  await picture('early-check-in');
  await button(page, 'Confirm & Check In').click();
  await expect(checkedIn(page)).toBeVisible();
  await picture('event-page');

  await page.goBack();
  await expect(button(page, /^Current event/)).toBeVisible();
  await page.getByRole('button', { name: /^Shifts/ }).click();
  await expect(checkedIn(page)).toBeVisible();
});

test('Owen wraps up: an open chart blocks until its patient is discharged', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('owen@sentrova.test');
  const [shift] = await shiftsOf(backend, 'owen@sentrova.test');
  await button(page, /^Current event|Time to check out/).click();
  await button(page, 'Check Out').click();
  await answer(page, 'Check out anyway');
  await expect(page.getByRole('alertdialog')).toContainText('Radio CH-12, Medical Bag, AED');
  await answer(page, 'Check out anyway');
  await expect(page.getByText(/charts? still in progress/)).toBeVisible();
  await picture('wrap-up');

  const discharge = { discharge_time: new Date().toISOString() };
  const charts = backend.serviceClient().from('charts');
  await charts
    .update(discharge)
    .eq('reference_event', shift!.event)
    .is('discharge_time', null)
    .throwOnError();
  await expect(page.getByText('All charts discharged')).toBeVisible();
  await button(page, /Released by|Name \(required\)/).click();
  await page.getByRole('textbox').fill('Dario Petrov');
  await button(page, 'Save').click();
  await button(page, 'Complete Wrap-Up & Check Out').click();
  await expect(page.getByRole('alertdialog')).toContainText('Checked Out');
  await answer(page, 'OK');
  const { data } = await backend
    .serviceClient()
    .from('shifts')
    .select('status, wrap_up_released_by')
    .eq('id', shift!.id)
    .single();
  expect(data).toEqual({ status: 'Completed', wrap_up_released_by: 'Dario Petrov' });
});

test('Grace is not on site for the shift that began by itself: it shows as worked no more', async ({
  backend,
  openApp,
  picture,
}) => {
  const page = await openApp();
  await signIn(page, 'grace@sentrova.test');
  await expect(page.getByRole('heading', { name: 'Your next shift started' })).toBeVisible();
  await picture('rollover');
  await button(page, /Not me/).click();
  await button(page, /Submit/).click();
  await expect(button(page, 'Resources')).toBeVisible();
  await expect(checkedIn(page)).toHaveCount(0);
  expect((await shiftsOf(backend, 'grace@sentrova.test'))[0]?.clock_in).toBeNull();
});

test('Maya loses the answer to her check-in: her reason stays, and another try checks her in once', async ({
  backend,
  openAppAs,
}) => {
  const [shift] = await shiftsOf(backend, 'maya@sentrova.test');
  const service = backend.serviceClient();
  const start = new Date(Date.now() + 40 * 60_000).toISOString();
  await service.from('shifts').update({ shift_start_date: start }).eq('id', shift!.id).throwOnError();
  // Maya confirms the new time, and sets out.
  const now = new Date().toISOString();
  await service.from('shifts').update({ confirmation: now, enroute: now }).eq('id', shift!.id).throwOnError();

  const page = await openAppAs('maya@sentrova.test');
  await button(page, 'Check In').click();
  const reason = page.getByRole('textbox');
  await reason.fill(REASON);
  await page.route('**/shift-check-in', async (route) => {
    await route.fetch();
    await route.abort('internetdisconnected');
  });
  // The app can't look either whether Maya has been checked in.
  const clock = /\/rest\/v1\/shifts\?select=clock_in/;
  await page.route(clock, (route) => route.abort('internetdisconnected'));
  await button(page, 'Confirm & Check In').click();
  await expect(page.getByText('Check-in failed. Please try again.')).toBeVisible();
  await expect(reason).toHaveValue(REASON);

  await page.unroute('**/shift-check-in');
  await page.unroute(clock);
  await button(page, 'Confirm & Check In').click();
  await expect(checkedIn(page)).toBeVisible();
  const { data } = await service.from('timesheets').select('notes').eq('source_shift', shift!.id);
  expect(data).toEqual([{ notes: `[Early check-in: ${REASON}]` }]);
});
