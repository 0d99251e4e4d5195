import type { Page } from '@playwright/test';

import { putMayaToWork, runningShiftOf } from './atWork';
import { expect, test, type Journey } from './journey';
import { answer, button, openConversation, shown } from './person';

/** Opens the app as an administrator who looks at it as this person. */
async function openAppOf(name: string, openAppAs: Journey['openAppAs']): Promise<Page> {
  const page = await openAppAs('ada@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Impersonate User/).click();
  await page.getByPlaceholder('Search users...').fill(name);
  await button(page, new RegExp(`^${name}`)).click();
  await answer(page, 'Impersonate');
  await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible();
  return page;
}

test('an administrator looks at the approvals as a scheduler, is told so there, and decides nothing for her', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppOf('Sofia Marsh', openAppAs);
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /Approvals/).click();

  await expect(shown(page, 'Viewing as Sofia Marsh (Level 5)')).toBeVisible();
  await shown(page, 'Hana Wells').click();
  await button(page, 'Assign Selected (1)').click();
  await answer(page, 'Assign anyway');
  await expect(page.getByText(/You are viewing as somebody else/)).toBeVisible();
  await answer(page, 'OK');
  await picture('viewing-approvals');

  await button(page, 'Exit impersonation').click();
  await expect(page.getByText(/^Hi Ada/)).toBeVisible();
  await expect(page.getByText(/^Viewing as/)).toBeHidden();
});

test('what an administrator types into a chart while they look on never gets there, also not in their own name', async ({
  backend,
  openAppAs,
}) => {
  const page = await openAppOf('Maya Torres', openAppAs);
  await button(page, /Heat exhaustion/).click();
  await button(page, /^Intake Notes/).click();
  await page.getByRole('textbox', { name: 'Intake Notes' }).pressSequentially('Only tried.');
  await expect(page.getByText(/You are viewing as somebody else/).first()).toBeVisible();
  await button(page, 'Back').last().click();
  await button(page, 'Exit impersonation').click();
  await expect(page.getByText(/^Hi Ada/)).toBeVisible();
  // In this time, the app would send the note if it had kept it.
  await page.waitForTimeout(3_000);
  const charts = backend.serviceClient().from('charts');
  const { data: written } = await charts.select('id').ilike('intake_notes', '%Only tried%').throwOnError();
  expect(written).toEqual([]);
});

test('an administrator reads a conversation as somebody else, and can write nothing there', async ({
  backend,
  openAppAs,
}) => {
  // Maya forgot to check out. Only she can say whether she still works.
  await putMayaToWork(backend, 'Available');
  const [begun, ended] = [9, 1].map((hours) => new Date(Date.now() - hours * 3_600_000).toISOString());
  await backend
    .serviceClient()
    .from('shifts')
    .update({ shift_start_date: begun, clock_in: begun, shift_end_date: ended, last_nudged_at: ended })
    .eq('bubble_id', await runningShiftOf(backend, 'maya@sentrova.test'))
    .throwOnError();
  const page = await openAppOf('Maya Torres', openAppAs);
  await openConversation(page, 'Dario Petrov');
  await expect(page.getByText(/You are viewing as somebody else/)).toBeVisible();
  await expect(page.getByPlaceholder(/^Message /)).toBeHidden();
});
