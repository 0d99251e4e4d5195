import type { Page } from '@playwright/test';

import { SIGNATURE_LEGAL_TEXT } from '../src/api/charts/rules/signatureTexts';
import { chartIdOf } from '../src/testing/charts';

import { expect, test } from './journey';
import { answer, button, drawSignature, seeSheet, shown } from './person';

test('a refusal completes only with the patient’s signature under the refusal and a witness', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const chartId = await chartIdOf(backend, 'Jordan Dale');
  const consent = {
    sig_type: 'patient',
    signature_data: 'M 0 0 L 9 9',
    statement: SIGNATURE_LEGAL_TEXT.patientConsent,
  };
  await backend
    .serviceClient()
    .from('chart_signatures')
    .insert({ chart_id: chartId, ...consent })
    .throwOnError();

  const page = await openAppAs('owen@sentrova.test');
  await button(page, /Heat exhaustion/).click();
  await page.getByRole('tab', { name: 'Actions' }).click();
  await button(page, /^Patient Disposition/).click();
  await expect(button(page, /^Refused Medical Attention/)).toBeVisible();
  await picture('disposition-picker');
  await button(page, /^Refused Medical Attention/).click();
  await answer(page, 'I acknowledge and want to proceed');
  await page
    .getByRole('textbox', { name: 'Care Suggested' })
    .fill('Fluids, and two hours of rest in the tent.');
  await expect(button(page, 'Set Disposition')).toBeDisabled();
  await page.getByRole('textbox', { name: 'Reason for Refusal' }).fill('Wants to see the last act.');
  await picture('refusal');
  await button(page, 'Set Disposition').click();

  await seeMissing(page, [/^Patient signature required/, /^Witness signature required/]);
  await button(page, /^Patient Signature/).click();
  await expect(shown(page, SIGNATURE_LEGAL_TEXT.patientRefusal)).toBeVisible();
  await signWithFinger(page);
  await seeMissing(page, [/^Witness signature required/]);
  await button(page, /^Witness Signature/).click();
  await signWithFinger(page);

  await button(page, 'Complete Chart').click();
  await seeSheet(page, 'Complete Chart');
  await picture('refusal-complete');
  await button(page, 'Complete Chart').last().click();
  await expect(async () => {
    const { data } = await backend.serviceClient().from('charts').select().eq('id', chartId).single();
    expect(data).toMatchObject({ disposition: 'Refused Care', chart_status: 'completed' });
  }).toPass();
});

async function seeMissing(page: Page, reasons: RegExp[]): Promise<void> {
  await button(page, 'Complete Chart').click();
  for (const reason of reasons) await expect(page.getByText(reason)).toBeVisible();
  await expect(page.getByText(/signature required/)).toHaveCount(reasons.length);
  await expect(button(page, 'Complete Chart').last()).toBeDisabled();
  await button(page, 'Close').click();
}

async function signWithFinger(page: Page): Promise<void> {
  await button(page, /tap to sign$/).click();
  await drawSignature(page);
  await button(page, 'Save Signature').click();
}
