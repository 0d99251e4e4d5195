/*
 * Covers travel from three sides: finding the door code and the passenger, saving flight
 * preferences, and signing for a load. The latter two break requests on purpose and check that
 * what was entered survives and can be sent again. The signing test also runs two devices of one
 * person against each other, so the order in which they open and sign matters.
 */
import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { answer, button, drawSignature, loseAnswer, shown, unlock } from './person';

const UMA = 'uma@sentrova.test';

// Applies to each test in this file. The position is of use only with the permission, without
// which the browser would refuse it to the page.
test.use({ permissions: ['geolocation'], geolocation: { latitude: 40.7447, longitude: -73.9485 } });

async function openTravel(page: Page) {
  await button(page, 'Resources').click();
  await button(page, /^My Travel/).click();
}

test('whoever has landed finds the door code, and the driver finds them', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const ruben = await openAppAs('ruben@sentrova.test');
  await button(ruben, 'My Travel').click();
  await expect(shown(ruben, '4471#')).toBeVisible();
  await picture('travel');

  const dario = await openBeside('dario@sentrova.test');
  await button(dario, 'My Pickups').click();
  await expect(button(dario, 'Call Ruben Castle')).toBeVisible();
});

test('an earliest time goes by the clocks of the event, and a failed save keeps it', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const grace = await openAppAs('grace@sentrova.test');
  await button(grace, "Confirm I'm on-site").click();
  await openTravel(grace);
  await button(grace, /flight preferences/i).click();
  await expect(shown(grace, 'BUF — Buffalo Niagara Intl')).toBeVisible();
  await button(grace, /^Outbound/).click();
  // The event's zone has two short names, CST in winter and CDT in summer, so the test holds at
  // any time of the year.
  await expect(grace.getByText('CST').or(grace.getByText('CDT')).last()).toBeVisible();
  await button(grace, 'Save').filter({ visible: true }).click();
  // This button shows that an outbound time is set. It is checked again after the failed save to
  // see that the form kept it.
  await expect(button(grace, 'Clear outbound')).toBeVisible();
  await picture('travel-preferences');

  // Aborts three requests and then steps aside, so that the Save after the alert can get through.
  await grace.route('**/rpc/submit_travel_preferences', (route) => route.abort(), { times: 3 });
  await button(grace, 'Save').filter({ visible: true }).click();
  await expect(grace.getByRole('alertdialog')).toContainText("Can't reach the server");
  await answer(grace, 'OK');
  await expect(button(grace, 'Clear outbound')).toBeVisible();
  await button(grace, 'Save').filter({ visible: true }).click();
  await expect(shown(grace, 'My Travel')).toBeVisible();

  const trips = (await backend.signedIn('grace@sentrova.test')).from('travel_requests').select();
  const { data: trip } = await trips.single().throwOnError();
  expect(trip.departure_airport_code).toBe('BUF');
  // Works out the expected time from the stored instant in a fixed zone, whatever zone the machine
  // is in: 18:30 UTC in January gives '12:30'. With h23, midnight is '00', not '24'.
  const inChicago = new Intl.DateTimeFormat('en-US', {
    timeZone: 'America/Chicago',
    hour: '2-digit',
    minute: '2-digit',
    hourCycle: 'h23',
  }).format(new Date(trip.traveler_outbound_earliest_at!));
  await expect(button(grace, /flight preferences/i)).toContainText(`From BUF · after`);
  await expect(button(grace, /flight preferences/i)).toContainText(inChicago);

  // If the saved numbers can't be loaded, there is no form: saving an empty one would wipe them.
  await grace.route('**/rest/v1/user_frequent_flyer*', (route) => route.abort());
  await button(grace, /traveler profile/).click();
  await expect(button(grace, 'Try again').filter({ visible: true })).toBeVisible({ timeout: 30_000 });
  await expect(grace.getByRole('textbox', { name: /^Known traveler number/ })).toBeHidden();
  // From here on requests pass again. Nobody taps 'Try again', so the form has to recover by
  // itself and show the saved airline.
  await grace.unrouteAll();
  await expect(grace.getByRole('textbox', { name: 'Airline 1' })).toHaveValue('Northeast Air');
  await picture('traveler-profile');
});

test('a load is signed once: who offers it still on another phone is told', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const openLoads = async (page: Page) => {
    await button(page, 'Resources').click();
    await button(page, /^My BOLs/).click();
    await expect(shown(page, 'BOL #2026-0118')).toBeVisible();
  };
  const phone = await openAppAs(UMA);
  await openLoads(phone);
  await picture('loads');
  // Opens the signature pad before the tablet signs, so that this phone later offers a load that
  // is already signed.
  await button(phone, 'Sign and depart').click();

  const tablet = await openBeside(UMA, { viewport: { width: 820, height: 1180 } });
  await openLoads(tablet);
  await button(tablet, 'Sign and depart').click();
  // The signature is drawn but can't be delivered. The offer to send it must take the place of the
  // one to sign.
  await tablet.route('**/rpc/sign_my_bol', (route) => route.abort(), { times: 3 });
  await drawSignature(tablet);
  await answer(tablet, 'OK');
  await expect(button(tablet, 'Send signature')).toBeVisible();
  // The tablet ends the app before the signature is sent again.
  await tablet.waitForFunction(() => Object.keys(localStorage).some((key) => key.includes('load:')));
  // By now a matching key is in localStorage. A reload before that could lose the signature, and
  // there would be nothing to send afterwards.
  await tablet.reload();
  await unlock(tablet);
  await openLoads(tablet);
  await loseAnswer(tablet, '**/rpc/sign_my_bol');
  await button(tablet, 'Send signature').click();
  // The answer to this request is lost, yet the load must end up as signed and not be offered
  // again.
  await expect(button(tablet, 'Sign and depart')).toBeHidden();
  await expect(tablet.getByText(/^Signed /)).toHaveCount(2);

  // The pad has been open since before the tablet signed. This second signature must be turned
  // down, and the phone must then stop offering the load.
  await drawSignature(phone);
  await expect(phone.getByRole('alertdialog')).toContainText('The first signature stands.');
  await answer(phone, 'OK');
  await expect(button(phone, 'Sign and depart')).toBeHidden();
});
