/*
 * Follows one admin timesheet from its start to its rejection, with worker and reviewer signed in
 * side by side. Neither page is reloaded, so whatever one of them does has to reach the other by
 * itself. The entry may enter the review queue only after it has ended.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, shown } from './person';

test('office work that Maya times reaches Sofia by itself, and so does the rejection Maya', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  // Triples the time limit of this test.
  test.slow();
  const maya = await openAppAs('maya@sentrova.test');
  await tap(maya, /^Shifts/);
  await tap(maya, /^Start Admin Timesheet/);
  // A tap on a row that is still rising would miss it.
  await expect(maya.getByRole('button', { name: 'Start Load In timesheet' })).toBeInViewport();
  await picture('start-admin-timesheet');
  await tap(maya, 'Start Administrative Tasks timesheet');
  // The tab and its first section are both called "Resources".
  await expect(maya.getByRole('heading', { name: 'Resources' }).first()).toBeVisible();
  await tap(maya, 'Dashboard');
  await tap(maya, /^Active admin timesheet: Administrative Tasks/);
  await tap(maya, /^Add notes/);
  await maya.getByRole('textbox', { name: 'Notes' }).fill('Sorted the permits');
  await tap(maya, 'Save');

  // This window is high enough to show a whole queue.
  const sofia = await openBeside('sofia@sentrova.test', { viewport: { width: 820, height: 4000 } });
  await tap(sofia, 'Resources');
  await tap(sofia, /^Timesheet Review/);
  // A locator searches anew at each use, so the same one finds nothing now and the entry later.
  const inQueue = sofia.getByRole('button', { name: /^Administrative Tasks/ });
  await expect(shown(sofia, 'Maya Torres')).toBeVisible();
  // A count of zero also holds for a queue that hasn't loaded, which is why the wait for a name
  // comes first.
  await expect(inQueue).toHaveCount(0);

  await expect(maya.getByText('Sorted the permits')).toBeVisible();
  await picture('admin-timesheet');
  await tap(maya, 'End admin timesheet');
  await answer(maya, 'End');
  await maya.getByRole('button', { name: /^View Administrative Tasks/ }).click();

  // The click waits until the ended entry has arrived.
  await inQueue.click();
  await tap(sofia, 'Reject');
  await sofia.getByText('Wrong activity type').click();
  await tap(sofia, 'Send rejection');
  await expect(maya.getByText('Wrong activity type', { exact: true })).toBeVisible();
  await expect(maya.getByRole('button', { name: 'Resubmit' })).toBeVisible();
});

/**
 * A string has to match the whole name, while a pattern follows its own rules. The 20 seconds
 * leave room for changes that come from the other page.
 */
const tap = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click({ timeout: 20_000 });
