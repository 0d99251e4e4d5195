import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { BACK_END, expect, test } from './journey';
import { answer, button, legacyIdOf, shown } from './person';

const SOFIA = 'sofia@sentrova.test';
const MARCUS = 'marcus@sentrova.test';

async function openTool(page: Page, tile: RegExp) {
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, tile).click();
}

const goBack = (page: Page) => button(page, 'Back').filter({ visible: true }).last().click();

/** Leaves this many identical shifts as the only open ones. Maya and Hana have asked for them. */
async function askForPool(backend: TestBackend, openings: number) {
  const service = backend.serviceClient();
  for (const table of ['shift_interest', 'availability_blocks']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  await service.from('shifts').update({ status: 'Cancelled' }).eq('status', 'Open').throwOnError();
  const { data: pool } = await service
    .from('shifts')
    .update({ status: 'Open', provider: null })
    .in('bubble_id', await poolIds(backend, openings))
    .select('id')
    .throwOnError();
  for (const email of ['maya@sentrova.test', 'hana@sentrova.test']) {
    const person = await backend.signedIn(email);
    await person.rpc('express_interest_group', { p_shift_ids: pool.map(({ id }) => id) }).throwOnError();
  }
}

async function poolIds(backend: TestBackend, openings: number): Promise<string[]> {
  const { data } = await backend
    .serviceClient()
    .from('shifts')
    .select('bubble_id')
    .like('bubble_id', 'demo_%_open_pool_%')
    .order('bubble_id')
    .throwOnError();
  return data.slice(0, openings).map(({ bubble_id }) => bubble_id);
}

test('of two who assign the last opening one wins, and one notice tells the provider', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  await askForPool(backend, 1);
  const sofia = await openAppAs(SOFIA);
  await openTool(sofia, /^Pending Approvals/);
  const marcus = await openBeside(MARCUS);
  await openTool(marcus, /^Pending Approvals/);

  const hana = sofia.getByRole('checkbox', { name: /Hana Wells/ });
  await expect(hana).toContainText('this wk');
  await hana.click();
  await picture('pending-approvals');
  await sofia.getByRole('tab', { name: /^Trade Requests/ }).click();
  await expect(hana).toBeHidden();
  await sofia.getByRole('tab', { name: /^Open Bids/ }).click();
  await expect(hana).toBeChecked();
  await marcus.getByRole('checkbox', { name: /Maya Torres/ }).click();
  await marcus.route('**/rpc/assign_shift_group_users_tx', (route) =>
    setTimeout(() => void route.continue(), 1500),
  );
  for (const page of [marcus, sofia]) {
    await button(page, 'Assign Selected (1)').click();
    await expect(page.getByRole('alertdialog')).toContainText("isn't authorized in");
  }
  for (const page of [marcus, sofia]) await answer(page, 'Assign anyway');
  await expect(sofia.getByRole('alertdialog')).toContainText('Hana Wells has been assigned to');
  await answer(sofia, 'OK');
  await expect(marcus.getByRole('alertdialog')).toContainText('Assignment failed');
  await answer(marcus, 'OK');
  for (const page of [sofia, marcus]) await expect(shown(page, 'All clear')).toBeVisible();

  const hanasPhone = await backend.signedIn('hana@sentrova.test');
  const { data: notices } = await hanasPhone
    .from('app_notifications')
    .select('title')
    .eq('data->>type', 'shift_assigned')
    .gte('created_at', new Date(Date.now() - 60_000).toISOString())
    .throwOnError();
  expect(notices).toHaveLength(1);
});

test('who covers a colleague has the shift once it is approved', async ({ backend, openAppAs, picture }) => {
  const sofia = await openAppAs(SOFIA);
  await openTool(sofia, /^Pending Approvals/);
  await sofia.getByRole('tab', { name: /^Trade Requests/ }).click();
  await expect(shown(sofia, 'Marcus Hale')).toBeVisible();
  await picture('trade-requests');
  await button(sofia, 'Approve').click();
  await answer(sofia, 'Assign anyway');
  await expect(sofia.getByRole('alertdialog')).toContainText('Marcus Hale has been assigned to this shift.');
  await answer(sofia, 'OK');
  await expect(shown(sofia, 'No pending trade requests.')).toBeVisible();

  const { data } = await backend
    .serviceClient()
    .from('shift_trade_requests')
    .select('shift, status')
    .eq('request_type', 'coverage')
    .single()
    .throwOnError();
  const { data: shift } = await backend
    .serviceClient()
    .from('shifts')
    .select('provider')
    .eq('bubble_id', data.shift)
    .single()
    .throwOnError();
  expect([data.status, shift.provider]).toEqual(['approved', await legacyIdOf(backend, MARCUS)]);
});

