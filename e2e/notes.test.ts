import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';
import { browserWith } from './browser';
import { BACK_END, expect, test } from './journey';
import { answer, button, seeTabs, shown, unlock } from './person';

test.use({
  launchOptions: browserWith('--use-fake-ui-for-media-stream', '--use-fake-device-for-media-stream'),
});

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

/** Dictates with a finger that rests on the button for longer than a browser's long press. */
async function dictate(page: Page): Promise<void> {
  // The editor takes no taps right after it has opened.
  await expect(note(page)).toBeFocused();
  await page.waitForTimeout(400);
  const { x, y, width, height } = (await button(page, 'Hold to Dictate').boundingBox())!;
  const place = { x: x + width / 2, y: y + height / 2, button: 'left', clickCount: 1 } as const;
  // Only touches that Chromium makes from a mouse can become a long press. It doesn't answer these commands.
  const browser = await page.context().newCDPSession(page);
  const finger = (type: 'mousePressed' | 'mouseReleased') =>
    void browser.send('Input.dispatchMouseEvent', { type, ...place }).catch(() => {});
  await browser.send('Emulation.setEmitTouchEventsForMouse', { enabled: true });
  finger('mousePressed');
  await expect(button(page, /^Recording/)).toBeVisible();
  await page.waitForTimeout(1_000);
  finger('mouseReleased');
  await expect(page.getByRole('alertdialog')).toContainText('Dictation isn’t available on this server');
  await browser.send('Emulation.setEmitTouchEventsForMouse', { enabled: false });
}

test('a note that is typed without a network is there after a restart, and arrives', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  await openNotes(page);
  await dictate(page);
  await answer(page, 'Discard');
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
