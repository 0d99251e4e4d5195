import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const alert = (page: Page) => page.getByRole('alertdialog');

async function openReview(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^Timesheet Review/).click();
  await expect(page.getByText('Providers', { exact: true })).toBeVisible();
}

/** Through the office work that she starts and ends like any other. */
async function workAsMaya(backend: TestBackend, notes: string) {
  const maya = await backend.signedIn('maya@sentrova.test');
  const { data: session } = await maya.auth.getUser();
  const { data: started } = await maya
    .from('timesheets')
    .insert({
      type: 'admin',
      category: 'Chart Review',
      task: 'Chart Review',
      status: 'In Progress',
      contractor: session.user!.id,
      time_start: new Date().toISOString(),
      timesheet_date: new Date().toISOString(),
    })
    .select('id')
    .single()
    .throwOnError();
  const change = (changes: object) =>
    maya.from('timesheets').update(changes).eq('id', started.id).throwOnError();
  await change({ notes });
  await change({ status: 'Submitted', time_end: new Date().toISOString() });
  return started.id as string;
}

test('Sofia sees the office work that Maya has just ended, and rejects it with a reason', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('sofia@sentrova.test');
  await openReview(page);
  await picture('timesheet-review');
  const mayasEntry = button(page, 'Chart Review view detail');
  const before = await mayasEntry.count();

  const id = await workAsMaya(backend, 'Read through last night');
  await expect(mayasEntry).toHaveCount(before + 1);

  const row = page.getByTestId(id);
  await row.getByRole('button', { name: 'Reject' }).click();
  await page.getByRole('radio', { name: /Needs revision/ }).click();
  await picture('timesheet-reject');
  await button(page, 'Send rejection').click();
  await expect(row).toContainText('Needs revision');
  await expect(row).toContainText('Rejected');

  const { data } = await backend.serviceClient().from('timesheets').select('status, notes').eq('id', id);
  expect(data).toEqual([
    { status: 'Rejected', notes: 'Read through last night\n[Rejected: Needs revision]' },
  ]);
});

test("Sofia approves Uma's whole week but for the shift without an end, which is named", async ({
  backend,
  openAppAs,
  picture,
}) => {
  const service = backend.serviceClient();
  const { data: uma } = await service
    .from('users')
    .select('auth_user_id')
    .eq('first_name', 'Uma')
    .single()
    .throwOnError();
  const pending = () =>
    service
      .from('timesheets')
      .select('time_end')
      .eq('contractor', uma.auth_user_id)
      .in('status', ['Pending', 'Submitted']);
  // On a Monday some of them would be in the week before.
  await service
    .from('timesheets')
    .update({ timesheet_date: new Date().toISOString() })
    .eq('contractor', uma.auth_user_id)
    .throwOnError();
  const count = (await pending()).data!.length;

  const page = await openAppAs('sofia@sentrova.test');
  await openReview(page);
  await button(page, new RegExp(`^Approve ${count} ·`)).click();
  await picture('timesheet-approve-all');
  await button(page, /^Approve all ·/).click();
  await expect(alert(page)).toContainText(`1 of ${count} not approved`);
  await expect(alert(page)).toContainText(/Shift · .*\n?.*no end time/s);
  await picture('timesheet-refused');
  await alert(page).getByRole('button', { name: 'OK' }).click();
  await expect(button(page, 'Approve 1 · —')).toBeVisible();
  expect((await pending()).data).toEqual([{ time_end: null }]);
});
