import type { Page } from '@playwright/test';

import { BACK_END, expect, test } from './journey';
import { answer, button, loseAnswer, shown, unlock } from './person';

const SOFIA = 'sofia@sentrova.test';
const MARCUS = 'marcus@sentrova.test';
const TABLET = { viewport: { width: 1180, height: 820 } };

async function openHub(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^Project Hub/).click();
  await expect(shown(page, 'Regional Robotics Finals')).toBeVisible();
}

test('a request whose answer got lost is one project, and the office sees and works on it', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const sofia = await openAppAs(SOFIA);
  await openHub(sofia);
  await picture('project-hub');
  const marcus = await openBeside(MARCUS, TABLET);
  await openHub(marcus);

  await sofia.getByRole('button', { name: 'New', exact: true }).click();
  await sofia.getByRole('textbox', { name: 'Project / Event Name *' }).fill('Harvest Moon Fair');
  await button(sofia, 'Add Date').click();
  await picture('new-request');
  await loseAnswer(sofia, '**/rpc/file_project_request');
  await button(sofia, 'Submit Request').click();
  await answer(sofia, 'View Project');
  await expect(shown(sofia, 'Request Dates & Details')).toBeVisible();

  await expect(marcus.getByText('Harvest Moon Fair')).toHaveCount(1);
  await marcus.getByText('Harvest Moon Fair').click();
  await button(marcus, /^Project Status/).click();
  await marcus.getByRole('radio', { name: 'Confirmed' }).click();
  // Marcus can write a note only when the list of choices has closed.
  await expect(marcus.getByRole('radio', { name: 'Confirmed' })).toBeHidden();
  await marcus.getByRole('textbox', { name: 'Add a note...' }).fill('They want two tents.');
  await button(marcus, 'Add note').click();
  await expect(shown(sofia, 'They want two tents.')).toBeVisible();
  await expect(shown(sofia, 'Marcus Hale')).toBeVisible();
  await expect(shown(sofia, 'Project status changed to "Confirmed"')).toBeVisible();
  await picture('project');
});

test('of two who accept an appointment one has it, and notes written without a network arrive', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const ada = await openAppAs('ada@sentrova.test');
  const elena = await openBeside('elena@sentrova.test');
  const marcus = await openBeside(MARCUS);
  for (const page of [ada, elena, marcus]) {
    await button(page, /^Shifts/).click();
    await button(page, /^Open Shifts/).click();
    await expect(shown(page, 'Ivo Marchetti')).toBeVisible();
  }
  await picture('open-appointments');
  await elena.route('**/rpc/get_hviv_appointments', (route) => route.abort());
  await button(ada, 'Accept Appointment').last().click();
  await answer(ada, 'Accept');
  await expect(shown(ada, 'Ivo Marchetti')).toBeHidden();
  await expect(shown(marcus, 'Ivo Marchetti')).toBeHidden();
  await button(elena, 'Accept Appointment').last().click();
  await answer(elena, 'Accept');
  await expect(elena.getByRole('alertdialog')).toContainText('Somebody else has already accepted');
  await elena.unroute('**/rpc/get_hviv_appointments');

  await button(marcus, 'Back').click();
  await button(marcus, /^My Upcoming Shifts/).click();
  await shown(marcus, 'Clara Voss').click();
  const notes = marcus.getByRole('textbox', { name: 'Clinical Notes' });
  await expect(notes).toBeVisible();
  await marcus.route(BACK_END, (route) => route.abort());
  await notes.fill('500 ml given, no complaints.');
  await expect(marcus.getByText(/^Saved on this phone/)).toBeVisible();
  await marcus.unroute(BACK_END);
  await marcus.reload();
  await unlock(marcus);
  const stored = () =>
    backend.serviceClient().from('hviv_appointments').select('id').like('notes', '500 ml given%');
  await expect.poll(async () => (await stored()).data).toHaveLength(1);
});
