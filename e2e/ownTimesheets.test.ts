import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, seeSheet } from './person';

const MAYA = 'maya@sentrova.test';
const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;

async function openShifts(page: Page) {
  await page.getByRole('button', { name: /^Shifts/ }).click();
}

/**
 * Maya's rejected hours. They begin on a full hour, and are dated today: on a Monday they would otherwise be in the week
 * before.
 */
async function rejectedHours(backend: TestBackend) {
  const start = Math.floor(Date.now() / HOUR_MS - 3) * HOUR_MS;
  const { data } = await backend
    .serviceClient()
    .from('timesheets')
    .update({
      time_start: new Date(start).toISOString(),
      time_end: new Date(start + 45 * MINUTE_MS).toISOString(),
      timesheet_date: new Date().toISOString(),
    })
    .eq('status', 'Rejected')
    .ilike('notes', 'Debrief%')
    .select('id')
    .single()
    .throwOnError();
  return { id: data.id as string, start };
}

test('Maya reads why her hours were rejected, corrects them, and Sofia approves', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const { id, start } = await rejectedHours(backend);
  const page = await openAppAs(MAYA);
  await openShifts(page);
  await button(page, /^My Timesheets/).click();
  await picture('my-timesheets');
  const entry = button(page, 'View Meetings & Debriefs timesheet entry');
  await entry.click();
  await expect(
    page.getByText('The debrief took longer than that. Please correct the end.', { exact: true }),
  ).toBeVisible();
  await picture('timesheet-rejected');

  await button(page, 'Edit Times').click();
  await picture('timesheet-times');
  await button(page, /^End/i).click();
  await button(page, 'Confirm').click();
  await page.getByLabel('Minute 50').click();
  await button(page, 'Confirm').last().click();
  await button(page, 'Save').click();
  await expect(page.getByText('50m', { exact: true }).last()).toBeVisible();

  await button(page, 'Resubmit').click();
  await page.getByRole('textbox', { name: 'Note' }).fill('The Tidewater Gala');
  await page.goBack();
  await answer(page, 'Keep editing');
  await button(page, 'Submit').click();
  await expect(entry).toContainText('Submitted');

  const sofia = await backend.signedIn('sofia@sentrova.test');
  await sofia.functions.invoke('timesheet-approve', { body: { timesheet_id: id } });
  // The approval appears without a reload.
  await expect(entry).toContainText('Approved');
  const { data } = await backend.serviceClient().from('timesheets').select('time_end, notes').eq('id', id);
  expect(data).toEqual([
    {
      time_end: new Date(start + 50 * MINUTE_MS).toISOString().replace('.000Z', '+00:00'),
      notes: expect.stringContaining('[Resubmitted: The Tidewater Gala]'),
    },
  ]);
});

test('Maya hands in forgotten hours: a pass is gone, and with the last one the way is closed', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs(MAYA);
  await openShifts(page);
  await button(page, /^Start Admin Timesheet/).click();
  await seeSheet(page, 'Start Admin Timesheet');
  await expect(page.getByText('2 of 2 passes left this week')).toBeVisible();
  await button(page, /a missed timesheet/).click();

  const submit = button(page, 'Submit missed timesheet');
  await page.getByRole('textbox', { name: 'Explanation' }).fill('I filled the open shifts. '.repeat(5));
  await expect(submit).toBeDisabled();
  await button(page, /^Category/i).click();
  await page.getByRole('button', { name: 'Load In', exact: true }).click();
  await picture('missed-timesheet');
  await submit.click();
  await expect(submit).toHaveCount(0);
  await button(page, /^Start Admin Timesheet/).click();
  await expect(page.getByText('1 of 2 passes left this week')).toBeVisible();
  await page.keyboard.press('Escape');

  const maya = await backend.signedIn(MAYA);
  // On this day the demo firm gives Maya no shift.
  const start = Date.now() - 7 * 24 * HOUR_MS;
  await maya
    .rpc('submit_missed_timesheet', {
      p_category: 'Load Out',
      p_time_start: new Date(start).toISOString(),
      p_time_end: new Date(start + MINUTE_MS).toISOString(),
      p_explanation: 'We took the tents down. '.repeat(5),
    })
    .throwOnError();
  await button(page, /^Start Admin Timesheet/).click();
  await expect(page.getByText('Out of passes this week. Refreshes Sunday.')).toBeVisible();
  await expect(button(page, /a missed timesheet/)).toBeDisabled();
});

test('Maya starts office work, writes what it is about and ends it: it waits among her hours', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs(MAYA);
  await openShifts(page);
  await button(page, /^Start Admin Timesheet/).click();
  await seeSheet(page, 'Start Admin Timesheet');
  await button(page, 'Start Chart Review timesheet').click();
  await page.getByRole('button', { name: 'Dashboard', exact: true }).click();
  await button(page, /^Active admin timesheet: Chart Review/).click();
  await button(page, /notes/i).click();
  await page.getByRole('textbox', { name: 'Notes' }).fill('Read through last night');
  await picture('timesheet-notes');
  await button(page, 'Save').click();
  await button(page, 'End admin timesheet').click();
  await answer(page, 'End');

  await expect(page.getByRole('heading', { name: 'My Timesheets' })).toBeVisible();
  await expect(button(page, 'View Chart Review timesheet entry').first()).toContainText('Submitted');
  await expect(page.getByText('Read through last night')).toBeVisible();
});
