/*
 * Plays managers, a new contractor and a user without staff rights against one back end, and
 * checks the same rules in the app and directly at the server. The browser pages come from the
 * fixtures, while `backend` gives clients that skip the app. `openStaff` leads to the list, and
 * `mailsTo` reads what the back end has sent. Where two people or two attempts meet, the order of
 * the steps is the point of the test: forms are opened before the other side saves, and answers
 * are lost before the retry.
 */
import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, legacyIdOf, loseAnswer, seeTabs, shown, unlock } from './person';

const MARCUS = 'marcus@sentrova.test';
const RUBEN = 'ruben@sentrova.test';

/**
 * Starts from a page that shows the "Resources" button. Without `person` the overview stays as it
 * opened, which the first test needs to read the "Needs Attention" count.
 */
async function openStaff(page: import('@playwright/test').Page, person?: string) {
  await button(page, 'Resources').click();
  await button(page, /^Manage Users/).click();
  if (!person) return;
  await page.getByRole('searchbox', { name: 'Search by name...' }).fill(person);
}

async function mailsTo(backend: TestBackend, address: string) {
  const sent = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  return ((await sent.json()) as { to: string; link: string }[]).filter(({ to }) => to === address);
}

test('two managers correct Grace at once, and neither gets past the rules', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const marcus = await openAppAs(MARCUS);
  await openStaff(marcus);
  await expect(button(marcus, /Needs Attention/)).toContainText('2');
  await picture('staff');
  await button(marcus, /Needs Attention/).click();
  await expect(button(marcus, /^Grace Lin/)).toContainText('Review');
  await button(marcus, 'Show filters').click();
  await picture('staff-list');
  await marcus.getByRole('searchbox', { name: 'Search by name...' }).fill('212 555 0103');
  await button(marcus, /^Grace Lin/).click();
  await expect(shown(marcus, 'Registered Nurse')).toBeVisible();
  await picture('staff-member');
  await button(marcus, 'Edit User Details').click();
  await marcus.getByRole('textbox', { name: 'Phone' }).fill('646 555 0199');
  await picture('staff-edit');

  // Ruben opens Grace while Marcus's form already holds a new phone number that isn't saved.
  // Marcus's form therefore still has her old role when Ruben's change is stored.
  const ruben = await openBeside(RUBEN);
  await openStaff(ruben, 'Grace');
  await button(ruben, /^Grace Lin/).click();
  await button(ruben, 'Edit User Details').click();
  await ruben.getByRole('tab', { name: 'Training' }).click();
  await button(ruben, /^Primary Role/).click();
  await ruben.getByRole('radio', { name: 'Nurse Practitioner' }).click();
  await button(ruben, 'Save Changes').click();
  await answer(ruben, 'OK');
  // Marcus saves last, from a form older than Ruben's change. Both results must survive: his
  // number, shown as "(646) 555-0199", and Ruben's "Nurse Practitioner". A save that wrote back
  // the whole form would restore the old role.
  await button(marcus, 'Save Changes').click();
  await answer(marcus, 'OK');
  await expect(shown(marcus, '(646) 555-0199')).toBeVisible();
  await expect(shown(marcus, 'Nurse Practitioner · Halvoric')).toBeVisible();

  // Marcus's own rights and those of people above him are locked, and the server refuses changes to them too.
  await button(marcus, 'Back').filter({ visible: true }).click();
  await marcus.getByRole('searchbox', { name: 'Search by name...' }).fill('Ada');
  await button(marcus, /^Ada Novak/).click();
  await button(marcus, 'Edit User Details').click();
  await marcus.getByRole('tab', { name: 'Access' }).click();
  await expect(button(marcus, /^Status/)).toBeDisabled();
  await expect(marcus.getByRole('checkbox', { name: 'Can access payroll' })).toBeDisabled();
  await picture('staff-access');
  // Disabled controls prove nothing about the server, so the same changes are sent with Marcus's
  // own session, past the app.
  const client = await backend.signedIn(MARCUS);
  // One case for each lock: the status of Ada, who stands above him, and his own payroll right.
  for (const [person, change] of [
    ['ada@sentrova.test', { disabled: true }],
    [MARCUS, { p_payroll: true }],
  ] as const) {
    const target = { p_target_bubble_id: await legacyIdOf(backend, person), p_updates: change };
    // A refused `rpc` call resolves with `error` filled instead of throwing, so the error itself
    // has to be checked.
    expect((await client.rpc('admin_update_user', target)).error).not.toBeNull();
  }
});

