import { formatTime24 } from '../src/lib/time/time24';

import { expect, test } from './journey';
import { answer, button, shown, unlock } from './person';

test.use({ timezoneId: 'America/Los_Angeles' });

test('Sofia creates an event in two minutes from Resources, in the venue’s zone though her phone is elsewhere', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const page = await openAppAs('sofia@sentrova.test');
  async function open() {
    await button(page, 'Resources').click();
    await button(page, /^Scheduling/).click();
    await button(page, 'Create event').click();
  }
  await open();

  await button(page, /^Name/).click();
  await page.getByRole('textbox', { name: 'Event Name' }).fill('Harbor Lights');
  await button(page, 'Save').click();
  await expect(shown(page, 'Harbor Lights')).toBeVisible();
  await button(page, /^Venue/).click();
  await page.getByPlaceholder('Search venues…').fill('palisade');
  await button(page, /^NJ \/ Palisade/).click();
  await expect(shown(page, 'NJ')).toBeVisible();
  await expect(page.getByText(/^Times shown in the venue's time zone \(E[SD]T\)\.$/)).toBeVisible();

  // The entered event is still there after a restart of the app.
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain('Harbor Lights');
  await page.reload();
  await unlock(page);
  await open();
  await expect(shown(page, 'Harbor Lights')).toBeVisible();
  await expect(shown(page, 'NJ')).toBeVisible();

  const start = (await button(page, /^At/).first().innerText()).match(/\d\d:\d\d/)![0];
  await picture('quick-event');
  await button(page, 'Create Event').filter({ visible: true }).last().click();
  await expect(page.getByRole('alertdialog')).toContainText('"Harbor Lights" saved.');
  await answer(page, 'OK');
  await expect(button(page, 'Create event')).toBeVisible();

  const { data: event } = await backend
    .serviceClient()
    .from('events')
    .select('start_date, time_zone, state')
    .eq('event_name', 'Harbor Lights')
    .single()
    .throwOnError();
  expect(event).toMatchObject({ time_zone: 'America/New_York', state: 'NJ' });
  expect(formatTime24(event.start_date, 'America/New_York')).toBe(start);
});
