import type { Page } from '@playwright/test';

import { expect, test } from './journey';
import { button, legacyIdOf, shown } from './person';

const QUIET_MS = 5_000;

/** Records what a page requests from the back end, and what its live connection receives. */
function listen(page: Page) {
  let asked: string[] = [];
  let lastAt = 0;
  let told = '';
  page.on('request', (request) => {
    const { pathname, search } = new URL(request.url());
    // Each minute the app reports that the user is there. Those requests don't count.
    if (!/^\/(rest|auth|functions|storage)\//.test(pathname) || pathname.endsWith('activity_heartbeat'))
      return;
    asked.push(`${request.method()} ${pathname}${search}`);
    lastAt = Date.now();
  });
  page.on('websocket', (socket) => socket.on('framereceived', ({ payload }) => (told += payload)));
  return {
    /** The requests from the beginning of this step until none has been made for a while. */
    async during(step: () => Promise<unknown>): Promise<string[]> {
      asked = [];
      await step();
      lastAt = Date.now();
      await expect.poll(() => Date.now() - lastAt, { timeout: 60_000 }).toBeGreaterThan(QUIET_MS);
      return asked;
    },
    hears: (id: string) => expect.poll(() => told.includes(id)).toBe(true),
  };
}

/**
 * Checks that there are at most this many requests. On a busy machine the live connection may answer late, and the app loads
 * more. Then the check is tried again.
 */
async function atMost(most: number, ask: () => Promise<string[]>) {
  await expect(async () => {
    const asked = await ask();
    expect(asked.length, asked.join('\n')).toBeLessThanOrEqual(most);
  }).toPass({ timeout: 90_000 });
}

async function setVisible(page: Page, isVisible: boolean) {
  await page.evaluate(
    (visibilityState) => {
      Object.defineProperty(document, 'visibilityState', { value: visibilityState, configurable: true });
      document.dispatchEvent(new Event('visibilitychange'));
    },
    isVisible ? 'visible' : 'hidden',
  );
}

test.use({ permissions: ['geolocation'], geolocation: { latitude: 40.7, longitude: -74 } });

test('a phone in a tent asks for little more than what is new to it', async ({
  backend,
  page,
  openAppAs,
}) => {
  test.slow();
  const service = backend.serviceClient();
  const grace = await legacyIdOf(backend, 'grace@sentrova.test');
  const { data: shifts } = await service
    .from('shifts')
    .select('id, event, events(event_name)')
    .eq('provider', grace)
    .is('clock_out', null)
    .gt('shift_end_date', new Date().toISOString())
    .order('shift_start_date')
    .returns<{ id: string; event: string; events: { event_name: string } }[]>()
    .throwOnError();
  const [own, next] = shifts!;
  const phone = listen(page);
  await phone.during(async () => {
    await openAppAs('grace@sentrova.test');
    await button(page, "Confirm I'm on-site").click();
    await expect(button(page, 'Main Treatment Tent · RN')).toBeVisible();
  });

  await atMost(10, async () => {
    await phone.during(() => button(page, 'Resources').click());
    return phone.during(() => button(page, 'Dashboard').click());
  });

  const begins = new Date(Date.now() + 24 * 3_600_000);
  const times = { shift_start_date: begins, shift_end_date: begins };
  const calledOff = { bubble_id: 'called-off', status: 'Cancelled', event: own!.event, ...times };
  const { data: added } = await service.from('shifts').insert(calledOff).select('id').single().throwOnError();
  const afterDeletion = await phone.during(async () => {
    await service.from('shifts').delete().eq('id', added.id).throwOnError();
    await phone.hears(added.id);
  });
  expect(afterDeletion).toEqual([]);

  const { data: patient } = await service
    .from('charts')
    .select('id')
    .eq('reference_event', own!.event)
    .eq('chart_status', 'in_progress')
    .not('patient_care_team', 'cs', `{${grace}}`)
    .limit(1)
    .single()
    .throwOnError();
  const afterComplaint = await phone.during(async () => {
    await service.from('charts').update({ chief_complaint: 'Blisters' }).eq('id', patient.id).throwOnError();
    await phone.hears('Blisters');
  });
  expect(afterComplaint).toEqual([]);

  const inAMinute = await phone.during(() => page.waitForTimeout(60_000 - QUIET_MS));
  expect(inAMinute).toEqual([]);

  await atMost(12, () =>
    phone.during(async () => {
      await setVisible(page, false);
      await page.waitForTimeout(4_000);
      await setVisible(page, true);
    }),
  );
  await atMost(45, () =>
    phone.during(async () => {
      await page.context().setOffline(true);
      await page.waitForTimeout(12_000);
      await page.context().setOffline(false);
    }),
  );

  await button(page, /^Shifts/).click();
  await button(page, /^My Upcoming Shifts/).click();
  const card = shown(page, next!.events.event_name);
  await expect(card).toBeVisible();
  await service.from('shifts').delete().eq('id', next!.id).throwOnError();
  await expect(card).toBeHidden();
});
