import type { Page } from '@playwright/test';

import { putMayaToWork } from './atWork';
import { expect, test } from './journey';
import { answer, button, shown, unlock } from './person';

const FLASH = 'INCIDENT ASSIGNED';

/** Waits for the alert about a new call, which fades in. */
async function seeFlash(page: Page, text: string): Promise<void> {
  const flash = page.getByRole('alert').filter({ hasText: FLASH }).last();
  await expect(flash).toHaveText(FLASH + text);
  await expect(flash).toHaveCSS('opacity', '1');
}

test.describe('without a position', () => {
  test('Maya puts off getting ready, and comes back to it', async ({ backend, openAppAs, picture }) => {
    const unit = await putMayaToWork(backend, 'Start of Shift');
    const page = await openAppAs('maya@sentrova.test');
    await button(page, "I'm Ready →").click();
    await picture('ready-up');
    // What the ready-up screen covers is neither read out nor reached by keyboard.
    await expect(button(page, 'Resources')).toHaveCount(0);
    await button(page, 'Continue →').focus();
    await page.keyboard.press('Tab');
    await expect(page.locator('button:focus')).toHaveCount(0);
    await button(page, 'Continue →').click();
    await expect(page.getByText('Location access needed')).toBeVisible();
    await picture('ready-up-denied');
    await button(page, 'Not now').click();

    await page.reload();
    await unlock(page);
    await expect(button(page, 'Start of shift')).toBeVisible();
    await picture('start-of-shift');
    await button(page, 'Start of shift').click();
    await expect(page.getByText('Your unit is getting ready')).toBeVisible();

    // The ready-up screen closes during the unit's meal break. Otherwise Maya could end the whole crew's break from there.
    const service = backend.serviceClient();
    const setStatus = (status: string) =>
      service.from('cad_units').update({ status }).eq('id', unit.id).throwOnError();
    const readyUp = page.getByRole('dialog', { name: 'Ready up' });
    await setStatus('OOS - Meal Break');
    await expect(readyUp).toBeHidden();
    await setStatus('Start of Shift');
    await expect(readyUp).toBeVisible();

    // A call with a patient comes before getting ready.
    const calls = service
      .from('cad_incidents')
      .select('id')
      .eq('event_id', unit.event_id)
      .eq('incident_num', 4);
    const assigned = {
      status: 'Assigned',
      active_incident_id: (await calls.single().throwOnError()).data.id,
    };
    await service.from('cad_units').update(assigned).eq('id', unit.id).throwOnError();
    await expect(readyUp).toBeHidden();
    await expect(shown(page, 'Active Incident · #4')).toBeVisible();
  });

  test('Maya, who has checked in by mistake, takes it back before her unit is ready', async ({
    backend,
    openAppAs,
    picture,
  }) => {
    await putMayaToWork(backend, 'Start of Shift');
    const page = await openAppAs('maya@sentrova.test');
    await button(page, 'Undo Check-In').click();
    await picture('ready-up-undone');
    await answer(page, 'Undo Check-In');
    await expect(page.getByText('Your unit is getting ready')).toBeHidden();
    await expect(button(page, /^Check In/).first()).toBeVisible();
  });
});

