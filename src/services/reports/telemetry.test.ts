/** @jest-environment ./src/testing/withBackend.ts */
import type { NavigationState } from '@react-navigation/native';
import { AppState } from 'react-native';

import { backend, signIn } from '@/testing/backend';

import { getOwnSession } from '../supabaseData';
import { viewAs } from '../viewedPerson';

import { TelemetryService } from './telemetry';

jest.useFakeTimers({ doNotFake: ['setImmediate', 'nextTick', 'queueMicrotask', 'Date'] });

let telemetry: TelemetryService;
let usersId: string;
let accessToken: string;

beforeAll(async () => {
  usersId = await signIn('maya@sentrova.test');
  accessToken = (await getOwnSession()).access_token;
});

beforeEach(async () => {
  telemetry = new TelemetryService();
  telemetry.setAuth({ accessToken, usersId });
  await backend.serviceClient().from('client_events').delete().not('id', 'is', null);
});

function open(name: string, params?: Record<string, unknown>) {
  const inTab = { index: 0, routes: [{ key: name, name, params }] };
  const state = { index: 0, routes: [{ key: 'main', name: 'Main', state: inTab }] };
  telemetry.recordNavigation(state as unknown as NavigationState);
}

async function storedEvents(count: number) {
  for (;;) {
    const { data } = await backend.serviceClient().from('client_events').select().order('occurred_at');
    if (data!.length >= count) return data!;
  }
}

test('ten screens go out at once, and those after them within five seconds', async () => {
  for (let number = 1; number <= 12; number++) open(`Screen${number}`);
  expect(await storedEvents(10)).toHaveLength(10);
  jest.advanceTimersByTime(5000);
  expect((await storedEvents(12)).map((event) => event.route_name)).toContain('Screen12');
});

test('an event names what its screen shows, and a redrawn screen is no event', async () => {
  const follow = jest.spyOn(AppState, 'addEventListener');
  telemetry.init();
  const shiftId = 'a'.repeat(30);
  open('ShiftDetail', { shiftId, threadId: 't1' });
  open('ShiftDetail', { shiftId, threadId: 't1', filter: 'mine' });
  open('EventDashboard', { shiftId: 7, eventId: 'e1' });
  open('ShiftDetail', { shiftId, threadId: 't1' });
  follow.mock.lastCall![1]('background');

  const events = await storedEvents(3);
  expect(events).toHaveLength(3);
  expect(events[0]).toMatchObject({
    client: 'mobile',
    event: 'navigation',
    route_pattern: 'screen:ShiftDetail',
    entity_type: 'shifts',
    entity_id: shiftId,
    correlation_keys: { params_fingerprint: `shiftId=${'a'.repeat(24)}&threadId=t1`, users_id: usersId },
  });
  expect(events[1]).toMatchObject({ entity_type: 'shifts', entity_id: 'e1' });
});

test('what is recorded while nobody is signed in is never sent', async () => {
  telemetry.setAuth({});
  open('Login');
  await telemetry.flush();
  telemetry.setAuth({ accessToken, usersId });
  open('Main');
  await telemetry.flush();
  expect((await storedEvents(1)).map((event) => event.route_name)).toEqual(['Main']);
});

test('what an administrator sees as somebody else is told with the token that is renewed for it', async () => {
  telemetry.setAuth({ accessToken: 'expired by now', usersId });
  viewAs(accessToken);
  open('FieldChart', { chartId: 'c1' });
  await telemetry.flush();
  viewAs(null);
  expect(await storedEvents(1)).toMatchObject([{ entity_type: 'charts', entity_id: 'c1' }]);
});
