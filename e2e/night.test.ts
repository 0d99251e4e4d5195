/*
 * Follows one shift through the whole app, from the event that Sofia creates to the hours that she
 * approves, with Maya working it on her phone. Each step needs what the one before has left, so
 * they can't be reordered or run alone. Helpers at the end stand in for dispatch and for the
 * passing of time by writing to the back end under the sessions of demo staff. On the way, the
 * network goes or an answer gets lost, and the step has to end as if nothing had happened.
 */
import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, loseAnswer, messageStoreLoaded, shown } from './person';

const EVENT = 'Harbor Lights';
/**
 * The order matters: the statuses are pressed one after the other, and "Available" at the end
 * frees the unit.
 */
const ON_A_CALL = ['En Route', 'On Scene', 'Patient Contact', 'Transporting', 'Arrival', 'Available'];

test.use({ permissions: ['geolocation'], geolocation: { latitude: 40.7952, longitude: -73.9718 } });

test('a night, from a new event to approved hours, with the network gone now and then', async ({
  backend,
  page,
  openAppAs,
  openBeside,
}) => {
  test.setTimeout(240_000);
  const service = backend.serviceClient();
  // With these tables empty, the shift made below is the only one. The helpers rely on that when
  // they ask for a single row, and so does the check at the end.
  for (const table of ['shifts', 'timesheets', 'availability_blocks']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  const sofia = await openBeside('sofia@sentrova.test');
  await button(sofia, 'Resources').click();
  await button(sofia, /^Scheduling/).click();

  await test.step('Sofia makes an event that begins soon, and a shift for it', async () => {
    await button(sofia, 'Create event').click();
    await button(sofia, /^Name/).click();
    await sofia.getByRole('textbox', { name: 'Event Name' }).fill(EVENT);
    await button(sofia, 'Save').click();
    await button(sofia, /^Venue/).click();
    await sofia.getByPlaceholder('Search venues…').fill('lantern');
    await button(sofia, /^NY \/ Lantern/).click();
    await expect(shown(sofia, 'NY')).toBeVisible();
    await button(sofia, 'Create Event').filter({ visible: true }).last().click();
    await answer(sofia, 'OK');

    await button(sofia, /^Open Shifts/).click();
    await button(sofia, 'Add Shift').click();
    await button(sofia, /^Event/).click();
    await sofia.getByPlaceholder('Search events...').fill('harbor');
    await button(sofia, new RegExp(EVENT)).click();
    await button(sofia, /^Medical Facility/).click();
    await sofia.getByRole('radio', { name: /Medical Aid Station/ }).click();
    await button(sofia, 'Create Shift').click();
    await answer(sofia, 'Save & Extend');
    await answer(sofia, 'OK');
    await goBack(sofia);
    await letBeginSoon(backend);
  });

  await test.step('she publishes it, and the answer gets lost', async () => {
    await button(sofia, /^Unpublished by Venue/).click();
    // The shift is published although Sofia's app never hears so. Her list has to become empty all
    // the same.
    await loseAnswer(sofia, '**/shift-publish');
    await button(sofia, /^Publish all at NY/).click();
    await answer(sofia, 'Publish');
    await expect(shown(sofia, 'No unpublished shifts')).toBeVisible();
    await goBack(sofia);
  });

  // The wait begins before the app opens and is awaited afterwards, so that a load during the
  // sign-in isn't missed.
  const storeLoaded = messageStoreLoaded(page);
  const maya = await openAppAs('maya@sentrova.test');
  await storeLoaded;

  await test.step('Maya asks for it, once she is back in the network', async () => {
    const interested = button(maya, new RegExp(`^Interested: ${EVENT}`));
    await button(maya, /^Shifts/).click();
    await button(maya, /^Open Shifts/).click();
    await expect(interested).toBeVisible();
    // The tap without a network ends in a message that Maya has to confirm. She then presses the
    // same button again.
    await withoutNetwork(maya, async () => {
      await interested.click();
      await answer(maya, 'OK');
    });
    await interested.click();
    await button(maya, 'Done').click();
  });

  await test.step('Sofia chooses her, and publishes the shift as hers', async () => {
    await button(sofia, /^Open Shifts/).click();
    await button(sofia, new RegExp(EVENT)).click();
    await sofia.getByRole('checkbox', { name: /Maya Torres/ }).click();
    await button(sofia, 'Assign to this shift').click();
    await answer(sofia, 'OK');
    await button(sofia, /^Edit/).click();
    await button(sofia, 'Publish Shift').click();
    await button(sofia, 'Publish').last().click();
    await answer(sofia, 'OK');
  });

  await test.step('Maya hears of it and sets out, is asked again as it begins later, and checks in', async () => {
    await expect(shown(maya, 'You have a new shift')).toBeVisible();
    await goBack(maya);
    await button(maya, /^Dashboard/).click();
    await setOut(maya);
    await expect(button(maya, 'Check In')).toBeVisible();
    // Moves the start to 40 minutes from now, later than the one Maya has confirmed. She is asked
    // anew, so she sets out a second time.
    await letBeginSoon(backend);
    await setOut(maya);
    await button(maya, 'Check In').click();
    // She is more than a quarter of an hour early, so the app wants a reason before it lets her
    // check in.
    await maya.getByRole('textbox').fill('Set-up begins early');
    await button(maya, 'Confirm & Check In').click();
    await expect(shown(maya, 'Checked In')).toBeVisible();
  });

  await test.step('she is put on a unit and sent to a patient while she has no network', async () => {
    // The unit and the patient both come while Maya is cut off. Her app has to catch up once she
    // is back, without a reload.
    await withoutNetwork(maya, () => sendToPatient(backend));
    await expect(maya.getByText('INCIDENT ASSIGNED').first()).toBeVisible();
    await button(maya, 'Return to Dashboard').click();
    await expect(shown(maya, 'Active Incident · #1')).toBeVisible();
    await button(maya, 'Update status').click();
    // The list of statuses is opened once and stays open for the whole sequence.
    for (const status of ON_A_CALL) {
      await maya.getByRole('button', { name: status, exact: true }).click();
    }
  });

  await test.step('she checks out, and the answer gets lost', async () => {
    await shown(maya, EVENT).click();
    await button(maya, 'Check Out').click();
    // The shift has barely begun to count, so leaving now needs a reason too.
    await maya.getByRole('textbox').fill('The doors closed early');
    await loseAnswer(maya, '**/shift-check-out');
    await button(maya, 'Confirm & Check Out').click();
    await expect(shown(maya, 'Checked out')).toBeVisible();
  });

  await test.step('Sofia approves her hours', async () => {
    // Leads back through the screens that Sofia has opened since she came to Scheduling.
    await goBack(sofia);
    await goBack(sofia);
    await goBack(sofia);
    await button(sofia, /^Timesheet Review/).click();
    await button(sofia, /^Approve 1 ·/).click();
    await button(sofia, /^Approve all ·/).click();
    // Hours and shifts are read without a filter, so a second timesheet, such as one from a
    // repeated check-out, would show up here.
    const stored = async () => ({
      hours: (await service.from('timesheets').select('status, flags').throwOnError()).data,
      shift: (await service.from('shifts').select('status').throwOnError()).data,
      unit: (await service.from('cad_units').select('status').eq('bubble_id', 'walk').throwOnError()).data,
    });
    // Both flags come from the early times above. Nobody logs the unit off by hand: it has to
    // follow from the check-out.
    await expect.poll(stored).toEqual({
      hours: [{ status: 'Approved', flags: ['early_check_in', 'early_check_out'] }],
      shift: [{ status: 'Completed' }],
      unit: [{ status: 'OOS - Logged Off' }],
    });
  });
});

const goBack = (page: Page) => button(page, 'Back').filter({ visible: true }).last().click();

async function setOut(page: Page): Promise<void> {
  // The name has to match exactly, since "Confirm" is also part of the names of other buttons,
  // such as "Confirm & Check In".
  await page.getByRole('button', { name: 'Confirm', exact: true }).click();
  await button(page, 'On My Way').click();
  await button(page, "I'm on my way").click();
}

async function withoutNetwork(page: Page, work: () => Promise<void>): Promise<void> {
  // This cuts off the whole browser context, which is one person's device. Sofia's runs in another
  // one and stays connected.
  await page.context().setOffline(true);
  await work();
  await page.context().setOffline(false);
}

/**
 * Lets the shift begin in 40 minutes. That is late enough to publish it before it begins, and to have Maya asked why she
 * checks in more than a quarter of an hour early.
 */
async function letBeginSoon(backend: TestBackend): Promise<void> {
  const marcus = await backend.signedIn('marcus@sentrova.test');
  // `single` fails unless there is exactly one shift.
  const { data: shift } = await marcus.from('shifts').select('id').single().throwOnError();
  const inMinutes = (minutes: number) => new Date(Date.now() + minutes * 60_000).toISOString();
  // The shift lasts an hour, from 40 to 100 minutes from now. Both ends move together, so it keeps
  // its length whenever this is called again.
  const p_changes = { shift_start_date: inMinutes(40), shift_end_date: inMinutes(100) };
  await marcus.rpc('rpc_shift_update_with_audit', { p_id: shift.id, p_changes }).throwOnError();
}

/** Sofia in the office and Dario at dispatch send Maya's unit to a patient. */
async function sendToPatient(backend: TestBackend): Promise<void> {
  const sofia = await backend.signedIn('sofia@sentrova.test');
  const dario = await backend.signedIn('dario@sentrova.test');
  const { data: shift } = await sofia.from('shifts').select('id, event').single().throwOnError();
  // Dispatch is switched on for the event before a unit and a call are created for it.
  const patch = { use_cad: true };
  await sofia.functions.invoke('event-settings-update', { body: { event_bubble_id: shift.event, patch } });
  const unit = {
    bubble_id: 'walk',
    event_id: shift.event,
    unit_id_searchable: 'WALK 1',
    status: 'Available',
  };
  await dario.from('cad_units').insert(unit).throwOnError();
  // The shift was created for a medical facility. It gives that up as it goes to the unit, so it
  // has one place and not two.
  const p_changes = { assigned_unit: 'walk', assigned_facility: null };
  await sofia.rpc('rpc_shift_update_with_audit', { p_id: shift.id, p_changes }).throwOnError();

  const heat = { event_id: shift.event, call_type: 'HEAT', location: 'Gate 4' };
  const { data: call } = await dario.from('cad_incidents').insert(heat).select('id').single().throwOnError();
  // Status and call are set in one update, so that Maya's app never sees a unit that is assigned
  // to nothing.
  const assigned = { status: 'Assigned', active_incident_id: call.id };
  await dario.from('cad_units').update(assigned).eq('bubble_id', 'walk').throwOnError();
}
