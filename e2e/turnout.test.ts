/*
 * Drives the turnout roster through a real browser whose camera plays a video file. One test takes
 * FIELD 7 from issuing a narcotics kit to its return; the other lets two people edit one crew
 * member's equipment at once. The path of the film is shared by the browser's launch options and
 * the scan helpers, so a card has to be written into the file before the scanner is opened.
 * showCard does that for both refuseWitness and letSign, and goOn walks through the steps of the
 * equipment form in between.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { browserWith } from './browser';
import { fakeCamera, filmCode } from './fakeCamera';
import { expect, test } from './journey';
import { answer, button, drawSignature, legacyIdOf, loseAnswer, shown } from './person';

const MARCUS = 'marcus@sentrova.test';
const DARIO = 'dario@sentrova.test';

/**
 * mkdtempSync appends random characters, so worker processes that load this module each get their
 * own film and can't overwrite another's code. The path has to exist this early because the launch
 * options below are fixed before a test runs; the film's content may change later.
 */
const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-turnout-'));
const film = path.join(folder, 'code.y4m');
// The roster shows the current day on the phone, and late at night that wouldn't include the next crew. So the phone gets a
// time zone in which it is noon.
const hoursAhead = 12 - new Date().getUTCHours();
// The signs of the Etc zones are reversed: Etc/GMT+8 is eight hours behind UTC. At 20:00 UTC
// hoursAhead is -8, which gives Etc/GMT+8 and 12:00 on the phone; at 03:00 UTC it is 9, which
// gives Etc/GMT-9 and again 12:00. The offsets run from -11 to 12, and all of these zones exist.
test.use({
  launchOptions: browserWith(...fakeCamera(film)),
  timezoneId: `Etc/GMT${hoursAhead < 0 ? '+' : '-'}${Math.abs(hoursAhead)}`,
});
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

/** Opens the roster from the event's card on the home page, as people do who have no shift at the event. */
async function openRoster(page: Page): Promise<void> {
  await button(page, /^SOD event active: Ironbridge/).click();
  await button(page, 'Turnout Roster').click();
  // Waiting for the unit makes sure that the roster has arrived before a caller counts its
  // requests or clicks in it.
  await expect(shown(page, 'FIELD 7')).toBeVisible();
}

/** Somebody holds their digital ID before the camera. */
async function showCard(page: Page, backend: TestBackend, email: string): Promise<void> {
  // The film is replaced before the scanner opens, so that the camera doesn't show the previous
  // person's card. All cards made here differ in nothing but uid; whether a witness is accepted
  // therefore depends on who it is.
  filmCode(
    film,
    JSON.stringify({ type: 'halvoric_id', version: 1, uid: await legacyIdOf(backend, email), ts: 1 }),
  );
  await button(page, 'Scan Witness ID').click();
}

/**
 * Leaves the form as it was found: OK closes the alert and Cancel the scanner, after which "Scan
 * Witness ID" can be pressed for the next person.
 */
async function refuseWitness(page: Page, backend: TestBackend, email: string): Promise<void> {
  await showCard(page, backend, email);
  await expect(page.getByRole('alertdialog')).toContainText('Invalid Witness');
  await answer(page, 'OK');
  await button(page, 'Cancel').click();
}

/**
 * Expects the form to be at its narcotics step. The witness signs on somebody else's phone, so the
 * signature has to be drawn: the check demands that no "Use saved" button is on offer.
 */
async function letSign(page: Page, backend: TestBackend, email: string): Promise<void> {
  await showCard(page, backend, email);
  await button(page, 'Confirm Witness').click();
  await button(page, /tap to sign$/).click();
  await expect(button(page, 'Use saved')).toBeHidden();
  await drawSignature(page);
  await expect(shown(page, 'Signed')).toBeVisible();
}

/**
 * Each step has either Next or Skip, and the anchored pattern accepts nothing else. There are four
 * moves from the first step to the last, so the counts that a test passes for one person add up to
 * four, such as 3 and 1 for Hana or 1 and 3 for Milo.
 */
async function goOn(page: Page, steps: number): Promise<void> {
  for (let step = 0; step < steps; step++) {
    await page.getByRole('button', { name: /^(Next|Skip)$/ }).click();
  }
}

