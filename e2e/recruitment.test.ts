import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { barriersOn } from './accessibility';
import { expect, test } from './journey';
import { answer, button, loseAnswer, seeTabs, shown } from './person';

const MARCUS = 'marcus@sentrova.test';
const RUBEN = 'ruben@sentrova.test';

const inSight = (page: Page, name: string | RegExp) => button(page, name).filter({ visible: true }).last();

async function openRecruitment(page: Page, part?: RegExp) {
  await button(page, 'Resources').click();
  await button(page, /^Recruitment/).click();
  if (part) await button(page, part).click();
}

async function openFile(page: Page, name: string) {
  await openRecruitment(page, /^Candidates/);
  await page.getByRole('searchbox', { name: 'Search name or email' }).fill(name);
  await button(page, new RegExp(`^${name}`))
    .first()
    .click();
  await expect(shown(page, 'Activity')).toBeVisible();
}

async function linkFor(backend: TestBackend, address: string): Promise<string> {
  const sent = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const mails = ((await sent.json()) as { to: string; link?: string }[]).filter(({ to }) => to === address);
  expect(mails).toHaveLength(1);
  return mails[0]!.link!;
}

test('an applicant chooses among the offered times that nobody has taken since', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const ruben = await openAppAs(RUBEN);
  await openRecruitment(ruben);
  await expect(shown(ruben, 'Total candidates')).toBeVisible();
  await picture('recruitment');
  await button(ruben, /^Candidates/).click();
  await expect(shown(ruben, '40 candidates')).toBeVisible();
  await picture('recruitment-candidates');
  await ruben.getByRole('searchbox', { name: 'Search name or email' }).fill('Amara');
  await button(ruben, /^Amara Osei/).click();
  await inSight(ruben, 'Request availability by email').click();
  const times = ruben.getByRole('checkbox');
  await times.nth(0).click();
  await times.nth(1).click();
  await picture('recruitment-offer');
  await button(ruben, 'Send availability email (2)').click();
  await expect(ruben.getByText(/^2 slots offered/)).toBeVisible();

  const marcus = await openBeside(MARCUS);
  await openFile(marcus, 'Theo Lindqvist');
  await inSight(marcus, 'Schedule directly').click();
  await marcus.getByRole('checkbox').first().click();
  // The interview is booked, but the answer gets lost.
  await loseAnswer(marcus, '**/functions/v1/recruitment-schedule-interview');
  await inSight(marcus, 'Schedule interview').click();
  await expect(inSight(marcus, 'Mark completed')).toBeVisible();

  const amara = await marcus.context().newPage();
  await amara.goto(await linkFor(backend, 'amara.osei@applicants.test'));
  await expect(amara.getByText('Eastern Time', { exact: true })).toBeVisible();
  const offered = amara.getByRole('radio');
  await expect(offered).toHaveCount(1);
  expect(await barriersOn(amara)).toEqual([]);
  await offered.click();
  await amara.getByRole('button', { name: 'Book this time' }).click();
  await expect(amara.getByRole('heading', { name: 'Your interview is booked' })).toBeVisible();

  await inSight(ruben, 'Back').click();
  await button(ruben, /^Amara Osei/).click();
  await expect(inSight(ruben, 'Mark completed')).toBeVisible();
  await expect(shown(ruben, 'Interview booked')).toBeVisible();
  await picture('recruitment-file');
});

test('an interview leads to one account, with which the new colleague may chart', async ({
  backend,
  browser,
  openAppAs,
  picture,
}) => {
  const ruben = await openAppAs(RUBEN);
  await openRecruitment(ruben, /^Interviews/);
  await expect(shown(ruben, 'Now')).toBeVisible();
  await picture('recruitment-interviews');
  await button(ruben, 'Complete the interview with Felix Arden').click();
  await ruben.getByRole('textbox', { name: 'Interview notes' }).fill('Calm and quick.');
  await ruben.getByRole('radio', { name: /^Ready for Onboard/ }).click();
  await picture('recruitment-outcome');
  await button(ruben, 'Save').click();
  await expect(button(ruben, 'Complete the interview with Felix Arden')).toBeHidden();

  await inSight(ruben, 'Back').click();
  await button(ruben, /^Candidates/).click();
  // Felix is far down in the list of candidates.
  await ruben.getByRole('searchbox', { name: 'Search name or email' }).fill('Felix Arden');
  await button(ruben, /^Felix Arden/).click();
  await expect(shown(ruben, 'Interview completed: Ready for Onboard — Calm and quick.')).toBeVisible();
  await button(ruben, 'Create staff account').click();
  await ruben.getByRole('radio', { name: /^Field Staff/ }).click();
  await picture('recruitment-onboard');
  await loseAnswer(ruben, '**/functions/v1/onboard-user');
  await button(ruben, 'Create account & send welcome email').click();
  await expect(shown(ruben, 'Account created — welcome email sent.')).toBeVisible();
  await expect(shown(ruben, 'Staff account created')).toBeVisible();

  const felix = await (await browser.newContext()).newPage();
  await felix.addInitScript(() => localStorage.setItem('sentrova_onboarding_completed', 'true'));
  await felix.goto(await linkFor(backend, 'felix.arden@applicants.test'));
  await felix.getByRole('textbox', { name: 'New Password' }).fill('first-shift');
  await felix.getByRole('textbox', { name: 'Confirm Password' }).fill('first-shift');
  await button(felix, 'Set Password & Sign In').click();
  await seeTabs(felix);
  const client = await backend.signedIn('felix.arden@applicants.test', 'first-shift');
  const { data } = await client.from('users').select('p_charting').eq('full_name', 'Felix Arden').single();
  expect(data).toEqual({ p_charting: true });
  await felix.context().close();
});

