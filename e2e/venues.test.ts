/*
 * Manages venues through the scheduling pages and checks what events, shifts and the database make
 * of it. A venue is created from within an event, restricted to chosen staff, edited by two people
 * at once and opened while the back end can't be reached. openVenue finds an existing venue by its
 * name, and write changes one text row of an open form; a form's changes are stored when its own
 * save or create button is pressed.
 */
import type { Page } from '@playwright/test';

import { BACK_END, expect, test } from './journey';
import { answer, button, loseAnswer, shown } from './person';

const SOFIA = 'sofia@sentrova.test';
const MARCUS = 'marcus@sentrova.test';

async function openVenue(page: Page, name: string) {
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /^Manage Venues/).click();
  await page.getByPlaceholder('Search by name, city, or state').fill(name);
  // Not anchored at the start, because the names in the list begin with the state, as in "NY /
  // Tidewater Hall".
  await button(page, new RegExp(`${name}`)).click();
}

/**
 * Opens a row, fills the editor that comes up and saves it. Waiting for the text ensures that the
 * value is back in the form before the next row is opened.
 */
async function write(page: Page, row: RegExp, text: string) {
  await button(page, row).click();
  await page.getByRole('textbox').last().fill(text);
  await button(page, 'Save').last().click();
  await expect(shown(page, text)).toBeVisible();
}

test('Sofia adds the venue that an event lacks, and the event has it with the zone of its state', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs(SOFIA);
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, 'Create event').click();
  await write(page, /^Name/, 'Mile High Gala');
  await button(page, /^Venue/).click();
  await button(page, 'Add New Venue').click();

  await button(page, /^Location/).click();
  // Lower case and without "Avenue", so the search has to cope with a partly typed address.
  await page.getByPlaceholder('Search by address, venue, or city').fill('48 larkspur');
  await expect(button(page, /^48 Larkspur Avenue/)).toBeVisible();
  await picture('location-picker');
  await button(page, /^48 Larkspur Avenue/).click();
  await expect(page.getByText('48 Larkspur Avenue · Denver, CO — Colorado · 80205')).toBeVisible();
  // Pressed too early on purpose: name and type are still missing, so an alert has to come instead
  // of a venue.
  await button(page, 'Create Venue').click();
  await answer(page, 'OK');
  await write(page, /^Name/, 'Mercury Hall');
  await button(page, /^Type/).click();
  await picture('venue-type');
  await page.getByRole('radio', { name: /^Concert Hall/ }).click();
  await expect(shown(page, 'Concert Hall')).toBeVisible();
  await picture('new-venue');

  // Arranged after the refused attempt, right before the one that does create the venue. The
  // success message has to come although the answer is lost.
  await loseAnswer(page, '**/rest/v1/venues*');
  await button(page, 'Create Venue').click();
  // Just "Mercury Hall" was typed; the "CO / " in front comes from the state of the chosen
  // address.
  await expect(page.getByRole('alertdialog')).toContainText('"CO / Mercury Hall" added.');
  await answer(page, 'OK');
  await expect(shown(page, 'CO / Mercury Hall')).toBeVisible();
  // The abbreviation changes with the season, MST in winter and MDT in summer, so the pattern
  // allows both.
  await expect(page.getByText(/^Times shown in the venue's time zone \(M[SD]T\)\.$/)).toBeVisible();
  await button(page, 'Create Event').filter({ visible: true }).last().click();
  await answer(page, 'OK');

  const service = backend.serviceClient();
  const { data: events } = await service
    .from('events')
    .select('time_zone, venues!events_venue_fkey (name, full_address)')
    .eq('event_name', 'Mile High Gala');
  // The zone follows from Colorado, as nobody entered it. full_address is a text that contains
  // JSON, so the latitude is looked for as a piece of it. The list also has to hold exactly one
  // event.
  expect(events).toEqual([
    {
      time_zone: 'America/Denver',
      venues: { name: 'CO / Mercury Hall', full_address: expect.stringContaining('"lat":39.7601') },
    },
  ]);
  // head asks for the number without the rows. It must be 1: repeating the request after the lost
  // answer must not create a second venue.
  const { count } = await service
    .from('venues')
    .select('id', { count: 'exact', head: true })
    .like('name', '%Mercury%');
  expect(count).toBe(1);
});

