import { expect, test } from './journey';
import { answer, button, shown } from './person';

test('An event from a project brings its shifts and keeps the link', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('sofia@sentrova.test');
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, 'Create event').click();
  await button(page, /^Advanced: link project/).click();

  await page.getByPlaceholder('Search by event name or project #...').fill('prairie');
  await expect(shown(page, '1 project')).toBeVisible();
  await picture('link-project');
  await button(page, /^Link Prairie Wind/).click();
  await expect(shown(page, 'Linked to: Prairie Wind Weekender')).toBeVisible();
  await button(page, /^Venue/).click();
  await page.getByPlaceholder('Search venues...').fill('IL');
  await button(page, /^IL \//)
    .first()
    .click();
  await expect(shown(page, 'Linked to: Prairie Wind Weekender')).toBeVisible();
  await picture('event-details');
  await button(page, 'Next').click();
  await expect(shown(page, 'Suggested from project')).toBeVisible();
  await picture('event-dates');
  await button(page, 'Next').click();
  await expect(shown(page, 'Linked to Prairie Wind Weekender')).toBeVisible();
  await page
    .getByRole('switch', { name: /EMT Supervisor/ })
    .first()
    .click();
  await picture('event-review');
  await button(page, 'Create Event').filter({ visible: true }).click();
  await expect(page.getByRole('alertdialog')).toContainText('"Prairie Wind Weekender" and 14 shifts saved.');
  await answer(page, 'OK');
  await expect(button(page, /^Advanced: link project/)).toBeVisible();

  const { data: events } = await backend
    .serviceClient()
    .from('events')
    .select('project_label, projects (project_name), shifts (status)')
    .like('bubble_id', 'local_event_%')
    .throwOnError();
  expect(events).toEqual([
    {
      project_label: 'Prairie Wind Weekender',
      projects: { project_name: 'Prairie Wind Weekender' },
      shifts: Array.from({ length: 14 }, () => ({ status: 'Unpublished' })),
    },
  ]);
});