test('the last outcome is what the file tells, and a rejection closes the booking link', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const ruben = await openAppAs(RUBEN);
  await openFile(ruben, 'Naomi Clarke');
  await inSight(ruben, 'Mark completed').click();
  await ruben.getByRole('radio', { name: /^Reject/ }).click();
  const failing = '**/functions/v1/recruitment-reject-candidate';
  await ruben.route(failing, (route) => route.abort());
  await button(ruben, 'Save').click();
  await expect(ruben.getByRole('alertdialog')).toContainText('rejecting the candidate failed');
  await answer(ruben, 'OK');
  await ruben.unroute(failing);
  await ruben.getByRole('radio', { name: /^Decide later/ }).click();
  await button(ruben, 'Save').click();
  await expect(shown(ruben, 'Interview completed: No decision yet')).toBeVisible();
  await expect(inSight(ruben, 'Reject candidate')).toBeVisible();

  await inSight(ruben, 'Request availability by email').click();
  await ruben.getByRole('checkbox').first().click();
  await button(ruben, 'Send availability email (1)').click();
  await expect(shown(ruben, 'Awaiting candidate booking')).toBeVisible();
  await inSight(ruben, /Change$/).click();
  await picture('recruitment-status');
  await ruben.getByRole('radio', { name: 'Rejected' }).click();
  await expect(shown(ruben, 'Rejected — no rejection email sent')).toBeVisible();
  await expect(shown(ruben, 'Awaiting candidate booking')).toBeHidden();
  const link = await fetch(await linkFor(backend, 'naomi.clarke@applicants.test'));
  expect(await link.text()).toContain('This link is closed');
});

test('two recruiters write one posting, and it closes', async ({ openAppAs, openBeside, picture }) => {
  const ruben = await openAppAs(RUBEN);
  await openRecruitment(ruben, /^Campaigns/);
  await button(ruben, '+ New').click();
  await ruben.getByRole('textbox', { name: 'Title' }).fill('Winter Gmaes');
  await ruben.getByRole('checkbox', { name: 'Paramedic' }).click();
  await ruben.getByRole('radio', { name: 'VT' }).click();
  await picture('recruitment-campaign-edit');
  await button(ruben, 'Save').click();
  await expect(button(ruben, /^Winter Gmaes/)).toBeVisible();
  await picture('recruitment-campaigns');
  await button(ruben, /^Winter Gmaes/).click();
  await button(ruben, 'Edit').click();
  await ruben.getByRole('textbox', { name: 'Details & requirements' }).fill('Bring warm gloves.');

  const marcus = await openBeside(MARCUS);
  await openRecruitment(marcus, /^Campaigns/);
  await button(marcus, /^Winter Gmaes/).click();
  await button(marcus, 'Edit').click();
  await marcus.getByRole('textbox', { name: 'Title' }).fill('Winter Games');
  await button(marcus, 'Save').click();
  await expect(shown(marcus, 'Winter Games')).toBeVisible();

  await button(ruben, 'Save').click();
  await expect(shown(ruben, 'Winter Games')).toBeVisible();
  await expect(shown(ruben, 'Bring warm gloves.')).toBeVisible();
  await inSight(ruben, 'Back').click();
  await button(ruben, /^NY Summer Festival Medics/).click();
  await expect(shown(ruben, 'Conversion')).toBeVisible();
  await picture('recruitment-campaign');
  await inSight(ruben, 'Back').click();
  await button(ruben, 'Close Winter Games').click();
  await answer(ruben, 'Close');
  await expect(button(ruben, /^Winter Games/)).toBeHidden();
  await ruben.getByRole('tab', { name: 'Closed' }).click();
  await expect(button(ruben, 'Reopen Winter Games')).toBeVisible();
});

test('who recruits nobody finds no way to the applicants', async ({ openAppAs, openBeside, picture }) => {
  const sofia = await openBeside('sofia@sentrova.test');
  await button(sofia, 'Resources').click();
  await expect(button(sofia, /^In-Service/)).toBeVisible();
  await expect(button(sofia, /^Recruitment/)).toBeHidden();

  const marcus = await openAppAs(MARCUS);
  await openRecruitment(marcus, /^Multiple Applications/);
  await expect(shown(marcus, '1 group')).toBeVisible();
  await picture('recruitment-duplicates');
  await inSight(marcus, 'Back').click();
  await button(marcus, /^Candidates/).click();
  await button(marcus, 'Filter').click();
  await marcus.getByRole('radio', { name: 'No campaign' }).click();
  await picture('recruitment-filter');
  await button(marcus, 'Apply').click();
  await expect(button(marcus, 'Remove No campaign')).toBeVisible();
});
