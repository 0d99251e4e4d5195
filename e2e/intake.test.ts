import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { Page } from '@playwright/test';

import { putMayaToWork, sendMaya } from './atWork';
import { browserWith } from './browser';
import { fakeCamera, filmLicence } from './fakeCamera';
import { BACK_END, expect, test } from './journey';
import { answer, button, messageStoreLoaded, seeTabs, shown, unlock } from './person';

const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-licence-'));
const film = path.join(folder, 'licence.y4m');
test.use({ launchOptions: browserWith(...fakeCamera(film)) });
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** Thirty and a half years ago, so that the patient is 30 in every time zone, also as a year begins. */
const born = new Date(new Date().getFullYear() - 30, new Date().getMonth() - 6, 15);
const birthMonth = String(born.getMonth() + 1).padStart(2, '0');
const LICENCE = [
  '@',
  '\x1e\rANSI 636001100002DL00410278ZN03190008DLDCSRIVERA',
  'DACELENA',
  `DBB${birthMonth}15${born.getFullYear()}`,
  'DBC2',
  '',
].join('\n');

const choose = (page: Page, name: string | RegExp) =>
  page.getByRole('radio', { name }).filter({ visible: true }).first().click();

test.beforeEach(async ({ context }) => {
  await filmLicence(film, LICENCE);
  await context.grantPermissions(['camera']);
});

test('Maya scans a licence, walks the steps and lands on the chart', async ({
  backend,
  openAppAs,
  picture,
}) => {
  await sendMaya(backend);
  const page = await openAppAs('maya@sentrova.test');
  await openWizard(page);
  await expect(shown(page, 'Where is the patient?')).toBeVisible();
  await picture('intake-arrival');
  await choose(page, /^Field Contact/);
  await assess(page);
  await picture('intake-assessment');
  await button(page, 'Next').click();
  await button(page, 'Scan Patient ID').click();
  await expect(shown(page, 'Rivera')).toBeVisible();
  await picture('intake-demographics');
  await button(page, 'Next').click();
  await choose(page, /^NKDA/);
  await choose(page, 'Guest');
  await picture('intake-allergies');
  await button(page, 'Next').click();
  await expect(shown(page, 'Field Contact — Unit CART 1')).toBeVisible();
  await expect(shown(page, '#5 · ALLERGY')).toBeVisible();
  await picture('intake-review');
  await button(page, 'Create Chart').click();
  await expect(shown(page, '30 yr / Female')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Elena Rivera' }).first()).toBeVisible();

  // The next patient begins with an empty form, without a question about the last one.
  await button(page, 'Back').last().click();
  await button(page, 'Add Patient').click();
  await button(page, /^Full Chart/).click();
  await choose(page, /^Field Contact/);
  await expect(page.getByRole('heading', { name: 'Patient Assessment' })).toBeVisible();
  await button(page, 'Back').last().click();
  await expect(shown(page, '#5 · ALLERGY')).toBeVisible();
  await choose(page, /^Medical Tent/);
  await expect(shown(page, 'Link incident (optional)...')).toBeVisible();
  await expect(shown(page, 'How did the patient arrive?')).toBeVisible();
});

test('a patient half entered outlives the app, and a lost answer makes one chart', async ({
  backend,
  openAppAs,
}) => {
  await putMayaToWork(backend, 'Available');
  const page = await openAppAs('maya@sentrova.test');
  await openWizard(page);
  await choose(page, /^Field Contact/);
  await assess(page);
  await page.waitForFunction(
    () =>
      JSON.stringify(localStorage).includes('Headache') && JSON.stringify(localStorage).includes(' intake-'),
  );
  const isLoaded = messageStoreLoaded(page);
  await page.reload();
  await unlock(page);
  await seeTabs(page);
  await openWizard(page);
  await answer(page, 'Continue');
  await button(page, 'Next').click();
  await page.getByLabel('Estimated age in years').fill('0');
  await button(page, 'Next').click();
  await button(page, 'Next').click();

  await isLoaded;
  await page.context().setOffline(true);
  await button(page, 'Create Chart').click();
  await expect(page.getByRole('alertdialog')).toContainText("Can't reach the server");
  await answer(page, 'OK');
  await page.context().setOffline(false);

  // The server makes the chart, and its answer gets lost.
  await page.route(BACK_END, async (route) => {
    if (route.request().method() === 'POST' && route.request().url().includes('/charts')) await route.fetch();
    await route.abort();
  });
  await button(page, 'Create Chart').click();
  await expect(shown(page, 'Chart Creation Failed')).toBeVisible();
  await answer(page, 'OK');
  await page.unroute(BACK_END);
  await button(page, 'Back').last().click();
  await choose(page, 'Talent');
  await button(page, 'Next').click();
  await button(page, 'Create Chart').click();
  await expect(shown(page, '0 yr / Unknown')).toBeVisible();
  const { data: charts } = await backend
    .serviceClient()
    .from('charts')
    .select('patient_record, patient_type, patient_dob, minor')
    .eq('patient_age', '0')
    .throwOnError();
  expect(charts).toEqual([
    { patient_record: 'Unknown Talent', patient_type: 'talent', patient_dob: null, minor: true },
  ]);
});

test('the next patient comes before the last one could be sent, and neither gets lost', async ({
  backend,
  openAppAs,
}) => {
  await putMayaToWork(backend, 'Available');
  const page = await openAppAs('maya@sentrova.test');
  await openWizard(page);
  await choose(page, /^Field Contact/);
  await assess(page);
  await button(page, 'Close').click();
  await answer(page, 'Keep for later');
  await button(page, 'Add Patient').click();
  await button(page, /^Full Chart/).click();
  await answer(page, 'New Patient');
  await choose(page, /^Field Contact/);
  await choose(page, 'Injured');
  await button(page, 'Close').click();
  await answer(page, 'Discard');
  await button(page, 'Add Patient').click();
  await button(page, /^Full Chart/).click();
  await answer(page, 'Continue');
  await expect(button(page, 'Chief Complaint: Headache')).toBeVisible();
});

async function openWizard(page: Page): Promise<void> {
  await button(page, /^Current event/).click();
  await button(page, 'Add Patient').click();
  await button(page, /^Full Chart/).click();
}

async function assess(page: Page): Promise<void> {
  await choose(page, 'Sick');
  await page
    .getByRole('radiogroup', { name: 'Alert & Oriented?' })
    .getByRole('radio', { name: 'Yes' })
    .click();
  await page
    .getByRole('radiogroup', { name: 'Decisional Capacity?' })
    .getByRole('radio', { name: 'Yes' })
    .click();
  await button(page, /^Chief Complaint/).click();
  await choose(page, 'Headache');
  await expect(button(page, 'Chief Complaint: Headache')).toBeVisible();
}
