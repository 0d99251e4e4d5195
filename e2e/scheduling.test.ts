import { expect, test } from './journey';
import { answer, button, shown } from './person';

const TENT = 'Medical Aid Station';

test('Sofia adds a shift in a tent to a new event, publishes it, and Maya sees it open', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const scheduler = await backend.signedIn('sofia@sentrova.test');
  const event = {
    bubble_id: 'local_event_1',
    event_name: 'Harbor Lights',
    time_zone: 'America/Chicago',
    start_date: '2031-07-04T05:00:00Z',
    end_date: '2031-07-05T05:00:00Z',
  };
  await scheduler.rpc('create_event_with_shifts', { p_event: event }).throwOnError();

  const page = await openAppAs('sofia@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /^Unpublished/).click();
  await button(page, 'Add Shift').click();
  await button(page, /^Event/).click();
  await page.getByPlaceholder('Search events...').fill('harbor');
  await button(page, /^Harbor Lights/).click();
  await expect(shown(page, 'Pick a medical facility for this shift.')).toBeVisible();
  await button(page, /^Medical Facility/).click();
  await page.getByRole('radio', { name: TENT }).click();
  await expect(shown(page, TENT)).toBeVisible();
  await picture('create-shift');
  await button(page, 'Create Shift').click();
  await expect(page.getByRole('alertdialog')).toContainText('EMT shift for "Harbor Lights" saved');
  await answer(page, 'OK');

  await button(page, /Harbor Lights/).click();
  await button(page, 'Edit').click();
  await expect(shown(page, TENT)).toBeVisible();
  await button(page, 'Publish Shift').click();
  await picture('publish-shift');
  await page.getByRole('button', { name: 'Publish', exact: true }).click();
  await expect(page.getByRole('alertdialog')).toContainText('Shift Published');
  await answer(page, 'OK');

  const maya = await openBeside('maya@sentrova.test');
  await button(maya, /^Shifts/).click();
  await button(maya, /^Open Shifts/).click();
  await expect(shown(maya, 'Harbor Lights')).toBeVisible();
  await expect(shown(maya, TENT)).toBeVisible();
});
