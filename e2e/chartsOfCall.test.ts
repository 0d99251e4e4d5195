import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { letGraceWork, runningShiftOf, sendMaya } from './atWork';
import { BACK_END, expect, test } from './journey';
import { answer, button, legacyIdOf, loseAnswer, openCall, sendTogether, shown } from './person';

/** Puts Grace on the crew of Maya's cart. */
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
    // Grace is behind the stage, where there is no signal. The app can only keep what she enters.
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
    // The answer to Grace's change gets lost. The app sends it again without asking her a second time.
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
  'a medic enters her second patient without a signal: she still finds the first one’s chart, and each gets their own',
  async ({ backend, crew: { callId, maya } }) => {
    await enter(maya, 'First Name', 'Ada');
    await button(maya, 'Create Patient').click();
    await openCall(maya);
    await button(maya, 'Start Chart').click();
    await enter(maya, 'First Name', 'Bo');
    await maya.route(BACK_END, (route) => route.abort());
    await button(maya, 'Create Patient').click();
    await answer(maya, 'OK');
    await button(maya, 'Cancel').click();
    await answer(maya, 'Keep for later');

    await openCall(maya);
    await button(maya, 'Edit Chart').click();
    await expect(button(maya, /^Patient Name.*Ada/)).toBeVisible();
    await button(maya, 'Back').last().click();
    await maya.unroute(BACK_END);
    await openCall(maya);
    await button(maya, 'Start Chart').click();
    await expect(maya.getByRole('textbox', { name: 'First Name' })).toHaveValue('Bo');
    await button(maya, 'Create Patient').click();
    await answer(maya, 'Another patient');
    await expect(button(maya, 'Create Patient')).toBeHidden();

    const { data: charts } = await backend
      .serviceClient()
      .from('charts')
      .select('patient_record')
      .eq('incident_record', callId)
      .order('created_at')
      .throwOnError();
    expect(charts.map(({ patient_record }) => patient_record)).toEqual(['Ada', 'Bo']);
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
    await expect(maya.getByRole('alertdialog')).toContainText('This code is for Ada');
    await answer(maya, 'Same patient');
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

testCrew(
  'two begin a chart at the same moment: whoever has the newer one is told of the other, and both stay',
  async ({ backend, crew: { callId, grace, maya }, picture }) => {
    await enter(maya, 'First Name', 'Milo');
    await enter(grace, 'Age', '16');
    // Grace's phone has already looked for other charts when Maya's chart is created. Maya's phone looks for others only
    // when Grace's chart is there.
    const sendGraces = await hold(grace, '**/rest/v1/patients*');
    await button(grace, 'Create Patient').click();
    await sendGraces.isAsked;
    const createMayas = await hold(maya, '**/rest/v1/patients*');
    await button(maya, 'Create Patient').click();
    await createMayas.isAsked;
    const lookForMaya = await hold(maya, '**/rest/v1/chart_cards*');
    createMayas.go();
    await lookForMaya.isAsked;
    sendGraces.go();
    await expect(grace.getByRole('alertdialog')).toContainText(
      'A colleague started a chart for this call before you: Milo, met at ',
    );
    await picture('newer-chart');
    const looked = maya.waitForResponse('**/rest/v1/chart_cards*');
    lookForMaya.go();
    await looked;

    await answer(grace, 'Open their chart');
    await button(grace, 'I Understand, Proceed').click();
    await expect(shown(grace, 'Milo')).toBeVisible();
    // If the app asked Maya anything, the question would cover this button.
    await openCall(maya);
    await button(maya, 'Edit Chart').click();
    await expect(button(maya, /^Patient Name.*Milo/)).toBeVisible();
    const { data: charts } = await backend
      .serviceClient()
      .from('charts')
      .select('patient_record, patient_age, deletion_status')
      .eq('incident_record', callId)
      .order('created_at')
      .throwOnError();
    expect(charts).toEqual([
      { patient_record: 'Milo', patient_age: null, deletion_status: null },
      { patient_record: 'Unknown patient', patient_age: '16', deletion_status: null },
    ]);
  },
);

testCrew(
  'a new transfer code shows at once, and the notice of a colleague’s chart lies over it',
  async ({ crew: { grace, maya } }) => {
    await button(grace, 'Cancel').click();
    await openCall(grace);
    for (const status of ['Transporting', 'Arrival']) {
      await grace.getByRole('button', { name: status, exact: true }).click();
    }
    await button(grace, 'Show QR').click();
    const create = await hold(grace, '**/rest/v1/patients*');
    await button(grace, 'Female').click();
    await create.isAsked;
    await button(maya, 'Create Patient').click();
    await expect(button(maya, 'Create Patient')).toBeHidden();
    const look = await hold(grace, '**/rest/v1/chart_cards*');
    create.go();
    await expect(grace.getByRole('img', { name: 'Patient transfer code' })).toBeVisible();
    look.go();
    await answer(grace, 'Open their chart');
    await button(grace, 'I Understand, Proceed').click();
    await expect(grace.getByRole('tab', { name: 'Vitals' })).toBeVisible();
  },
);

/** Holds back what this page sends to this address, until `go` is called. */
async function hold(page: Page, address: string) {
  let go = () => {};
  let ask = () => {};
  const mayGo = new Promise<void>((resolve) => (go = resolve));
  const isAsked = new Promise<void>((resolve) => (ask = resolve));
  await page.route(address, async (route) => {
    ask();
    await mayGo;
    await route.fallback();
  });
  return { isAsked, go };
}