test('Sofia restricts a venue and lets Hana in: she finds its open shift, Maya doesn’t', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const service = backend.serviceClient();
  const { data: event } = await service
    .from('events')
    .select('bubble_id, start_date, end_date')
    .eq('event_name', 'Founders Day')
    .single()
    .throwOnError();
  // An open shift with the dates of the event itself, so that nothing but the venue's restriction
  // decides who is offered it.
  await service
    .from('shifts')
    .insert({
      bubble_id: 'at-the-green',
      event: event.bubble_id,
      type: 'EMT',
      status: 'Open',
      shift_start_date: event.start_date,
      shift_end_date: event.end_date,
    })
    .throwOnError();

  const sofia = await openAppAs(SOFIA);
  await openVenue(sofia, 'Whitcombe College Green');
  // Switches the general access off. After saving, the venue is opened again, and its list of
  // authorized people is empty at first.
  await sofia.getByRole('switch', { name: 'Open to all eligible staff' }).click();
  await button(sofia, 'Save Changes').click();
  await answer(sofia, 'OK');
  await button(sofia, /Whitcombe/).click();
  await button(sofia, /^Authorized Personnel/).click();
  await expect(sofia.getByText('No one is authorized yet. Search above to add staff.')).toBeVisible();
  await sofia.getByPlaceholder('Search staff by name or email').fill('hana@');
  await button(sofia, /^Hana Wells/).click();
  await expect(shown(sofia, 'Authorized (1)')).toBeVisible();
  await picture('venue-personnel');

  // Asks the database function as the person in question, so the rule is tested where it applies
  // and not just in what the app displays.
  const offered = async (email: string) => {
    const { data } = await (await backend.signedIn(email)).rpc('open_shifts_for_user').throwOnError();
    return (data as { event_name: string }[]).some(({ event_name }) => event_name === 'Founders Day');
  };
  // Polls because the click on Hana returns before her authorization is necessarily stored. Maya
  // is asked after that, when the restriction is known to be in force, so a single query is
  // enough.
  await expect.poll(() => offered('hana@sentrova.test')).toBe(true);
  expect(await offered('maya@sentrova.test')).toBe(false);
  const hana = await openBeside('hana@sentrova.test');
  await button(hana, /^Shifts/).click();
  await button(hana, /^Open Shifts/).click();
  await expect(shown(hana, 'Founders Day')).toBeVisible();
});

test('what Sofia and Marcus change in one venue at once both stays', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const sofia = await openAppAs(SOFIA);
  const marcus = await openBeside(MARCUS);
  // Both forms are loaded before anything is saved, so neither contains the other's change.
  await openVenue(marcus, 'Tidewater Hall');
  await openVenue(sofia, 'Tidewater Hall');
  await write(marcus, /^Notes/, 'The lift is out of order.');
  await write(sofia, /^POC Name/, 'Nora Quill');
  await picture('edit-venue');
  // Marcus saves first. Sofia's form still has the old notes, and a save that sent the whole form
  // would put them back.
  for (const page of [marcus, sofia]) {
    await button(page, 'Save Changes').click();
    await expect(page.getByRole('alertdialog')).toContainText('"NY / Tidewater Hall" updated.');
    await answer(page, 'OK');
  }
  const { data } = await backend
    .serviceClient()
    .from('venues')
    .select('main_poc_name, notes, city')
    .eq('name', 'NY / Tidewater Hall')
    .single();
  // Both changes are there, and the city, which neither touched, has kept its value.
  expect(data).toEqual({ main_poc_name: 'Nora Quill', notes: 'The lift is out of order.', city: 'Brooklyn' });
});

test('a venue that doesn’t load has no form that could overwrite it', async ({ openAppAs, picture }) => {
  const page = await openAppAs(SOFIA);
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /^Manage Venues/).click();
  await expect(button(page, /Ironbridge Arena/)).toBeVisible();
  await picture('venues');
  // The connection is cut after the list has loaded, so that it is the opening of the venue that
  // fails.
  await page.route(BACK_END, (route) => route.abort());
  await button(page, /Ironbridge Arena/).click();
  await expect(button(page, 'Try again')).toBeVisible();
  // An empty form with a save button could replace the venue's stored values with blanks, so there
  // must be no such button until the venue has loaded.
  await expect(button(page, 'Save Changes')).toBeHidden();
  // Lifted before "Try again", which then has to bring the form with the stored values and without
  // a reload of the page.
  await page.unroute(BACK_END);
  await button(page, 'Try again').click();
  await expect(button(page, 'Save Changes')).toBeVisible();
  await expect(shown(page, 'Theo Marchetti')).toBeVisible();
});
