import path from 'node:path';

import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, seeSheet, shown } from './person';

const ID_CARD = path.join(__dirname, '../assets/icon.png');

/** Signs on the guardian's page. */
async function signWithFinger(page: Page): Promise<void> {
  const pad = page.getByRole('img', { name: 'Signature' });
  await pad.scrollIntoViewIfNeeded();
  const { x, y } = (await pad.boundingBox())!;
  await page.mouse.move(x + 40, y + 60);
  await page.mouse.down();
  for (let step = 1; step <= 12; step++) await page.mouse.move(x + 40 + step * 15, y + 60 + (step % 3) * 20);
  await page.mouse.up();
}

test("a minor's chart can be completed once their guardian has answered", async ({
  backend,
  openAppAs,
  context,
  picture,
}) => {
  await backend
    .serviceClient()
    .from('charts')
    .update({ disposition: 'Treated & Released' })
    .eq('patient_record', 'Lena Ortiz')
    .throwOnError();
  const maya = await openAppAs('maya@sentrova.test');
  await button(maya, /Asthma attack/).click();
  await maya.getByRole('tab', { name: 'Actions' }).click();
  await button(maya, 'Complete Chart').click();
  await expect(maya.getByText(/^Guardian authorization required \(/)).toBeVisible();
  await expect(button(maya, 'Complete Chart').last()).toBeDisabled();
  await button(maya, 'Close').click();

  await button(maya, /^Minor Authorization/).click();
  await button(maya, /^Guardian Information/).click();
  await maya.getByRole('textbox', { name: 'GUARDIAN NAME' }).fill('Maria Ortiz');
  await maya.getByRole('textbox', { name: 'PHONE NUMBER' }).fill('(212) 555-0142');
  await button(maya, 'Done').click();
  await maya.getByRole('radio', { name: 'Parent', exact: true }).click();
  await picture('guardian-form');
  await button(maya, 'Send Authorization Request').click();
  await expect(shown(maya, '(212) 555-0142')).toBeVisible();
  await picture('guardian-waiting');

  const mails = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const { link } = ((await mails.json()) as { to: string; link: string }[]).find(
    ({ to }) => to === '+12125550142',
  )!;
  const maria = await context.newPage();
  await maria.goto(link);
  await maria
    .getByRole('group', { name: /treat Lena/ })
    .getByRole('radio', { name: 'Yes' })
    .check();
  await maria
    .getByRole('group', { name: /hospital/ })
    .getByRole('radio', { name: 'No' })
    .check();
  // Her browser translates the options, and the phone loads the page anew while she takes the photo.
  await maria
    .getByRole('combobox')
    .evaluate((choice) => (choice.querySelector('option')!.textContent = 'Padre'));
  await maria.getByRole('textbox', { name: /pick Lena up/ }).fill('Her aunt Rosa, 212 555 0143');
  await maria.reload();
  await expect(maria.getByRole('combobox')).toHaveValue('Parent');
  await maria.locator('input[type=file]').setInputFiles(ID_CARD);
  await expect(maria.getByRole('img', { name: 'Your ID' })).toBeVisible();
  await signWithFinger(maria);
  await button(maria, 'Send my answer').click();
  await expect(maria.getByRole('heading', { name: /^Thank you/ })).toBeVisible();

  // The guardian's answer appears although nobody has touched Maya's phone since.
  await expect(maya.getByText(/Custody: Her aunt Rosa/)).toBeVisible();
  await answer(maya, 'OK');
  await expect(shown(maya, 'Authorization Complete')).toBeVisible();
  await expect(maya.getByRole('img', { name: "The guardian's ID" })).toBeVisible();
  await picture('guardian-answer');
  await button(maya, 'Done').click();
  await button(maya, 'Complete Chart').click();
  await seeSheet(maya, 'Complete Chart');
  await button(maya, 'Complete Chart').last().click();
  await expect(shown(maya, 'Open Charts')).toBeVisible();
  await expect(button(maya, /Asthma attack/)).toBeHidden();
});