test('a new contractor gets one account and one mail, chooses a password and finds open shifts', async ({
  backend,
  browser,
  openAppAs,
  picture,
}) => {
  const ruben = await openAppAs(RUBEN);
  await openStaff(ruben);
  await button(ruben, 'Add contractor').click();
  await ruben.getByRole('textbox', { name: 'First name' }).fill('Tess');
  await ruben.getByRole('textbox', { name: 'Last name' }).fill('Ray');
  await ruben.getByRole('textbox', { name: 'Email' }).fill('Tess@sentrova.test');
  await button(ruben, /^Primary role/).click();
  await ruben.getByRole('radio', { name: 'EMT' }).click();
  await button(ruben, /^State/).click();
  await ruben.getByRole('radio', { name: 'New York' }).click();
  await picture('add-contractor');
  // The reload comes before anything is sent. The first name must be back in the form afterwards,
  // so a draft has to outlive the page.
  await ruben.reload();
  await unlock(ruben);
  await openStaff(ruben);
  await button(ruben, 'Add contractor').click();
  await expect(ruben.getByRole('textbox', { name: 'First name' })).toHaveValue('Tess');

  // The first press has to end in the error dialog and the second has to succeed, although the
  // server may have handled the lost requests. The count of mails further down shows whether the
  // repeats were taken as one.
  await loseAnswer(ruben, '**/functions/v1/onboard-user', 3);
  // A locator is looked up anew at each use, so this one also serves for the second press, after
  // the dialog has closed.
  const add = button(ruben, 'Add Contractor').filter({ visible: true }).last();
  await add.click();
  await expect(ruben.getByRole('alertdialog')).toContainText("Can't reach the server");
  await answer(ruben, 'OK');
  await add.click();
  await expect(ruben.getByRole('alertdialog')).toContainText('Tess Ray will get a welcome email');
  await answer(ruben, 'OK');

  const mails = await mailsTo(backend, 'tess@sentrova.test');
  // Exactly one mail, despite the repeated requests: a second one would mean that a retry had been
  // treated as a new contractor.
  expect(mails).toHaveLength(1);
  // A context of its own shares no storage or cookies with Ruben, as on the contractor's own
  // phone. The test closes it itself at the end, because it was made here and not by a fixture.
  const tess = await (await browser.newContext()).newPage();
  // Runs before the page's own scripts, so the flag is already there when the app starts for the
  // first time.
  await tess.addInitScript(() => localStorage.setItem('sentrova_onboarding_completed', 'true'));
  await tess.goto(mails[0]!.link);
  await tess.getByRole('textbox', { name: 'New Password' }).fill('first-shift');
  await tess.getByRole('textbox', { name: 'Confirm Password' }).fill('first-shift');
  await button(tess, 'Set Password & Sign In').click();
  await seeTabs(tess);
  await button(tess, /^Shifts/).click();
  await button(tess, /^Open Shifts/).click();
  await expect(shown(tess, '2 openings')).toBeVisible();
  await tess.context().close();
});

test('who manages nobody finds no way to the staff list, and learns no home address', async ({
  backend,
  openAppAs,
}) => {
  const owen = await openAppAs('owen@sentrova.test');
  await button(owen, 'Resources').click();
  await expect(button(owen, /^In-Service/)).toBeVisible();
  await expect(button(owen, /^Manage Users/)).toBeHidden();
  // Grace gets an address first. Otherwise the null that Owen reads below could simply mean that
  // none was stored.
  await backend.serviceClient().from('users').update({ home_address: '1 Elm St' }).eq('first_name', 'Grace');
  const client = await backend.signedIn('owen@sentrova.test');
  const { data } = await client
    .from('users')
    .select('home_address, sign_in_email')
    .eq('first_name', 'Grace')
    .single();
  expect(data).toEqual({ home_address: null, sign_in_email: null });
  // 42501 is PostgreSQL's code for insufficient privilege, so the call must fail for lack of
  // rights and not for some other reason.
  expect((await client.rpc('admin_search_users')).error?.code).toBe('42501');
});
