import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { button, legacyIdOf, shown, signIn } from './person';

test('Owen joins a patient’s care team from the event’s list, and what he finds shows there', async ({
  backend,
  openApp,
  picture,
}) => {
  const page = await openApp({ path: `/shift/${await runningShiftOfOwen(backend)}` });
  await signIn(page, 'owen@sentrova.test');
  await button(page, 'Patient Charts').click();
  const lena = button(page, /Lena Ortiz/);
  await expect(lena).toContainText('Asthma attack');
  await picture('patient-list');

  await lena.click();
  await expect(page.getByRole('dialog')).toContainText('PHI Disclosure Warning');
  await picture('care-team-gate');
  await button(page, 'I Understand, Proceed').click();
  await page.getByRole('radio', { name: 'Red' }).click();
  await expect(page.getByRole('radio', { name: 'Red' })).toBeChecked();

  await button(page, 'Back').last().click();
  await page.getByRole('tab', { name: 'My Patients' }).click();
  await expect(lena).toContainText(/red/i);
  await page.getByRole('searchbox').fill('headache');
  await expect(shown(page, 'Theo Banks')).toBeVisible();
  await expect(lena).toBeHidden();
});

async function runningShiftOfOwen(backend: TestBackend): Promise<string> {
  const { data } = await backend
    .serviceClient()
    .from('shifts')
    .select('bubble_id')
    .eq('provider', await legacyIdOf(backend, 'owen@sentrova.test'))
    .not('clock_in', 'is', null)
    .is('clock_out', null)
    .single()
    .throwOnError();
  return data.bubble_id;
}
