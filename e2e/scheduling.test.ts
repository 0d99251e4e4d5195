import { expect, test } from './journey';
import { answer, button, shown } from './person';

test('Sofia puts a draft into a tent, publishes it, and Maya sees it open', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const service = backend.serviceClient();
  await service.from('shifts').update({ status: 'Cancelled' }).in('status', ['Open', 'Unpublished']);
  const { data: drafts } = await service
    .from('shifts')
    .update({ status: 'Unpublished', provider: null, assigned_facility: null, assigned_unit: null })
    .like('bubble_id', 'demo_%_open_pool_1')
    .select('event, events(event_name)')
    .returns<{ event: string; events: { event_name: string } }[]>()
    .throwOnError();
  const { event, events } = drafts[0]!;
  await service
    .from('medical_facilities')
    .insert({ bubble_id: 'gate', facility_name: 'Gate Tent', event })
    .throwOnError();

  const page = await openAppAs('sofia@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /^Unpublished/).click();
  await button(page, /EMT/).filter({ visible: true }).first().click();
  await button(page, /^Edit/).filter({ visible: true }).first().click();

  await button(page, /^Medical Facility/).click();
  await button(page, /^Gate Tent/).click();
  await expect(shown(page, 'Gate Tent')).toBeVisible();
  await picture('edit-shift');
  await button(page, 'Publish Shift').click();
  await picture('publish-shift');
  await page.getByRole('button', { name: 'Publish', exact: true }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Shift Published');
  await answer(page, 'OK');

  const maya = await openBeside('maya@sentrova.test');
  await button(maya, /^Shifts/).click();
  await button(maya, /^Open Shifts/).click();
  await expect(button(maya, `Interested: ${events.event_name}`)).toBeVisible();
  await expect(shown(maya, 'Gate Tent')).toBeVisible();
});
