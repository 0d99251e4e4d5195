import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { putMayaToWork, runningShiftOf } from './atWork';
import { browserWith } from './browser';
import { fakeCamera, filmCode } from './fakeCamera';
import { BACK_END, expect, test } from './journey';
import { answer, button, legacyIdOf, loseAnswer, seeSheet, sendTogether, shown } from './person';

const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-transfer-'));
const film = path.join(folder, 'code.y4m');
test.use({ launchOptions: browserWith(...fakeCamera(film)) });
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

async function openCall(page: Page): Promise<void> {
  await button(page, 'Update status').click();
  await seeSheet(page);
}

/** Maya's cart is with the patient of this call. */
async function sendMaya(backend: TestBackend): Promise<string> {
  const service = backend.serviceClient();
  const unit = await putMayaToWork(backend, 'Available');
  const { data: call } = await service
    .from('cad_incidents')
    .select('id')
    .eq('event_id', unit.event_id)
    .eq('call_type', 'ALLERGY')
    .single()
    .throwOnError();
  await service
    .from('cad_units')
    .update({ status: 'Patient Contact', active_incident_id: call.id })
    .eq('id', unit.id)
    .throwOnError();

  return call.id;
}

/** Both of them are the crew of the cart. */
async function sendGraceAlong(backend: TestBackend): Promise<void> {
  const service = backend.serviceClient();
  const { data: unit } = await service
    .from('cad_units')
    .update({ crew_2: await legacyIdOf(backend, 'grace@sentrova.test') })
    .eq('unit_id_searchable', 'CART 1')
    .select('bubble_id')
    .single()
    .throwOnError();
  await service
    .from('shifts')
    .update({ assigned_facility: null, assigned_unit: unit.bubble_id })
    .eq('bubble_id', await runningShiftOf(backend, 'grace@sentrova.test'))
    .throwOnError();
}

/** Her last shift would ask for her first. */
async function letGraceWork(backend: TestBackend) {
  await backend.serviceClient().from('shift_rollover_pending').delete().not('id', 'is', null).throwOnError();
}

test('Maya brings a patient, and Grace takes him over with his chart', async ({
  backend,
  openAppAs,
  openBeside,
  context,
  picture,
}) => {
  const service = backend.serviceClient();
  const callId = await sendMaya(backend);
  await letGraceWork(backend);
  const maya = await openBeside('maya@sentrova.test');
  await openCall(maya);
  await button(maya, 'Start Chart').click();
  await maya.getByRole('textbox', { name: 'First Name' }).fill('Milo');
  await maya.getByRole('textbox', { name: 'Last Name' }).fill('Quist');
  await maya.getByRole('textbox', { name: 'Age' }).fill('15');
  await maya
    .getByRole('radiogroup', { name: 'Alert & Oriented' })
    .getByRole('radio', { name: 'Yes' })
    .click();
  // What can't be sent waits with the call.
  await maya.route(BACK_END, (route) => route.abort());
  await button(maya, 'Create Patient').click();
  await answer(maya, 'OK');
  await button(maya, 'Cancel').click();
  await answer(maya, 'Keep for later');
  await maya.unroute(BACK_END);
  await openCall(maya);
  await button(maya, 'Start Chart').click();
  await expect(maya.getByRole('textbox', { name: 'First Name' })).toHaveValue('Milo');
  await button(maya, 'Create Patient').click();

  await openCall(maya);
  await button(maya, 'Edit Chart').click();
  await button(maya, /^Treatment Notes/).click();
  await maya.getByRole('textbox').last().fill('Epinephrine pen by his friend');
  await button(maya, 'Save').click();
  await button(maya, 'Update').click();

  await openCall(maya);
  await maya.getByRole('button', { name: 'Transporting', exact: true }).click();
  await maya.getByRole('button', { name: 'Arrival', exact: true }).click();
  // The tent lies where there is no signal.
  await maya.route(BACK_END, (route) => route.abort());
  await button(maya, 'Show QR').click();
  await expect(maya.getByRole('img', { name: 'Patient transfer code' })).toBeVisible();
  await expect(shown(maya, 'Epinephrine pen by his friend')).toBeVisible();

  const { data: chart } = await service
    .from('charts')
    .select('id, bubble_id, slug, minor, linked_incident, is_alert, decisional_capacity_bool')
    .eq('incident_record', callId)
    .single()
    .throwOnError();
  expect(chart).toMatchObject({
    minor: true,
    linked_incident: callId,
    is_alert: true,
    decisional_capacity_bool: null,
  });
  await expect(shown(maya, chart.slug)).toBeVisible();

  filmCode(film, JSON.stringify({ v: 1, chart: chart.bubble_id, incident: callId, mrn: chart.slug }));
  await context.grantPermissions(['camera']);
  const grace = await openAppAs('grace@sentrova.test');
  await button(grace, 'Receive a patient from a unit').click();
  await picture('receive');
  await grace.route('**/rpc/receive_patient', (route) => route.abort());
  await button(grace, 'Scan transfer code').click();
  await expect(shown(grace, 'Patient not received yet')).toBeVisible();
  await picture('receive-waiting');
  await grace.unroute('**/rpc/receive_patient');
  await button(grace, 'Try Again').click();

  await expect(shown(grace, 'Milo Quist')).toBeVisible();
  await picture('received-chart');
  const { data: call } = await service
    .from('cad_incidents')
    .select('disposition, destination_facility')
    .eq('id', callId)
    .single()
    .throwOnError();
  expect(call).toEqual({
    disposition: 'Transported to Medical',
    destination_facility: 'Main Treatment Tent',
  });
});

