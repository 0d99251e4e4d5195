import type { Locator, Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

const NAME = 'Thousand Shifts Festival';
const DAYS = 10;
const SHIFTS_A_DAY = 100;
const ROLES = ['EMT', 'Paramedic', 'RN', 'Physician', 'Operations'];

const noon = (day: number) =>
  new Date(Math.floor(Date.now() / 86_400_000 + 20 + day) * 86_400_000 + 43_200_000);

/** The heading that the event's page puts above the shifts of a day. */
const headingOf = (day: number) =>
  noon(day)
    .toLocaleDateString('en-US', { weekday: 'short', month: 'short', day: 'numeric', timeZone: 'UTC' })
    .replace(', ', ' · ')
    .toUpperCase();
export const FIRST_DAY = headingOf(0);
export const NEXT_DAY = headingOf(1);

export async function fillEvent(backend: TestBackend): Promise<void> {
  const service = backend.serviceClient();
  const event = { bubble_id: 'bench-event', event_name: NAME, time_zone: 'America/New_York' };
  await service
    .from('events')
    .insert({ ...event, start_date: noon(0), end_date: noon(DAYS) })
    .throwOnError();
  const shifts = Array.from({ length: DAYS * SHIFTS_A_DAY }, (_, index) => {
    const start = noon(Math.floor(index / SHIFTS_A_DAY));
    return {
      bubble_id: `bench-event-${index}`,
      event: event.bubble_id,
      type: ROLES[index % ROLES.length],
      status: 'Open',
      shift_start_date: start,
      shift_end_date: new Date(start.getTime() + 8 * 3_600_000),
    };
  });
  await service.from('shifts').insert(shifts).throwOnError();
}

/** Opens the event and leaves it again, as most events have been open before. */
export async function goToEvent(page: Page): Promise<Locator> {
  const card = await openEvent(page);
  await page.getByRole('button', { name: 'Back' }).filter({ visible: true }).last().click();
  await page.getByText(FIRST_DAY).waitFor({ state: 'detached' });
  await page.waitForLoadState('networkidle');
  return card;
}

export async function goToNextDay(page: Page): Promise<Locator> {
  await openEvent(page);
  await page.waitForLoadState('networkidle');
  const [weekday, date] = NEXT_DAY.split(' · ') as [string, string];
  return page.getByRole('button', { name: new RegExp(`^${weekday} ${date.split(' ')[1]},`) });
}

async function openEvent(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: 'Resources' }).click();
  await page.getByRole('button', { name: /^Scheduling/ }).click();
  await page.getByRole('button', { name: /^Search Events/ }).click();
  await page.getByLabel('Search events...').fill(NAME);
  const card = page.getByRole('button', { name: new RegExp(NAME) });
  await card.click();
  await page.getByText(FIRST_DAY).waitFor();
  return card;
}
