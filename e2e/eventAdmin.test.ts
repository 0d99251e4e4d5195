import type { Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

import { expect, test } from './journey';
import { answer, button, legacyIdOf, shown } from './person';

const SOFIA = 'sofia@sentrova.test';
const MARCUS = 'marcus@sentrova.test';
const DARIO = 'dario@sentrova.test';
const CHICAGO_NOON = 'T18:00:00Z';

/** The day this many days from now, such as "2027-01-05". */
const dayAhead = (days: number) => new Date(Date.now() + days * 86_400_000).toISOString().slice(0, 10);
const noonAhead = (days: number) => dayAhead(days) + CHICAGO_NOON;

interface PlannedShift {
  /** The day of the event, counted from 1. */
  day: number;
  provider?: string;
  status?: string;
}

/** Creates an event of three days in Chicago that begins in a month, with these shifts of four hours each. */
async function planEvent(backend: TestBackend, name: string, shifts: PlannedShift[]): Promise<string> {
  const service = backend.serviceClient();
  const { data: festival } = await service
    .from('events')
    .select('venue')
    .eq('event_name', 'Prairie Wind Weekender')
    .limit(1)
    .single()
    .throwOnError();
  const event = { bubble_id: name, event_name: name, venue: festival.venue };
  await service
    .from('events')
    .insert({ ...event, start_date: noonAhead(30), end_date: noonAhead(32) })
    .throwOnError();
  const rows = shifts.map(({ day, provider, status }, index) => ({
    bubble_id: `${name} ${index}`,
    event: name,
    type: 'EMT',
    provider: provider ?? null,
    status: status ?? (provider ? 'Assigned' : 'Open'),
    shift_start_date: noonAhead(29 + day),
    shift_end_date: `${dayAhead(29 + day)}T22:00:00Z`,
  }));
  await service.from('shifts').insert(rows).throwOnError();
  return name;
}

async function openEvent(page: Page, name: string) {
  await button(page, 'Resources').click();
  await button(page, /^Scheduling/).click();
  await button(page, /^Search/).click();
  await page.getByLabel('Search events...').fill(name);
  await button(page, new RegExp(name)).click();
  await expect(button(page, 'Settings')).toBeVisible();
}

const day = (page: Page, days: number) =>
  button(page, new RegExp(`^[A-Z]{3} ${Number(dayAhead(days).slice(-2))},`));

const settingsOf = async (backend: TestBackend, event: string) =>
  (
    await backend
      .serviceClient()
      .from('events')
      .select('id, end_date, use_fast_track')
      .eq('bubble_id', event)
      .single()
      .throwOnError()
  ).data;

/** Moves the event's end one day back in its settings. */
async function endADayEarlier(page: Page) {
  await button(page, 'Settings').click();
  await button(page, /^End/i).click();
  await button(page, /^Date/i).click();
  const end = new Date(noonAhead(31));
  // The day before the last may be in the previous month.
  if (end.getUTCDate() > new Date(noonAhead(32)).getUTCDate()) await button(page, 'Previous month').click();
  const month = end.toLocaleDateString('en-US', { month: 'long', timeZone: 'UTC' });
  const lastDay = `${end.getUTCDate()} ${month} ${end.getUTCFullYear()}`;
  await page.getByRole('button', { name: lastDay, exact: true }).click();
  await button(page, 'Confirm').click();
  await button(page, 'Save').click();
}

test('Sofia ends an event a day earlier: Maya is told that her shift is off, Hana keeps hers', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const [maya, hana] = await Promise.all(
    ['maya@sentrova.test', 'hana@sentrova.test'].map((email) => legacyIdOf(backend, email)),
  );
  const event = await planEvent(backend, 'Lakeside Days', [
    { day: 1 },
    { day: 3, provider: maya },
    { day: 3, provider: hana },
  ]);
  const sofia = await openAppAs(SOFIA);
  await openEvent(sofia, event);
  await picture('event-admin');
  await backend.fault({ kind: 'fail', path: 'scheduling_shifts', times: null });
  await endADayEarlier(sofia);
  // As long as the app can't check for shifts outside the new dates, it doesn't save them.
  await expect(sofia.getByRole('alert')).toContainText("couldn't check for shifts");
  expect(Date.parse((await settingsOf(backend, event)).end_date)).toBe(Date.parse(noonAhead(32)));
  await backend.liftFaults();

  await button(sofia, 'Back').filter({ visible: true }).last().click();
  await endADayEarlier(sofia);
  await expect(shown(sofia, 'Shifts fall outside the event')).toBeVisible();
  await sofia.getByRole('checkbox', { name: /Maya Torres/ }).click();
  await picture('stranded-shifts');
  await button(sofia, 'Delete (1)').click();
  await expect(shown(sofia, 'Shifts fall outside the event')).toBeHidden();
  await expect
    .poll(async () => Date.parse((await settingsOf(backend, event)).end_date))
    .toBe(Date.parse(noonAhead(31)));
  await sofia.getByRole('tab', { name: 'Audit' }).click();
  await expect(shown(sofia, 'Sofia Marsh')).toBeVisible();
  await picture('event-audit');

  const left = backend.serviceClient().from('shifts').select('provider').eq('event', event);
  await expect.poll(async () => (await left.not('provider', 'is', null)).data).toEqual([{ provider: hana }]);
  const mayasPhone = await backend.signedIn('maya@sentrova.test');
  await expect
    .poll(async () => {
      const { data } = await mayasPhone.from('app_notifications').select('body').like('body', `%${event}%`);
      return data?.length;
    })
    .toBe(1);
});