test('the board marks who is late until they check in, and counts a new patient', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const service = backend.serviceClient();
  const { data: shift } = await service
    .from('shifts')
    .select('id, bubble_id, event, shift_start_date, events(event_name)')
    .eq('provider', await legacyIdOf(backend, 'maya@sentrova.test'))
    // A shift that has just begun may also be Maya's next one.
    .gt('shift_end_date', new Date().toISOString())
    .is('clock_in', null)
    .order('shift_start_date')
    .limit(1)
    .returns<{ id: string; bubble_id: string; event: string; events: { event_name: string } }[]>()
    .single()
    .throwOnError();
  const start = new Date(Date.now() - 60_000).toISOString();
  await service.from('shifts').update({ shift_start_date: start }).eq('id', shift.id).throwOnError();

  const sofia = await openAppAs(SOFIA);
  await openTool(sofia, /^Active and Upcoming/);
  const row = button(sofia, /^Maya Torres.*LATE/s).first();
  await expect(row).toBeVisible();
  await picture('active-shifts');

  const patients = button(sofia, /^Patients: \d+ in all/).first();
  const before = Number(/\d+/.exec((await patients.getAttribute('aria-label'))!)![0]);
  const now = new Date().toISOString();
  await service.from('shifts').update({ clock_in: now }).eq('id', shift.id).throwOnError();
  await expect(row).toBeHidden();

  const { data: chart } = await service
    .from('charts')
    .select('*')
    .eq('reference_event', shift.event)
    .limit(1)
    .single();
  const { id: _, bubble_id: __, slug: ___, ...copy } = chart;
  await service
    .from('charts')
    .insert({ ...copy, bubble_id: `copy-${Date.now()}` })
    .throwOnError();
  await expect(button(sofia, new RegExp(`^Patients: ${before + 1} in all`)).first()).toBeVisible();
});

test('a state is closed once; who comes second keeps the rest of what they chose', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const sofia = await openAppAs(SOFIA);
  await openTool(sofia, /^Events Calendar/);
  await picture('events-calendar');
  const marcus = await openBeside(MARCUS);
  await openTool(marcus, /^Events Calendar/);
  for (const page of [sofia, marcus]) {
    await button(page, /^Manage capacity/).click();
    await page.getByRole('checkbox', { name: 'NY', exact: true }).click();
  }
  await marcus.getByRole('checkbox', { name: 'CT', exact: true }).click();
  await button(marcus, /^Reason \(optional\)/).click();
  const reason = marcus.getByRole('textbox', { name: 'Block reason' });
  // The sheet below is still closing, which must not take the focus from the field.
  await marcus.waitForTimeout(1500);
  await expect(reason).toBeFocused();
  await reason.fill('Two marathons');
  await button(marcus, 'Save').click();
  await expect(shown(marcus, 'Two marathons')).toBeVisible();
  await picture('block-date');

  await marcus.route('**/rest/v1/blocked_dates*', (route) =>
    route.request().method() === 'POST' ? setTimeout(() => void route.continue(), 1500) : route.continue(),
  );
  await button(marcus, 'Block 2 states').click();
  await button(sofia, 'Block 1 state').click();
  await expect(marcus.getByRole('alertdialog')).toContainText(
    'Someone else just blocked one of these states.',
  );
  await answer(marcus, 'OK');
  await expect(marcus.getByText(/by Sofia Marsh/)).toBeVisible();
  await expect(shown(marcus, 'Two marathons')).toBeVisible();
  await button(marcus, 'Block 1 state').click();
  await expect(sofia.getByText(/Two marathons/)).toBeVisible();
});

test('the keyboard keeps its place on a sheet, also when somebody else closes the state that has the focus', async ({
  backend,
  openAppAs,
}) => {
  const sofia = await openAppAs(SOFIA);
  await openTool(sofia, /^Events Calendar/);
  await button(sofia, /^Manage capacity/).click();
  const block = button(sofia, 'Select states to block');
  await sofia.getByRole('checkbox', { name: 'AL', exact: true }).click({ trial: true });
  const place = await block.boundingBox();
  const wyoming = sofia.getByRole('checkbox', { name: 'WY', exact: true });
  await wyoming.focus();
  expect(await block.boundingBox()).toEqual(place);
  // A tap presses what lies under the finger, however far the list has been scrolled.
  await wyoming.tap();
  await expect(wyoming).toBeChecked();

  const texas = sofia.getByRole('checkbox', { name: 'TX', exact: true });
  await texas.focus();
  const date = await sofia.evaluate(() => new Date().toLocaleDateString('en-CA'));
  const marcus = await backend.signedIn(MARCUS);
  await marcus.from('blocked_dates').insert({ date, state: 'TX' }).throwOnError();
  await expect(texas).toBeHidden();
  await expect(sofia.locator(':focus')).toContainText('UT');
});

test('without a network nothing reads as "all clear", and who schedules nobody gets in nowhere', async ({
  openAppAs,
  openBeside,
}) => {
  const sofia = await openAppAs(SOFIA);
  await button(sofia, 'Resources').click();
  await button(sofia, /^Scheduling/).click();
  await sofia.route(BACK_END, (route) => route.abort());
  for (const tile of [/^Pending Approvals/, /^Recently Active/, /^Events Calendar/]) {
    await button(sofia, tile).click();
    await expect(
      button(sofia, /^Try again/i)
        .filter({ visible: true })
        .first(),
    ).toBeVisible();
    await goBack(sofia);
  }

  const dario = await openBeside('dario@sentrova.test');
  await dario.evaluate(() => history.pushState(null, '', '/'));
  await button(dario, 'Resources').click();
  await expect(button(dario, /^Scheduling/)).toBeHidden();
});
