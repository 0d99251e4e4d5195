import path from 'node:path';

import { chartIdOf } from '../src/testing/charts';

import { runningShiftOf } from './atWork';
import { expect, test } from './journey';
import { answer, button, seeSheet, shown, signIn, unlock } from './person';

const PHOTO = path.join(__dirname, '../assets/icon.png');

test('Owen joins a patient’s care team, documents, completes the chart and opens it again', async ({
  backend,
  openApp,
  openBeside,
  picture,
}) => {
  const page = await openApp({ path: `/shift/${await runningShiftOf(backend, 'owen@sentrova.test')}` });
  await signIn(page, 'owen@sentrova.test');
  await button(page, 'Patient Charts').click();
  const dana = button(page, /Dana Kowalski/);
  await expect(dana).toContainText('Back pain after a fall');

  await dana.click();
  await expect(page.getByRole('dialog', { name: 'PHI Disclosure Warning' })).toBeVisible();
  await picture('care-team-gate');
  await button(page, 'I Understand, Proceed').click();
  await page.getByRole('radio', { name: 'Red' }).click();
  await expect(page.getByRole('radio', { name: 'Red' })).toBeChecked();

  await page.getByRole('tab', { name: 'Actions' }).click();
  await button(page, /^Attach File/).click();
  await page.getByRole('radio', { name: 'Injury Photo' }).click();
  await button(page, 'Take Photo / Choose File').click();
  const chooser = page.waitForEvent('filechooser');
  await answer(page, 'Choose from Library');
  await (await chooser).setFiles(PHOTO);
  await expect(shown(page, 'File added to chart.')).toBeVisible();
  await answer(page, 'OK');
  await button(page, 'Complete Chart').click();
  await seeSheet(page, 'Complete Chart');
  await picture('complete-chart');
  await button(page, 'Complete Chart').last().click();

  await page.getByRole('tab', { name: 'Completed' }).click();
  await dana.click();
  await expect(shown(page, 'Chart completed')).toBeVisible();
  await picture('completed-chart');
  await button(page, 'Re-open').click();
  await answer(page, 'Re-open');
  await expect(page.getByText('Chart completed')).toBeHidden();

  await button(page, 'Back').last().click();
  await expect(dana).toBeHidden();
  await page.getByRole('tab', { name: 'My Patients' }).click();
  await expect(dana).toContainText(/red/i);
  await picture('patient-list');
  await page.getByRole('searchbox').fill('headache');
  await expect(shown(page, 'Theo Banks')).toBeVisible();
  await expect(dana).toBeHidden();

  const vera = await openBeside('vera@sentrova.test');
  await vera.goto(`${backend.url}/chart/${await chartIdOf(backend, 'Dana Kowalski')}`);
  await unlock(vera);
  await expect(shown(vera, "You can't open this chart")).toBeVisible();
  await expect(vera.getByText('Kowalski')).toHaveCount(0);
});

test('Maya asks for a deletion, Elena approves it, and the chart leaves the list', async ({
  backend,
  openApp,
  openBeside,
  picture,
}) => {
  const owen = await openApp({ path: `/shift/${await runningShiftOf(backend, 'owen@sentrova.test')}` });
  await signIn(owen, 'owen@sentrova.test');
  await button(owen, 'Patient Charts').click();
  await owen.getByRole('tab', { name: 'All' }).click();
  const priya = button(owen, /Priya Raman/);
  await expect(priya).toContainText('Left · chart still open');

  const maya = await openBeside('maya@sentrova.test');
  await button(maya, /Dehydration/).click();
  await maya.getByRole('tab', { name: 'Actions' }).click();
  await button(maya, 'Delete Chart').click();
  await answer(maya, 'Request Deletion');
  await expect(maya.getByRole('alertdialog')).toContainText('A supervisor has been notified');
  await answer(maya, 'OK');
  await expect(priya).toContainText('Deletion Pending');
  await picture('deletion-pending');

  const elena = await openBeside('elena@sentrova.test');
  await elena.goto(`${backend.url}/chart/${await chartIdOf(backend, 'Priya Raman')}`);
  await unlock(elena);
  await expect(shown(elena, 'Deletion pending approval')).toBeVisible();
  await button(elena, 'Approve').click();
  await answer(elena, 'Approve');
  await expect(priya).toBeHidden();
  await expect(button(owen, /Test Patient/)).toBeVisible();
});
