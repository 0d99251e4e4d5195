import { putMayaToWork } from './atWork';
import { BACK_END, expect, test } from './journey';
import { answer, button, legacyIdOf, loseAnswer, shown, unlock } from './person';

const ago = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
const PLACE = { permissions: ['geolocation'], geolocation: { latitude: 40.7447, longitude: -73.9485 } };

test.describe('at work', () => {
  test.use(PLACE);

  test('the page is the console of the event from check-in to check-out', async ({
    backend,
    openAppAs,
    picture,
  }) => {
    const page = await openAppAs('maya@sentrova.test');
    await expect(button(page, 'Check In')).toBeVisible();
    await picture('home');
    const unit = await putMayaToWork(backend, 'Available');
    await expect(shown(page, 'Unit CART 1')).toBeVisible();
    await expect(button(page, 'Check In')).toBeHidden();
    await picture('console');

    await page.setViewportSize({ width: 820, height: 1180 });
    await button(page, 'Flag Down').click();
    await expect(button(page, 'Confirm Flag Down')).toBeVisible();
    await page.setViewportSize({ width: 1180, height: 820 });
    await expect(shown(page, 'My Charts')).toBeVisible();
    await expect(button(page, 'Confirm Flag Down')).toBeVisible();
    await button(page, 'Cancel').click();
    await page.reload();
    await unlock(page);
    await expect(page.getByRole('heading', { name: 'My Charts' })).toBeVisible();
    await page.setViewportSize({ width: 390, height: 844 });
    await expect(page.getByRole('heading', { name: 'My Charts' })).toBeVisible();

    const dario = await backend.signedIn('dario@sentrova.test');
    const calls = dario.from('cad_incidents').select('id').eq('event_id', unit.event_id);
    const { data: call } = await calls.eq('call_type', 'ALLERGY').single().throwOnError();
    const sent = { status: 'Assigned', active_incident_id: call.id };
    await dario.from('cad_units').update(sent).eq('id', unit.id).throwOnError();
    await expect(shown(page, 'Active Incident · #5')).toBeVisible();
    await picture('console-incident');

    const maya = await legacyIdOf(backend, 'maya@sentrova.test');
    const service = backend.serviceClient();
    const over = { clock_out: new Date().toISOString(), status: 'Completed' as const };
    await service
      .from('shifts')
      .update(over)
      .eq('provider', maya)
      .is('clock_out', null)
      .not('clock_in', 'is', null);
    await expect(shown(page, 'Active Incident · #5')).toBeHidden();
    await expect(page.getByRole('heading', { name: 'Dashboard' })).toBeVisible();
  });

  test('a tent sees by itself which unit brings a patient, until that is free again', async ({
    backend,
    openAppAs,
    picture,
  }) => {
    const page = await openAppAs('grace@sentrova.test');
    await button(page, "Confirm I'm on-site").click();
    await expect(button(page, 'Main Treatment Tent · RN')).toBeVisible();

    const service = backend.serviceClient();
    const { data: medic } = await service
      .from('cad_units')
      .select('id, event_id')
      .eq('unit_id_searchable', 'MEDIC 2')
      .single()
      .throwOnError();
    const { data: call } = await service
      .from('cad_incidents')
      .update({ destination_facility: 'Main Treatment Tent' })
      .eq('event_id', medic.event_id!)
      .eq('call_type', 'SYNCOPE')
      .select('id')
      .single()
      .throwOnError();
    const setOut = { status: 'Transporting', active_incident_id: call.id };
    await service.from('cad_units').update(setOut).eq('id', medic.id).throwOnError();
    const incoming = button(page, 'Incoming: MEDIC 2');
    // The incoming patient is in sight, however many patients the tent has already.
    await expect(incoming).toBeInViewport();
    await picture('console-tent');
    await incoming.click();
    await expect(button(page, 'Scan transfer code')).toBeVisible();
    await page.goBack();

    await service.from('cad_units').update({ status: 'Available' }).eq('id', medic.id).throwOnError();
    await expect(incoming).toBeHidden();
  });

  test('Owen forgot to check out, and tells afterwards when he left', async ({
    backend,
    openAppAs,
    picture,
  }) => {
    const owen = await legacyIdOf(backend, 'owen@sentrova.test');
    const endShift = (shift_end_date: string) =>
      backend
        .serviceClient()
        .from('shifts')
        .update({ shift_end_date, requires_wrap_up: false })
        .eq('provider', owen)
        .is('clock_out', null)
        .not('clock_in', 'is', null)
        .throwOnError();
    await endShift(ago(20));
    const page = await openAppAs('owen@sentrova.test');
    const forgotten = button(page, 'Forgot to check out?');
    await expect(forgotten).toBeVisible();
    await picture('forgotten-check-out');

    // The office extends the shift, and the question goes.
    await endShift(ago(-60));
    await expect(forgotten).toBeHidden();
    await endShift(ago(20));
    await forgotten.click();
    await page.getByRole('textbox').fill('The radio kept me');
    await button(page, /^Submit|^Save|^Confirm/).click();
    await expect(forgotten).toBeHidden();
  });
});