test('the copies of a day come once, though the answer to the first try is lost, and the event grows with them', async ({
  backend,
  openAppAs,
}) => {
  const event = await planEvent(backend, 'Harvest Run', [{ day: 3 }, { day: 3 }]);
  const sofia = await openAppAs(SOFIA);
  await openEvent(sofia, event);
  const copy = async () => {
    await button(sofia, 'Duplicate').click();
    await expect(sofia.getByRole('alertdialog')).toContainText(
      `2 of 2 duplicates would land outside "${event}". Extend the event to fit?`,
    );
    await answer(sofia, 'Extend & Duplicate');
  };
  await sofia.getByRole('button', { name: 'Select', exact: true }).click();
  await button(sofia, 'Select all open').click();
  // The server creates the copies, but the app gets no answer.
  await sofia.route('**/rest/v1/shifts?*', async (route) => {
    if (route.request().method() !== 'POST') return route.continue();
    await route.fetch();
    return route.abort('connectionreset');
  });
  await copy();
  await expect(sofia.getByRole('alertdialog')).toContainText('Duplicate failed');
  await answer(sofia, 'OK');
  await sofia.unroute('**/rest/v1/shifts?*');
  await copy();
  await expect(sofia.getByRole('alertdialog')).toContainText(
    '2 draft shifts created for the next day. Event range extended to fit.',
  );
  await answer(sofia, 'OK');
  await day(sofia, 33).click();
  await expect(sofia.getByText('Draft', { exact: true }).filter({ visible: true })).toHaveCount(2);
  await expect(shown(sofia, 'OUTSIDE EVENT RANGE')).toBeHidden();
  const copies = await backend.serviceClient().from('shifts').select('id').eq('event', event);
  expect(copies.data).toHaveLength(4);
});

