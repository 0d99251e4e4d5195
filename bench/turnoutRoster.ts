/*
 * Seeds a large roster and brings a page to the button that opens it. fillRoster writes the units
 * first and then the shifts that point to them by bubble_id. goToRoster stops at the button
 * without pressing it, so the caller decides when the roster opens.
 */
import type { Locator, Page } from '@playwright/test';

import type { TestBackend } from '../backend/testing';

const UNITS = 40;
const CREW = ['hana@sentrova.test', 'milo@sentrova.test'];

/** The call sign that comes first in the roster. */
export const FIRST_UNIT = 'ALPHA 1';

/** Gives an event that runs now a crew of two on each of many units. */
export async function fillRoster(backend: TestBackend, event: string): Promise<void> {
  const service = backend.serviceClient();
  const { data: crew } = await service
    .from('users')
    .select('bubble_user_id')
    .in('email', CREW)
    .throwOnError();
  const inHours = (hours: number) => new Date(Date.now() + hours * 3_600_000);
  const units = Array.from({ length: UNITS }, (_, index) => ({
    bubble_id: `bench-roster-${index + 1}`,
    event_id: event,
    unit_id_searchable: `ALPHA ${index + 1}`,
  }));
  await service.from('cad_units').insert(units).throwOnError();
  // Each unit gets one shift per user found, so with both accounts present 40 units make 80
  // shifts. The joined id keeps the two shifts of a unit apart.
  const shifts = units.flatMap(({ bubble_id }) =>
    crew.map(({ bubble_user_id }) => ({
      bubble_id: `${bubble_id}-${bubble_user_id}`,
      event,
      provider: bubble_user_id,
      assigned_unit: bubble_id,
      type: 'EMT',
      status: 'Assigned',
      shift_start_date: inHours(0.5),
      shift_end_date: inHours(8),
    })),
  );
  await service.from('shifts').insert(shifts).throwOnError();
}

export async function goToRoster(page: Page): Promise<Locator> {
  await page.getByRole('button', { name: /^SOD event active/ }).click();
  const roster = page.getByRole('button', { name: 'Turnout Roster' });
  await roster.waitFor();
  await page.waitForLoadState('networkidle');
  return roster;
}
