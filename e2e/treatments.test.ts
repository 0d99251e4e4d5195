/*
 * Documents a dose of morphine whose IV access doesn't exist yet, going from the medication form
 * into the IV form and back. What is picked in one form has to show up in the other, then in the
 * list of treatments and in the details of the case. Saving the medication also leads to a
 * question about ETCO₂.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, shown } from './person';

async function openTreatments(page: Page): Promise<void> {
  await button(page, /Heat exhaustion/).click();
  await page.getByRole('tab', { name: 'Treatments' }).click();
}

/**
 * Exact, because '4 mg' would otherwise match a name like '14 mg' too.
 */
const choose = (page: Page, name: string) => page.getByRole('radio', { name, exact: true }).click();

test('morphine goes through an IV that is placed on the way, and ETCO₂ is asked for', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  await openTreatments(page);
  await button(page, 'Add treatment').click();
  await picture('treatment-types');
  // Without a pause, the next tap would count as the second half of a double tap.
  await page.waitForTimeout(400);
  await button(page, 'Medication').last().click();

  await button(page, /^Medication/).click();
  await page.getByRole('searchbox', { name: 'Search by name...' }).fill('morph');
  await button(page, /^Morphine/).click();
  await button(page, /^Dose/).click();
  await choose(page, '4 mg');
  await picture('dosage-picker');
  await button(page, 'Confirm').click();
  await button(page, /^Route/).click();
  await choose(page, 'IV');
  // Leaves the medication half filled in. Its drug, dose and route must still be there when the IV
  // is saved.
  await button(page, 'Document New IV Access').click();

  await choose(page, '18g');
  await button(page, 'Select on Body Map').click();
  await picture('body-map');
  const map = page.getByRole('dialog');
  // boundingBox() gives null for an element that isn't visible, and the comparison below needs
  // both boxes. x grows to the right, so the larger one is further right on the screen.
  const leftElbow = (await map.getByRole('button', { name: 'Left Elbow' }).boundingBox())!;
  const rightElbow = (await map.getByRole('button', { name: 'Right Elbow' }).boundingBox())!;
  expect(leftElbow.x, 'who faces a patient has their left at the right').toBeGreaterThan(rightElbow.x);
  await map.getByRole('button', { name: 'Left Elbow' }).click();
  await button(page, 'Left AC (antecubital)').click();
  await expect(shown(page, 'Selected: Left AC (antecubital)')).toBeVisible();
  // Saves the IV alone. The medication form is back after this, and the same button there saves
  // the morphine.
  await button(page, 'Save Treatment').click();

  // Picks the access that was just documented, which ties the dose to it.
  await button(page, /^Left AC \(antecubital\)/).click();
  await expect(shown(page, 'Morphine 4 mg via IV')).toBeVisible();
  await picture('treatment-form');
  await button(page, 'Save Treatment').click();
  await answer(page, 'Add ETCO₂ Now');
  await expect(button(page, /ETCO₂/)).toBeVisible();
  await button(page, 'Back').last().click();

  // The dose names its access, and the access is also listed as a treatment of its own.
  await expect(button(page, /Morphine 4 mg via IV.*Via 18g Left AC \(antecubital\)/)).toBeVisible();
  await expect(button(page, /18g gauge — Left AC \(antecubital\)/)).toBeVisible();
  await picture('treatments');
  await page.getByRole('tab', { name: 'Details' }).click();
  await expect(page.getByText(/Morphine 4 mg IV at/)).toBeVisible();
});
