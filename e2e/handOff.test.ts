import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';

import { letGraceWork, sendMaya } from './atWork';
import { browserWith } from './browser';
import { fakeCamera, filmCode } from './fakeCamera';
import { BACK_END, expect, test } from './journey';
import { answer, button, openCall, shown } from './person';

const folder = mkdtempSync(path.join(tmpdir(), 'sentrova-transfer-'));
const film = path.join(folder, 'code.y4m');
test.use({ launchOptions: browserWith(...fakeCamera(film)) });
test.afterAll(() => rmSync(folder, { recursive: true, force: true }));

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
  // Without a connection the patient can't be sent. The entered data is kept with the call.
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
  // There is no signal at the tent.
  await maya.route(BACK_END, (route) => route.abort());
  await button(maya, 'Show QR').click();
  await expect(maya.getByRole('img', { name: 'Patient transfer code' })).toBeVisible();
  await expect(shown(maya, 'Epinephrine pen by his friend')).toBeVisible();

  const { data: chart } = await service
    .from('charts')
    .select(
      'id, bubble_id, slug, reference_event, minor, linked_incident, is_alert, decisional_capacity_bool',
    )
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

  // A colleague's phone has begun a second chart for the call at the same moment.
  const ofCall = { reference_event: chart.reference_event, incident_record: callId };
  await service
    .from('charts')
    .insert({ ...ofCall, patient_record: 'Unknown patient', patient_age: '15', patient_sex: 'Female' })
    .throwOnError();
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
  const second = button(grace, /^Another chart from the same call: Unknown patient, 15, Female, MRN-/);
  await expect(second).toBeVisible();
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
  await second.click();
  await button(grace, 'I Understand, Proceed').click();
  await expect(shown(grace, 'Unknown patient')).toBeVisible();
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
  await expect(owen.getByRole('alertdialog')).toContainText('A unit has a chart for this call: Ben Ode.');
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

  // Dispatch ends the call while Maya enters its patient.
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