test('Marcus readies FIELD 7: a narcotics kit changes hands only before a witness, out and back', async ({
  backend,
  context,
  openAppAs,
  openBeside,
  picture,
}) => {
  await context.grantPermissions(['camera']);
  const marcus = await openAppAs(MARCUS);
  const asked: string[] = [];
  // Attached after the app has started and before the roster opens, so that the list holds just
  // what the roster asks for. The pattern takes the table or function name out of the address:
  // ".../rest/v1/rpc/get_event_crew_roster" gives "get_event_crew_roster". Preflight requests
  // (OPTIONS) are left out because they would count a call twice.
  marcus.on('request', (request) => {
    const table = /rest\/v1\/(?:rpc\/)?(\w*(?:crew|tours)\w*)/.exec(request.url())?.[1];
    // The Shifts tab looks for equipment that is missing after other events. Those requests don't count.
    const isTabs = request.url().includes('issued_by.eq');
    if (table && !isTabs && request.method() !== 'OPTIONS') asked.push(table);
  });
  await openRoster(marcus);
  await picture('turnout-roster');
  // The number of requests is the same however many units there are.
  expect(asked.sort()).toEqual([
    'crew_turnout_logs',
    'crew_turnouts',
    'get_event_crew_roster',
    'get_event_unit_tours',
    'refresh_all_event_unit_crew',
  ]);

  await button(marcus, 'Issue Equipment: FIELD 7').click();
  await button(marcus, /^Hana Wells/).click();
  await marcus.getByRole('textbox', { name: 'Radio Number' }).fill('CH-14');
  await marcus.getByRole('radio', { name: 'Speaker Mic' }).click();
  await picture('turnout-radio');
  await goOn(marcus, 3);
  await marcus.getByRole('switch', { name: 'Issue Narcotics Kit' }).click();
  // Marcus hands the kit out and Hana receives it, so neither of them may be the witness; Nico is
  // turned down as well.
  for (const email of [MARCUS, 'hana@sentrova.test', 'nico@sentrova.test']) {
    await refuseWitness(marcus, backend, email);
  }
  await letSign(marcus, backend, 'owen@sentrova.test');
  await picture('turnout-narcotics');
  await goOn(marcus, 1);
  await expect(shown(marcus, 'Witness: Owen Reid')).toBeVisible();
  await picture('turnout-review');

  // The equipment is issued, but the answer gets lost.
  await loseAnswer(marcus, '**/rpc/save_crew_turnout');
  // The alert has to come although the answer was lost. It also proves that Hana counts as
  // equipped, since just one person is left.
  await button(marcus, 'Issue Equipment').last().click();
  await expect(marcus.getByRole('alertdialog')).toContainText(
    '1 more crew member on FIELD 7 still needs equipment.',
  );
  await answer(marcus, 'Continue');

  // "Continue" stays with the same unit, so Milo can be picked without opening "Issue Equipment:
  // FIELD 7" again.
  await button(marcus, /^Milo Grant/).click();
  await goOn(marcus, 1);
  await marcus.getByRole('switch', { name: 'Medical Bag' }).click();
  await goOn(marcus, 3);
  await button(marcus, 'Issue Equipment').last().click();
  await expect(marcus.getByRole('alertdialog')).toContainText('All crew on this unit are now equipped.');
  await answer(marcus, 'OK');
  await button(marcus, 'Start of Shift: FIELD 7').click();
  await answer(marcus, 'Activate');
  await expect(marcus.getByRole('alertdialog')).toContainText('FIELD 7 is now Start of Shift.');
  await answer(marcus, 'OK');

  // Reads the status on a second person's screen, which shows that it was stored and not just
  // changed on Marcus's phone.
  const dario = await openBeside(DARIO);
  await button(dario, 'Dispatch Console').click();
  await button(dario, /^Ironbridge Tip-Off/)
    .filter({ visible: true })
    .click();
  await dario.getByRole('tab', { name: 'Units' }).click();
  await expect(dario.getByTestId('unit-FIELD 7')).toContainText('Start of Shift');

  await button(marcus, /^Hana Wells/).click();
  await picture('turnout-equipped');
  await button(marcus, 'Return: Hana Wells').click();
  await marcus.getByRole('switch', { name: 'Narcotics Kit' }).click();
  // The return needs a witness of its own. letSign films Maya's card over Owen's, so the scanner
  // can't accept the earlier witness again.
  await letSign(marcus, backend, 'maya@sentrova.test');
  await picture('turnout-return');
  await button(marcus, 'Return 1 Item').click();
  await answer(marcus, 'OK');

  // Both waits start before the click and are awaited after it. Started later, they could miss a
  // response or a tab that comes quickly.
  const paper = marcus.waitForResponse(/narcotics-log-pdf/);
  const tab = context.waitForEvent('page');
  await button(marcus, 'Export Narcotics Log').click();
  expect((await paper).headers()['content-type']).toBe('application/pdf');
  expect((await tab).url()).toMatch(/^blob:/);
  await marcus.getByRole('tab', { name: 'Activity Log' }).click();
  await expect(shown(marcus, 'Narcotics Kit returned for Hana Wells')).toBeVisible();
  // Owen witnessed the issue, the very save whose answer was lost. Exactly one entry means that it
  // wasn't logged a second time.
  await expect(marcus.getByText('Narcotics kit signed in — witness: Owen Reid')).toHaveCount(1);
  await picture('turnout-log');
});

test('Marcus and Dario change what Owen carries at the same time, and both changes stand', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const marcus = await openAppAs(MARCUS);
  const dario = await openBeside(DARIO);
  // Both forms are open with CH-12 before either is saved, so both people start from the same
  // state.
  for (const page of [marcus, dario]) {
    await openRoster(page);
    await button(page, /^Owen Reid/).click();
    await button(page, 'Edit: Owen Reid').click();
    await expect(page.getByRole('textbox', { name: 'Radio Number' })).toHaveValue('CH-12');
  }
  await marcus.getByRole('textbox', { name: 'Radio Number' }).fill('CH-20');
  await goOn(marcus, 4);
  await goOn(dario, 1);
  await dario.getByRole('switch', { name: 'Wheelchair' }).click();
  await goOn(dario, 3);
  // Marcus saves first. Dario's form still holds CH-12 at that moment, so if his save sent every
  // field, it would undo CH-20.
  for (const page of [marcus, dario]) {
    await button(page, 'Update Equipment').click();
    await answer(page, 'OK');
  }
  // Marcus's phone must show the chair too, although Dario saved it after him and the test reloads
  // nothing.
  for (const page of [marcus, dario]) {
    await expect(shown(page, 'CH-20')).toBeVisible();
    await expect(shown(page, 'Chair')).toBeVisible();
  }
  await marcus.getByRole('tab', { name: /^Staff/ }).click();
  await picture('turnout-staff');

  await marcus.getByRole('tab', { name: /^Units/ }).click();
  // Comes last because the whole browser context loses its network here. A regeneration that can't
  // reach the back end has to say so.
  await marcus.context().setOffline(true);
  await button(marcus, 'Regenerate Roster').click();
  await expect(marcus.getByRole('alertdialog')).toContainText('Error');
});