test('on a tablet held sideways, photos take the place of shifts only if there are none', async ({
  backend,
  openBeside,
}) => {
  await backend.fault({ kind: 'refuse', path: 'whole_shifts', times: null });
  const page = await openBeside('maya@sentrova.test', { viewport: { width: 1180, height: 820 } });
  await expect(shown(page, "This didn't load")).toBeVisible();
  await expect(shown(page, 'Inside the Perimeter')).toBeHidden();
  await backend.liftFaults();
  await button(page, 'Try again').click();
  await expect(shown(page, 'Inside the Perimeter')).toBeVisible();

  await backend.fault({ kind: 'refuse', path: 'whole_shifts', times: null });
  await page.reload();
  await expect(
    page
      .getByText(/^Not current/)
      .filter({ visible: true })
      .first(),
  ).toBeVisible();
  await expect(shown(page, 'Inside the Perimeter')).toBeVisible();
});

test('a task whose answer gets lost is there once, and a tick without a network says that it failed', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('maya@sentrova.test');
  await button(page, /^\d+ tasks? needs? your attention/).click();
  await expect(page.getByRole('checkbox', { name: 'Done: Wash the red polo' })).toBeVisible();
  await picture('my-tasks');

  await button(page, 'Add').click();
  await button(page, /^Title/).click();
  await page.getByRole('textbox').fill('Call the depot');
  await button(page, 'Save').filter({ visible: true }).click();
  await button(page, /^Due date/).click();
  await button(page, 'Confirm').click();
  await picture('task-editor');
  await loseAnswer(page, '**/rest/v1/tasks*');
  await button(page, 'Save').filter({ visible: true }).click();
  const tick = page.getByRole('checkbox', { name: 'Done: Call the depot' });
  await expect(tick).toHaveCount(1);

  await page.route(BACK_END, (route) => route.abort());
  await tick.click();
  await expect(page.getByRole('alertdialog')).toContainText('"Call the depot" is still open');
  await answer(page, 'OK');
  await expect(tick).not.toBeChecked();
  await page.unroute(BACK_END);
  await tick.click();
  await expect(shown(page, 'Completed')).toBeVisible();
  await expect(tick).toBeChecked();
});

test('a beta tester reads what is new, and opens the event to practise at', async ({
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('owen@sentrova.test');
  await button(page, 'Resources').click();
  await expect(shown(page, "Updated — see what's changed")).toBeVisible();
  await button(page, "What's New in Beta").click();
  await button(page, /^Charting/).click();
  await picture('beta-notes');
  await button(page, 'Open Crew Training Day →').click();
  await expect(shown(page, 'Crew Training Day')).toBeVisible();
  await picture('training-event');
});

test('Marcus corrects the count of a waiting report and sends it, and Elena hears that he was quicker', async ({
  openAppAs,
  openBeside,
  picture,
}) => {
  const marcus = await openAppAs('marcus@sentrova.test');
  const elena = await openBeside('elena@sentrova.test');
  for (const page of [elena, marcus]) await button(page, /1\sdeceased/).click();
  await picture('confirm-report');
  await marcus.getByRole('textbox', { name: 'Deceased patients' }).fill('0');
  await elena.route('**/approve-report-confirmation', (route) =>
    setTimeout(() => void route.continue(), 1500),
  );
  await button(elena, 'Reject').click();
  await button(marcus, 'Approve & send').click();
  await answer(marcus, 'OK');
  await expect(button(marcus, /1\sdeceased/)).toBeHidden();
  await expect(shown(elena, 'Marcus Hale has already approved this report.')).toBeVisible();
  await button(elena, 'Close').click();
  await expect(button(elena, /1\sdeceased/)).toBeHidden();
});