test('Marcus gives a shift to a bidder while Sofia publishes others, and both see the same', async ({
  backend,
  openAppAs,
  openBeside,
  picture,
}) => {
  const event = await planEvent(backend, 'Orchard Games', [{ day: 1 }, { day: 1, status: 'Unpublished' }]);
  const { data: open } = await backend
    .serviceClient()
    .from('shifts')
    .select('id')
    .eq('bubble_id', `${event} 0`)
    .single()
    .throwOnError();
  const maya = await backend.signedIn('maya@sentrova.test');
  await maya.rpc('express_interest_group', { p_shift_ids: [open.id] }).throwOnError();

  const sofia = await openAppAs(SOFIA);
  await openEvent(sofia, event);
  const marcus = await openBeside(MARCUS);
  await openEvent(marcus, event);
  await marcus.getByRole('checkbox', { name: /Maya Torres/ }).click();
  await sofia.getByRole('button', { name: 'Select', exact: true }).click();
  await button(sofia, 'Select all unpublished').click();
  await picture('event-selection');
  await button(marcus, 'Assign Selected (1)').click();
  await answer(marcus, 'Assign anyway');
  await sofia.getByRole('button', { name: 'Publish', exact: true }).click();
  await expect(sofia.getByRole('alertdialog')).toContainText('1 shift published.');
  await answer(sofia, 'OK');
  for (const page of [sofia, marcus]) {
    await expect(shown(page, '1/2 filled · 1 open')).toBeVisible();
    await expect(button(page, /^Maya Torres/)).toContainText('Unconfirmed');
  }
});

test('a report is planned for the end of the event, goes out once and then says so', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const event = await planEvent(backend, 'Night Market', []);
  const service = backend.serviceClient();
  const soon = new Date(Date.now() + 40_000).toISOString();
  await service
    .from('events')
    .update({ start_date: noonAhead(-1), end_date: soon, use_progress_reports: true })
    .eq('bubble_id', event)
    .throwOnError();
  const sofia = await openAppAs(SOFIA);
  await openEvent(sofia, event);
  await button(sofia, 'Settings').click();
  await sofia.getByRole('tab', { name: 'Options' }).click();
  await sofia.getByRole('textbox', { name: 'Recipients' }).fill('chief@market.test');
  await button(sofia, 'Add').click();
  await expect(button(sofia, 'Remove chief@market.test')).toBeVisible();
  await button(sofia, /^Manage schedules/).click();
  await button(sofia, 'Add schedule').click();
  await sofia.getByRole('textbox', { name: 'Label (optional)' }).fill('Whole event');
  await picture('report-editor');
  await button(sofia, 'Save').click();
  await expect(shown(sofia, 'Whole event')).toBeVisible();
  await expect(sofia.getByText(/^Fires today/)).toBeVisible();
  await picture('report-schedules');

  await expect
    .poll(async () => (await service.functions.invoke('progress-reports')).data, { timeout: 60_000 })
    .toEqual({ sent: 1 });
  await expect(sofia.getByText(/^Sent today/)).toBeVisible();
  expect((await service.functions.invoke('progress-reports')).data).toEqual({ sent: 0 });
  const mails = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const reports = ((await mails.json()) as { to: string }[]).filter(({ to }) => to === 'chief@market.test');
  expect(reports).toHaveLength(1);
});

test('Dario runs the event and staffs nobody: he sets an option and adds a unit, and is offered nothing else', async ({
  backend,
  openAppAs,
  picture,
}) => {
  const provider = await legacyIdOf(backend, DARIO);
  const event = await planEvent(backend, 'Kite Day', [{ day: 1, provider }]);
  const dario = await openAppAs(DARIO);
  await button(dario, /^Shifts/).click();
  await button(dario, /^My Upcoming Shifts/).click();
  await button(dario, new RegExp(event)).click();
  await button(dario, 'Open Event Admin').click();
  await expect(button(dario, 'Units')).toBeVisible();
  for (const name of ['Add Shift', 'Select']) {
    await expect(dario.getByRole('button', { name, exact: true })).toHaveCount(0);
  }
  await button(dario, 'Settings').click();
  await dario.getByRole('tab', { name: 'Options' }).click();
  await dario.getByRole('switch', { name: 'Enable Fast Track' }).click();
  await expect.poll(async () => (await settingsOf(backend, event)).use_fast_track).toBe(true);
  await expect(button(dario, 'Delete Event')).toHaveCount(0);
  await picture('event-options');
  await dario.getByRole('tab', { name: 'Units' }).click();
  await button(dario, 'Add the first one').click();
  await dario.getByRole('textbox', { name: 'UNIT ID' }).fill('KITE 1');
  await button(dario, 'Save').click();
  await expect(shown(dario, 'KITE 1')).toBeVisible();
});
