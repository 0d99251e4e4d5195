/*
 * Checks that approving many hours at once reports the entry it had to refuse. The helper moves
 * the rows to today through the service client and returns a reader for those still waiting. The
 * test calls that reader before and after its work in the page, so the numbers it expects on the
 * buttons come from the database.
 */
import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { button } from './person';

/**
 * Dates all of Uma's hours today: on a Monday some of them would be in the week before. Returns a function that reads those
 * that wait for a reviewer.
 */
async function umasHours(backend: TestBackend) {
  const service = backend.serviceClient();
  const uma = service.from('users').select('auth_user_id').eq('first_name', 'Uma');
  // Timesheets refer to their contractor by this id, so the name has to be looked up first.
  // single() fails if the first name isn't unique.
  const { auth_user_id: contractor } = (await uma.single<{ auth_user_id: string }>().throwOnError()).data;
  const today = { timesheet_date: new Date().toISOString() };
  await service.from('timesheets').update(today).eq('contractor', contractor).throwOnError();
  return async () => {
    const hours = service.from('timesheets').select('id, task, time_end').eq('contractor', contractor);
    return (await hours.in('status', ['Pending', 'Submitted']).throwOnError()).data;
  };
}

test("Sofia rejects one of Uma's entries and approves the rest: she is told which one was refused", async ({
  backend,
  openAppAs,
  picture,
}) => {
  const pending = await umasHours(backend);
  const before = await pending();
  const page = await openAppAs('sofia@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Timesheet Review/).click();
  await expect(button(page, new RegExp(`^Approve ${before.length} ·`))).toBeVisible();
  await picture('timesheet-review');

  // The test id of a row is the id of its timesheet, which picks out this entry even if others
  // look alike.
  const loadIn = page.getByTestId(before.find(({ task }) => task === 'Load In')!.id);
  await loadIn.getByRole('button', { name: 'Reject' }).click();
  await page.getByRole('radio', { name: /Duplicate entry/ }).click();
  await picture('timesheet-reject');
  await button(page, 'Send rejection').click();
  await expect(loadIn).toContainText('Duplicate entry');

  // The rejected entry no longer waits: if there were 5 before, the button must now offer 4.
  const left = before.length - 1;
  await button(page, new RegExp(`^Approve ${left} ·`)).click();
  await picture('timesheet-approve-all');
  await button(page, /^Approve all ·/).click();
  const alert = page.getByRole('alertdialog');
  await expect(alert).toContainText(`1 of ${left} not approved`);
  // The s flag lets the dot match line breaks too, so the reason and the entry may stand on
  // different lines.
  await expect(alert).toContainText(/no end time.*Shift · /s);
  await picture('timesheet-refused');
  await alert.getByRole('button', { name: 'OK' }).click();
  await expect(button(page, 'Approve 1 · —')).toBeVisible();
  // Only the entry without an end time may be left.
  expect(await pending()).toEqual([expect.objectContaining({ time_end: null })]);
});
