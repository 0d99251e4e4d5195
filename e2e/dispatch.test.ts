import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, loseAnswer, messageStoreLoaded } from './person';

const EVENT = /^Ironbridge Tip-Off/;

const button = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name }).filter({ visible: true });
const call = (page: Page, number: number) => page.getByTestId(`incident-${number}`);

async function openBoard(page: Page): Promise<void> {
  await button(page, 'Dispatch Console').click();
  await button(page, EVENT).click();
  await expect(call(page, 5)).toBeVisible();
}

async function openUnit(page: Page, callSign: string): Promise<void> {
  await page.getByRole('tab', { name: 'Units' }).click();
  await page.getByTestId(`unit-${callSign}`).click();
}

test('two dispatchers send one unit to two calls at once: one wins, the other is told, both boards agree', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const dario = await openAppAs('dario@sentrova.test');
  const marcus = await openBeside('marcus@sentrova.test');
  const pages = [dario, marcus];
  for (const page of pages) {
    await openBoard(page);
    await openUnit(page, 'BIKE 4');
  }
  await picture('dispatch-unit');

  await holdUntilAllHaveSent(pages);
  await button(dario, '#5 ALLERGY').click();
  await button(marcus, '#4 INTOX').click();
  const alerts = pages.map((page) => page.getByRole('alertdialog'));
  await expect(alerts[0]!.or(dario.getByText('Assigned', { exact: true })).first()).toBeVisible();
  await expect
    .poll(async () => (await Promise.all(alerts.map((alert) => alert.count()))).join())
    .toMatch(/^(1,0|0,1)$/);
  const loser = (await alerts[0]!.count()) === 1 ? 0 : 1;
  await expect(alerts[loser]!).toContainText('BIKE 4 was taken by another call');
  await answer(pages[loser]!, 'OK');

  const [won, lost] = loser === 0 ? [4, 5] : [5, 4];
  for (const page of pages) {
    await page.getByRole('tab', { name: 'Incidents' }).click();
    await expect(call(page, won!)).toContainText('BIKE 4');
    await expect(call(page, lost!)).not.toContainText('BIKE 4');
  }
});

test('a board without a network says so, and is right again by itself', async ({
  backend,
  context,
  openAppAs,
  page,
  picture,
}) => {
  const storeLoaded = messageStoreLoaded(page);
  await openAppAs('dario@sentrova.test');
  await openBoard(page);
  await storeLoaded;
  await context.setOffline(true);
  const notice = page.getByText(/^Not current/);
  await expect(notice.last()).toBeInViewport();
  await reportPatient(backend);
  await picture('dispatch-offline');
  await context.setOffline(false);
  await expect(call(page, 77)).toContainText('CARDIAC');
  await expect(notice).toHaveCount(0);

  await call(page, 77).click();
  const note = page.getByRole('textbox', { name: 'Add notes...' });
  await note.fill('Defibrillator is on its way');
  await note.press('Enter');
  await expect(page.getByText('NOTES: Defibrillator is on its way')).toBeVisible();
  await expect(note).toBeFocused();
  await picture('dispatch-incident');
  await page.goBack();
  await expect(call(page, 77)).toBeVisible();
  await page.goBack();
  await expect(button(page, EVENT)).toBeVisible();
});

test('a new call leads to its page, gets a unit and is closed', async ({ openAppAs }) => {
  const page = await openAppAs('dario@sentrova.test');
  await openBoard(page);
  await button(page, 'Create new incident').click();
  await page.getByRole('textbox', { name: 'CALL TYPE' }).fill('trau');
  await button(page, 'TRAUMA').click();
  // The next stop isn't the location but a chip. Typing on it presses nothing.
  await page.getByRole('textbox', { name: 'CALL TYPE' }).press('Tab');
  await page.keyboard.type('post 1\n');
  await expect(page.getByRole('textbox', { name: 'CALL TYPE' })).toHaveValue('TRAUMA');
  await page.getByRole('textbox', { name: 'LOCATION' }).fill('post 1');
  await page.getByRole('textbox', { name: 'DETAILS' }).pressSequentially('Man, 60');
  // The dispatcher turns a small tablet, and types on.
  await page.setViewportSize({ width: 960, height: 552 });
  await expect(page.getByRole('tab', { name: 'Units' })).toBeVisible();
  await page.keyboard.type(', pale');
  await page.setViewportSize({ width: 390, height: 844 });
  await loseAnswer(page, '**/rest/v1/cad_incident_logs*');
  await button(page, 'CREATE INCIDENT').click();
  await expect(page.getByText('GENERATED THIS INCIDENT.')).toBeVisible();
  await expect(page.getByText('Man, 60, pale', { exact: true })).toBeVisible();

  await button(page, 'Go back').click();
  await openUnit(page, 'MEDIC 2');
  await button(page, /^#\d+ TRAUMA$/).click();
  await page.getByRole('tab', { name: 'Incidents' }).click();
  const trauma = page.getByTestId(/^incident-/).filter({ hasText: 'TRAUMA' });
  await expect(trauma).toContainText('MEDIC 2');
  await trauma.click();
  await button(page, 'CLOSE INCIDENT').click();
  await expect(page.getByText('MEDIC 2 is still on it: Assigned.')).toBeVisible();
  await button(page, 'Close it').click();
  await expect(button(page, 'CLOSE INCIDENT')).toHaveCount(0);
  await expect(page.getByText('Completed')).toBeVisible();
  // On a tablet, the page of the closed call leaves the calls that still wait in sight.
  await page.setViewportSize({ width: 1180, height: 820 });
  await expect(call(page, 5)).toBeVisible();
  await expect(page.getByText('CLOSED THIS INCIDENT.')).toBeVisible();
  await page.getByRole('tab', { name: 'Units' }).click();
  await expect(page.getByTestId('unit-MEDIC 2')).toBeVisible();
});

/** Lets the writes about units pass only once each page has made one. */
async function holdUntilAllHaveSent(pages: Page[]): Promise<void> {
  let release = () => {};
  const allHaveSent = new Promise<void>((resolve) => (release = resolve));
  let sent = 0;
  for (const page of pages) {
    await page.route('**/rest/v1/cad_units*', async (route) => {
      if (route.request().method() === 'PATCH') {
        if (++sent === pages.length) release();
        await allHaveSent;
      }
      await route.continue();
    });
  }
}

async function reportPatient(backend: TestBackend): Promise<void> {
  const service = backend.serviceClient();
  const running = service.from('cad_incidents').select('event_id').eq('incident_num', 5);
  const { event_id } = (await running.single<{ event_id: string }>().throwOnError()).data;
  await service
    .from('cad_incidents')
    .insert({ event_id, incident_num: 77, call_type: 'CARDIAC', location: 'Gate 4', status: 'Pending' })
    .throwOnError();
}
