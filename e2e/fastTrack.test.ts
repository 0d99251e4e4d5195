import { runningShiftOf } from './atWork';
import { expect, test } from './journey';
import { answer, button, loseAnswer, shown, signIn } from './person';

test('a blister is charted with a few taps and stands under “Completed”', async ({
  backend,
  openApp,
  picture,
}) => {
  const page = await openApp({ path: `/shift/${await runningShiftOf(backend, 'owen@sentrova.test')}` });
  await signIn(page, 'owen@sentrova.test');
  await button(page, 'Add Patient').click();
  await button(page, /^Fast Track/).click();
  await picture('fast-track');

  await page.getByRole('radio', { name: 'Blister' }).click();
  await page.getByRole('checkbox', { name: 'Blister Care' }).click();
  await button(page, /^More/).click();
  await page.getByRole('checkbox', { name: 'Sunscreen' }).click();
  await button(page, 'Done').click();
  await page.getByRole('checkbox', { name: 'OTC Medication' }).click();
  await page.getByRole('radio', { name: /^NKDA/ }).click();
  await page.getByRole('textbox', { name: 'OTC Medication' }).fill('ibu');
  await button(page, /^Ibuprofen/).click();
  await picture('fast-track-filled');

  // The answers get lost on the way. Before the app reports a failure, it looks whether the chart was created.
  await loseAnswer(page, '**/rpc/create_fast_track_chart', 3);
  await button(page, 'Create Chart').click();
  await answer(page, 'Create');

  await expect(shown(page, 'Unknown Guest')).toBeVisible();
  await page.getByRole('tab', { name: 'Treatments' }).click();
  await expect(shown(page, 'Blister Care')).toBeVisible();
  await expect(page.getByText(/Ibuprofen/).first()).toBeVisible();
  await expect(shown(page, 'No known allergies')).toBeVisible();
  await button(page, 'Back').last().click();
  await button(page, 'Patient Charts').click();
  await page.getByRole('tab', { name: /Completed/ }).click();
  await expect(button(page, /Unknown Guest/)).toHaveCount(1);
  await expect(button(page, /Unknown Guest/)).toContainText('Blister');
});