test('a code that leads to nobody changes nothing, and the list of units shows the way', async ({
  backend,
  openAppAs,
  context,
  picture,
}) => {
  await letGraceWork(backend);
  const service = backend.serviceClient();
  const { data: call } = await service
    .from('cad_incidents')
    .select('id, event_id')
    .eq('call_type', 'INTOX')
    .single()
    .throwOnError();
  const patient = { bubble_id: 'ana', patient_record: 'Ana Field', search_name: 'ana field' };
  await service
    .from('charts')
    .insert({ ...patient, reference_event: call.event_id, incident_record: call.id })
    .throwOnError();

  filmCode(film, 'https://example.com/menu');
  await context.grantPermissions(['camera']);
  const page = await openAppAs('grace@sentrova.test');
  await button(page, 'Receive a patient from a unit').click();
  await button(page, 'Scan transfer code').click();
  await expect(page.getByRole('alertdialog')).toContainText('Patient not found');
  await answer(page, 'Browse');
  await expect(button(page, /#3 · SYNCOPE.*No chart/)).toBeDisabled();
  await picture('receive-browse');
  await button(page, /#4 · INTOX/).click();
  await expect(shown(page, 'Ana Field')).toBeVisible();
});

test('the second unit on a call goes on with the patient whom the first one has charted', async ({
  backend,
  openAppAs,
}) => {
  const service = backend.serviceClient();
  const callId = await sendMaya(backend);
  const { data: medic } = await service
    .from('cad_units')
    .update({ status: 'Patient Contact', active_incident_id: callId })
    .eq('unit_id_searchable', 'MEDIC 2')
    .select('event_id')
    .single()
    .throwOnError();
  await service.from('charts').delete().eq('incident_record', callId).throwOnError();
  const ben = { patient_record: 'Ben Ode', reference_event: medic.event_id, incident_record: callId };
  await service
    .from('charts')
    .insert({ ...ben, bubble_id: 'ben', slug: 'MRN-BEN', wristband_id: 'BENODE22', met_by_unit: 'CART 1' })
    .throwOnError();

  const owen = await openAppAs('owen@sentrova.test');
  await openCall(owen);
  await expect(button(owen, 'Open Chart: Ben Ode')).toBeVisible();
  await button(owen, 'Start Chart').click();
  await owen.getByRole('textbox', { name: 'Age' }).fill('42');
  await button(owen, 'Create Patient').click();
  await expect(owen.getByRole('alertdialog')).toContainText(
    'Another unit has a chart for this call: Ben Ode.',
  );
  await answer(owen, 'Same patient');
  await expect(shown(owen, 'Ben Ode')).toBeVisible();
  await button(owen, 'Back').last().click();

  await openCall(owen);
  for (const status of ['Transporting', 'Arrival']) {
    await owen.getByRole('button', { name: status, exact: true }).click();
  }
  await button(owen, 'Show QR').click();
  await answer(owen, 'Same patient');
  await expect(shown(owen, 'MRN-BEN')).toBeVisible();
  const { data: charts } = await service
    .from('charts')
    .select('patient_record, patient_age')
    .eq('incident_record', callId)
    .throwOnError();
  expect(charts).toEqual([{ patient_record: 'Ben Ode', patient_age: '42' }]);
});

test('the next patient of a call gets a code of their own, and stays with that call when another one comes', async ({
  backend,
  openAppAs,
}) => {
  const service = backend.serviceClient();
  const callId = await sendMaya(backend);
  const ofCall = () =>
    service.from('charts').select('id, slug, patient_sex').eq('incident_record', callId).order('created_at');
  await service.from('charts').delete().eq('incident_record', callId).throwOnError();
  const atTent = (change = {}) =>
    service
      .from('cad_units')
      .update({ status: 'Arrival', ...change })
      .eq('unit_id_searchable', 'CART 1')
      .throwOnError();
  await atTent();
  const maya = await openAppAs('maya@sentrova.test');
  await openCall(maya);
  await button(maya, 'Show QR').click();
  await button(maya, /^Male/).click();
  const code = maya.getByRole('img', { name: 'Patient transfer code' });
  await expect(code).toBeVisible();
  await button(maya, 'Close').last().click();
  const { data: charts } = await ofCall().throwOnError();
  const grace = await backend.signedIn('grace@sentrova.test');
  const tent = { p_facility_name: 'Main Treatment Tent' };
  await grace.rpc('receive_patient', { p_chart_ref: charts[0]!.id, p_mrn: '', ...tent }).throwOnError();

  await openCall(maya);
  await expect(button(maya, 'Start Chart')).toBeVisible();
  await button(maya, 'Show QR').click();
  await expect(button(maya, 'Female')).toBeVisible();
  const { data: next } = await service
    .from('cad_incidents')
    .select('id, incident_num')
    .eq('call_type', 'INTOX')
    .single()
    .throwOnError();
  await atTent({ active_incident_id: next.id });
  await expect(shown(maya, `#${next.incident_num}`)).toBeVisible();
  await button(maya, 'Female').click();
  await answer(maya, 'Another patient');
  await expect(code).toBeVisible();
  const { data: both } = await ofCall().throwOnError();
  expect(both.map(({ patient_sex }) => patient_sex)).toEqual(['Male', 'Female']);
  await expect(shown(maya, both[1]!.slug)).toBeVisible();
  await button(maya, 'Close').last().click();

  // Dispatch ends the call while its patient is entered.
  await service.from('charts').delete().eq('incident_record', next.id).throwOnError();
  await openCall(maya);
  await button(maya, 'Show QR').click();
  let create = () => {};
  await maya.route('**/rest/v1/patients*', (route) => {
    create = () => void route.continue();
  });
  const isSent = maya.waitForRequest('**/rest/v1/patients*');
  await button(maya, /^Male/).click();
  await isSent;
  await atTent({ status: 'Available', active_incident_id: null });
  await expect(button(maya, 'Flag Down')).toBeVisible();
  create();
  await expect(code).toBeVisible();
});

/** Maya and Grace are both about to enter the patient of their call. */
const testCrew = test.extend<{ crew: { callId: string; maya: Page; grace: Page } }>({
  crew: async ({ backend, openAppAs, openBeside }, provide) => {
    const callId = await sendMaya(backend);
    await backend.serviceClient().from('charts').delete().eq('incident_record', callId).throwOnError();
    await letGraceWork(backend);
    await sendGraceAlong(backend);
    const grace = await openAppAs('grace@sentrova.test');
    const maya = await openBeside('maya@sentrova.test');
    for (const page of [maya, grace]) {
      await openCall(page);
      await button(page, 'Start Chart').click();
    }
    await provide({ callId, grace, maya });
  },
});

const enter = (page: Page, name: string, text: string) =>
  page.getByRole('textbox', { name, exact: true }).fill(text);

testCrew(
  'two begin one chart, one of them without a signal: it holds what both entered',
  async ({ backend, crew: { callId, grace, maya }, picture }) => {
    // Behind the stage Grace can only write it down.
    await enter(grace, 'First Name', 'Milo');
    await enter(grace, 'Last Name', 'Quist');
    await enter(grace, 'Age', '16');
    await enter(grace, 'Chief Complaint', 'Swollen lips');
    await grace.route(BACK_END, (route) => route.abort());
    await button(grace, 'Create Patient').click();
    await answer(grace, 'OK');
    await button(grace, 'Cancel').click();
    await answer(grace, 'Keep for later');

    await enter(maya, 'First Name', 'Milo');
    await enter(maya, 'Age', '15');
    await button(maya, 'Create Patient').click();
    await expect(button(maya, 'Create Patient')).toBeHidden();

    await grace.unroute(BACK_END);
    await openCall(grace);
    await button(grace, 'Edit Chart').click();
    await expect(grace.getByRole('textbox', { name: 'Last Name' })).toHaveValue('Quist');
    // Its answer gets lost: she isn't asked again.
    await loseAnswer(grace, '**/rest/v1/charts?*');
    await button(grace, 'Create Patient').click();
    await expect(grace.getByRole('alertdialog')).toContainText('Your unit has a chart for this call: Milo,');
    await answer(grace, 'Same patient');
    await expect(button(grace, /^Patient Name.*Milo Quist/)).toBeVisible();
    await expect(
      button(grace, /^Treatment Notes.*Grace Lin noted: Age: 16\. Chief complaint: Swollen lips\./),
    ).toBeVisible();
    await picture('chart-of-both');

    const { data: charts } = await backend
      .serviceClient()
      .from('charts')
      .select('patient_record, patient_age, chief_complaint')
      .eq('incident_record', callId)
      .throwOnError();
    expect(charts).toEqual([{ patient_record: 'Milo Quist', patient_age: '15', chief_complaint: 'ALLERGY' }]);
  },
);

testCrew(
  'two of a crew with a patient each: notes go into the right chart, and each has their own code',
  async ({ backend, crew: { callId, grace, maya } }) => {
    await enter(maya, 'First Name', 'Ada');
    await button(maya, 'Create Patient').click();
    await openCall(maya);
    await button(maya, 'Edit Chart').click();
    await button(maya, /^Treatment Notes/).click();
    await maya.getByRole('textbox').last().fill('Pen given to Ada');
    await button(maya, 'Save').click();

    await enter(grace, 'First Name', 'Bo');
    await button(grace, 'Create Patient').click();
    await answer(grace, 'Another patient');
    await expect(button(grace, 'Create Patient')).toBeHidden();
    await button(maya, 'Update').click();
    await openCall(maya);
    for (const status of ['Transporting', 'Arrival']) {
      await maya.getByRole('button', { name: status, exact: true }).click();
    }
    await button(maya, 'Show QR').click();
    await expect(shown(maya, 'Pen given to Ada')).toBeVisible();

    const { data: charts } = await backend
      .serviceClient()
      .from('charts')
      .select('patient_record, treatment_notes')
      .eq('incident_record', callId)
      .order('created_at')
      .throwOnError();
    expect(charts).toEqual([
      { patient_record: 'Ada', treatment_notes: 'Pen given to Ada' },
      { patient_record: 'Bo', treatment_notes: null },
    ]);
  },
);

testCrew(
  'two of a crew change the notes of one chart at the same moment, and both changes stay',
  async ({ backend, crew: { callId, grace, maya } }) => {
    await button(maya, 'Create Patient').click();
    await expect(button(maya, 'Create Patient')).toBeHidden();
    const charts = backend.serviceClient().from('charts');
    const before = { treatment_notes: 'Pulse 80. Skin dry.' };
    await charts.update(before).eq('incident_record', callId).throwOnError();
    await button(grace, 'Cancel').click();
    for (const [page, text] of [
      [maya, 'Pulse 90. Skin dry.'],
      [grace, 'Pulse 80. Skin wet.'],
    ] as const) {
      await openCall(page);
      await button(page, 'Edit Chart').click();
      await button(page, /^Treatment Notes.*Pulse 80/).click();
      await page.getByRole('textbox').last().fill(text);
      await button(page, 'Save').click();
    }
    await sendTogether([maya, grace], '**/rest/v1/charts?*');
    for (const page of [maya, grace]) await button(page, 'Update').click();
    await expect
      .poll(async () => {
        const stored = charts.select('treatment_notes').eq('incident_record', callId);
        return (await stored.single().throwOnError()).data.treatment_notes;
      })
      .toBe('Pulse 90. Skin wet.');
  },
);

/** Grace has asked for charts already when Maya's comes. Hers is sent by what this answers. */
async function pressTogether(grace: Page, maya: Page, graces = 'Create Patient'): Promise<() => void> {
  let send = () => {};
  const isReady = new Promise<void>((ready) => {
    void grace.route('**/rest/v1/patients*', (route) => {
      send = () => void route.continue();
      ready();
    });
  });
  await button(grace, graces).click();
  await isReady;
  await button(maya, 'Create Patient').click();
  await expect(button(maya, 'Create Patient')).toBeHidden();
  return send;
}

for (const unit of ['CART 1', 'MEDIC 9']) {
  testCrew(
    `two who press at the same moment go on in one chart, which ${unit} has begun`,
    async ({ backend, crew: { callId, grace, maya } }) => {
      await enter(maya, 'First Name', 'Milo');
      await enter(grace, 'First Name', 'Milo');
      await enter(grace, 'Age', '16');
      const send = await pressTogether(grace, maya);
      const begun = backend.serviceClient().from('charts').update({ met_by_unit: unit });
      await begun.eq('incident_record', callId).throwOnError();
      send();
      await answer(grace, 'Same patient');

      const charts = () =>
        backend
          .serviceClient()
          .from('charts')
          .select('patient_age, deletion_status')
          .eq('incident_record', callId)
          .order('created_at');
      await expect
        .poll(async () => (await charts()).data)
        .toEqual([
          { patient_age: '16', deletion_status: null },
          { patient_age: '16', deletion_status: 'pending' },
        ]);
    },
  );
}

testCrew(
  'who hasn’t said whether it is one patient is asked over the transfer code, which is then the other chart’s',
  async ({ backend, crew: { callId, grace, maya } }) => {
    const send = await pressTogether(grace, maya);
    send();
    await answer(grace, 'Cancel');
    await openCall(grace);
    for (const status of ['Transporting', 'Arrival']) {
      await grace.getByRole('button', { name: status, exact: true }).click();
    }
    await button(grace, 'Show QR').click();
    await expect(grace.getByRole('img', { name: 'Patient transfer code' })).toBeVisible();
    await answer(grace, 'Same patient');
    const { data: charts } = await backend
      .serviceClient()
      .from('charts')
      .select('slug')
      .eq('incident_record', callId)
      .order('created_at')
      .throwOnError();
    expect(charts).toHaveLength(2);
    await expect(shown(grace, charts[0]!.slug)).toBeVisible();
  },
);

testCrew(
  'who hasn’t said whether it is one patient is asked when they open theirs in “My Charts”, too',
  async ({ backend, crew: { callId, grace, maya } }) => {
    const send = await pressTogether(grace, maya);
    send();
    await answer(grace, 'Cancel');
    await button(grace, /^No triage.*ALLERGY$/).click();
    await answer(grace, 'Same patient');
    const charts = backend.serviceClient().from('charts').select('deletion_status');
    const ofCall = charts.eq('incident_record', callId).order('created_at');
    await expect
      .poll(async () => (await ofCall).data)
      .toEqual([{ deletion_status: null }, { deletion_status: 'pending' }]);
  },
);

testCrew(
  'a new code shows before it is known whether a colleague has begun a chart at the same moment',
  async ({ crew: { grace, maya } }) => {
    await button(grace, 'Cancel').click();
    await openCall(grace);
    for (const status of ['Transporting', 'Arrival']) {
      await grace.getByRole('button', { name: status, exact: true }).click();
    }
    await button(grace, 'Show QR').click();
    const send = await pressTogether(grace, maya, 'Female');
    // By then the signal has gone.
    await grace.route('**/rest/v1/chart_cards*', (route) => route.abort());
    send();
    await expect(grace.getByRole('img', { name: 'Patient transfer code' })).toBeVisible({ timeout: 5_000 });
    await grace.unroute('**/rest/v1/chart_cards*');
    await answer(grace, 'Same patient');
  },
);
