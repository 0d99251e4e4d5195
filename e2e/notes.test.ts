import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';
import { BACK_END, expect, test } from './journey';
import { button, seeTabs, shown, unlock } from './person';

const HEAT = /Heat exhaustion/;

async function openNotes(page: Page): Promise<void> {
  await button(page, HEAT).click();
  await button(page, /^Intake Notes/).click();
}

const note = (page: Page) => page.getByRole('textbox', { name: 'Intake Notes' });

async function storedNotes(backend: TestBackend): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('charts')
    .select('intake_notes')
    .ilike('chief_complaint', '%heat exhaustion%')
    .eq('chart_status', 'in_progress')
    .limit(1)
    .single()
    .throwOnError();
  return data.intake_notes ?? '';
}

test('a note that is typed without a network is there after a restart, and arrives', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  await openNotes(page);
  const before = await note(page).inputValue();
  await note(page).press('End');
  await note(page).pressSequentially(' Feels better. .lungs');
  await button(page, /Clear lungs/).click();
  await expect.poll(() => storedNotes(backend)).toContain('Feels better. Lungs clear on both sides');
  await picture('note');

  await page.route(BACK_END, (request) => request.abort());
  await note(page).press('End');
  await note(page).pressSequentially(' Asks for water.');
  await expect(button(page, 'Retry')).toBeVisible();
  await picture('note-offline');
  await button(page, 'Back').last().click();
  await expect(button(page, /Intake Notes · not sent yet.*Asks for water/)).toBeVisible();
  await picture('note-not-sent');

  // In a browser, the server has to check the password that unlocks the app. Only those requests are let through.
  await page.route('**/auth/**', (request) => request.continue());
  await page.reload();
  await unlock(page);
  await seeTabs(page);
  await openNotes(page);
  await expect(note(page)).toHaveValue(/Asks for water\.$/);
  expect(await storedNotes(backend)).not.toContain('Asks for water');

  await page.unroute(BACK_END);
  await button(page, /^(Save|Saving…|Retry)$/).click();
  await expect.poll(() => storedNotes(backend)).toMatch(/Asks for water\.$/);
  expect(await storedNotes(backend)).toContain(before);
  await expect(shown(page, 'Triage Level')).toBeVisible();
});