test.describe('with a position', () => {
  test.use({ permissions: ['geolocation'], geolocation: { latitude: 40.7447, longitude: -73.9485 } });

  test('Dario sends Maya to a patient: she is alerted once and works the call', async ({
    backend,
    openAppAs,
    picture,
  }) => {
    const unit = await putMayaToWork(backend, 'Start of Shift');
    const dario = await backend.signedIn('dario@sentrova.test');
    const page = await openAppAs('maya@sentrova.test');
    await button(page, "I'm Ready →").click();
    await button(page, 'Continue →').click();
    await button(page, 'Go Available').click();
    await expect(button(page, 'Flag Down')).toBeVisible();

    async function assign(callType: string): Promise<string> {
      const { data: call } = await dario
        .from('cad_incidents')
        .select('id')
        .eq('event_id', unit.event_id)
        .eq('call_type', callType)
        .single()
        .throwOnError();
      const assigned = { status: 'Assigned', active_incident_id: call.id };
      await dario.from('cad_units').update(assigned).eq('id', unit.id).throwOnError();
      return call.id;
    }
    await button(page, 'Flag Down').click();
    await expect(button(page, 'Confirm Flag Down')).toBeVisible();
    const callId = await assign('ALLERGY');
    await seeFlash(page, 'ALLERGY#5Dock 3');
    // The alert covers the button, so a tap on it must not confirm the flag-down.
    await button(page, 'Confirm Flag Down').tap({ force: true });
    await picture('incident-alert');
    await expect(page.getByText(FLASH)).toHaveCount(0);
    await expect(button(page, 'Confirm Flag Down')).toBeVisible();

    const call = shown(page, 'Active Incident · #5');
    await page.reload();
    await unlock(page);
    await expect(call).toBeVisible();
    await page.waitForTimeout(1_000);
    await expect(page.getByText(FLASH)).toBeHidden();
    await picture('console-call');
    await button(page, 'Update status').click();
    const steps = ['En Route', 'On Scene', 'Patient Contact', 'Transporting', 'Arrival', 'Available'];
    for (const status of steps) {
      await page.getByRole('button', { name: status, exact: true }).click();
      if (status === 'On Scene') {
        await button(page, 'Add Note').click();
        await page.getByRole('textbox', { name: 'Type your note...' }).fill('Awake and talking');
        await button(page, 'Save note').click();
        await expect(page.getByText('UNIT CART 1: Awake and talking')).toBeVisible();
        await picture('active-incident');
      }
    }
    await expect(button(page, 'Flag Down')).toBeVisible();
    const { data: log } = await dario
      .from('cad_incident_logs')
      .select('action')
      .eq('incident_id', callId)
      .eq('unit_id_searchable', 'CART 1')
      .order('logged_at')
      .throwOnError();
    expect(log.map(({ action }) => action)).toEqual([
      ...['Assigned', 'En Route', 'On Scene'].map((status) => `UNIT CART 1 ▶ ${status.toUpperCase()}`),
      'UNIT CART 1: Awake and talking',
      ...steps.slice(2).map((status) => `UNIT CART 1 ▶ ${status.toUpperCase()}`),
    ]);

    await page.goto(`${backend.url}/favicon.ico`);
    await assign('SYNCOPE');
    await page.goto(backend.url);
    // Anybody who holds the locked phone can read the alert, so it says nothing about the patient.
    await seeFlash(page, '#3');
    await picture('incident-alert-over-lock');
    await unlock(page);
    await seeFlash(page, 'SYNCOPE#3Post 2');

    // The answers come while the splash plays.
    await page.goto(`${backend.url}/favicon.ico`);
    await assign('INTOX');
    await backend.fault({ kind: 'slow', times: null, delayMs: 100 });
    await page.goto(backend.url);
    await unlock(page);
    await expect(shown(page, 'Active Incident · #4')).toBeVisible();
  });

  test('Maya checks in late to a unit that is at its patient: she is alerted once', async ({
    backend,
    openAppAs,
  }) => {
    const unit = await putMayaToWork(backend, 'Available');
    const service = backend.serviceClient();
    const calls = service.from('cad_incidents').select('id').eq('call_type', 'ALLERGY');
    const onScene = { status: 'On Scene', active_incident_id: (await calls.single().throwOnError()).data.id };
    const notThere = { clock_in: null, enroute: null, status: 'Confirmed' };
    await service.from('shifts').update(notThere).eq('assigned_unit', unit.bubble_id).throwOnError();
    await service.from('cad_units').update(onScene).eq('id', unit.id).throwOnError();
    await service.from('device_tokens').delete().neq('expo_push_token', '').throwOnError();
    const page = await openAppAs('maya@sentrova.test');
    await expect.poll(async () => (await service.from('device_tokens').select()).data).toHaveLength(1);
    await button(page, 'On My Way').click();
    await button(page, "I'm on my way").click();
    await button(page, 'Check In').click();
    await expect(page.getByText(FLASH)).toBeVisible();
    await expect(page.getByText(FLASH)).toHaveCount(0);
    await page.reload();
    await unlock(page);
    await expect(shown(page, 'Active Incident · #5')).toBeVisible();
    await page.waitForTimeout(1_000);
    await expect(page.getByText(FLASH)).toBeHidden();
  });

  test('Maya reports a patient whose place nobody can describe in time', async ({
    backend,
    context,
    openAppAs,
    picture,
  }) => {
    const { event_id: eventId } = await putMayaToWork(backend, 'Available');
    await backend.fault({ kind: 'silent', path: 'cad-describe-location', times: null });
    const page = await openAppAs('maya@sentrova.test');
    await button(page, 'Flag Down').click();
    await expect(page.getByText('40.74470, -73.94850')).toBeVisible();
    await picture('flag-down');
    await button(page, 'Cancel').click();
    await context.setGeolocation({ latitude: 40.7487, longitude: -73.9485 });
    await button(page, 'Flag Down').click();
    await expect(page.getByText('40.74870, -73.94850')).toBeVisible();
    await button(page, 'Confirm Flag Down').click();
    await page.getByRole('radio', { name: /Already with patient/ }).click();
    await button(page, 'Create Incident').click();

    await expect(page.getByText(/^Active Incident · #\d+$/)).toBeVisible();
    const { data: calls } = await backend
      .serviceClient()
      .from('cad_incidents')
      .select('status, involved_units')
      .eq('event_id', eventId)
      .eq('call_type', 'FLAG')
      .throwOnError();
    expect(calls).toEqual([{ status: 'In Progress', involved_units: ['CART 1'] }]);
  });

  test('Grace reports a patient while somebody else is out from her tent, and hears who comes', async ({
    backend,
    openAppAs,
    picture,
  }) => {
    const service = backend.serviceClient();
    const page = await openAppAs('grace@sentrova.test');
    await button(page, "Confirm I'm on-site").click();
    await expect(button(page, 'Flag Down')).toBeVisible();
    const { data: call } = await service
      .from('cad_incidents')
      .select('id, event_id')
      .eq('call_type', 'ALLERGY')
      .single()
      .throwOnError();
    await service
      .from('cad_units')
      .update({ status: 'En Route', active_incident_id: call.id, crew_1: 'somebody' })
      .eq('event_id', call.event_id)
      .eq('unit_id_searchable', 'Main Treatment Tent')
      .select()
      .single()
      .throwOnError();

    await button(page, 'Flag Down').click();
    await button(page, 'Confirm Flag Down').click();
    await page.getByRole('radio', { name: /Already with patient/ }).click();
    await button(page, 'Create Incident').click();
    await expect(page.getByRole('alertdialog')).toContainText(
      /Call #\d+ is with dispatch. No unit is on it yet./,
    );
    await picture('flag-down-without-unit');
  });

  test('Maya goes home from a call: she is asked, and her unit is logged off until dispatch readies it', async ({
    backend,
    openAppAs,
    openBeside,
    picture,
  }) => {
    const unit = await putMayaToWork(backend, 'Available');
    const hours = (count: number) => new Date(Date.now() + count * 3_600_000).toISOString();
    const service = backend.serviceClient();
    const times = { clock_in: hours(-8), shift_start_date: hours(-8), shift_end_date: hours(0.2) };
    await service.from('shifts').update(times).eq('assigned_unit', unit.bubble_id).throwOnError();
    const page = await openAppAs('dario@sentrova.test');
    const maya = await openBeside('maya@sentrova.test', {
      permissions: ['geolocation'],
      geolocation: { latitude: 40.7447, longitude: -73.9485 },
    });
    await button(page, 'Dispatch Console').click();
    await button(page, /^Ironbridge Tip-Off/).click();
    await page.getByRole('tab', { name: 'Units' }).click();
    const card = page.getByTestId('unit-CART 1');
    await card.click();
    await button(page, '#5 ALLERGY').click();

    await expect(maya.getByText(FLASH)).toBeVisible();
    await service.from('cad_units').update({ status: 'On Scene' }).eq('id', unit.id).throwOnError();
    await button(maya, /^Current event|Time to check out/).click();
    await button(maya, 'Check Out').click();
    await expect(maya.getByRole('alertdialog')).toContainText("#5 ALLERGY isn't finished.");
    // The question itself has the focus, and none of its buttons. So a key that somebody is just typing gives no answer.
    await expect(maya.getByRole('alertdialog')).toBeFocused();
    await answer(maya, 'Check out anyway');
    await expect(maya.getByRole('alertdialog')).toContainText('You have open charts');
    await answer(maya, 'Check out anyway');
    await answer(maya, 'Check Out');
    await expect(card).toContainText('Logged Off');
    await card.click();
    await button(page, 'Activate for Start of Shift').click();
    await expect(card).toContainText('Nobody checked in');
    await picture('dispatch-left-alone');
    await card.click();
    await button(page, '#5 ALLERGY').click();
    await page.getByRole('tab', { name: 'Incidents' }).click();
    const call = page.getByTestId('incident-5');
    await expect(call).toContainText('Nobody checked in');
    await picture('dispatch-call-left-alone');
    await call.click();
    // A unit that is a tent has a longer name, which must fit too.
    const name = 'Medical Treatment Tent at North Gate';
    await service.from('cad_units').update({ unit_id_searchable: name }).eq('id', unit.id).throwOnError();
    const tag = button(page, `${name} Nobody checked in`);
    await expect(tag).toBeInViewport({ ratio: 1 });
    await tag.click();
    await expect(button(page, 'Clear Unit')).toBeVisible();
  });
});
