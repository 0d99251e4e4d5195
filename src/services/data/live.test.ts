/** @jest-environment ./src/testing/withBackend.ts */
import { randomUUID } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';

import * as network from 'expo-network';
import { AppState } from 'react-native';

import { backend, signIn } from '@/testing/backend';
import { forgetFollowers } from '@/testing/forgetFollowers';
import { replaceToken } from '@/testing/replaceToken';

import { endSession } from '../signIn/ownSession';
import { clearDataClient, getDataClient } from '../supabaseData';

import { followLive, type Follower, type LiveChange } from './live';

const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

let follower: Follower | undefined;
afterEach(() => {
  follower?.stop();
  clearDataClient();
});

async function until(isSo: () => boolean, limitMs = 15_000): Promise<void> {
  const end = Date.now() + limitMs;
  while (!isSo()) {
    if (Date.now() > end) throw new Error('It never came to be so');
    await wait(20);
  }
}

async function notify(times: number): Promise<void> {
  const notices = Array.from({ length: times }, (_, number) => ({
    user_id: maya,
    category: 'general',
    title: `No ${number}`,
    body: '',
    data: {},
  }));
  await backend.serviceClient().from('app_notifications').insert(notices).throwOnError();
}

let maya: string;
beforeEach(async () => {
  maya = await signIn('maya@sentrova.test');
});

test('loads again after changes, a burst as one, and after a connection that was lost', async () => {
  let reloads = 0;
  const live: boolean[] = [];
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications', filter: `user_id=eq.${maya}` }],
    reload: () => reloads++,
    onLive: (isLive) => live.push(isLive),
  });
  await until(() => live.at(-1) === true);
  await wait(500);
  // If the connection was slow to open, there was one load already.
  const atStart = reloads;
  expect(atStart).toBeLessThanOrEqual(1);

  await notify(8);
  await until(() => reloads > atStart);
  await wait(1500);
  expect(reloads).toBe(atStart + 1);

  const before = reloads;
  await backend.fault({ kind: 'cut' });
  await until(() => live.at(-1) === false);
  await notify(1);
  await until(() => live.at(-1) === true && reloads > before);
});

test('asks soon after the live connection was lost, though none comes back', async () => {
  AppState.currentState = 'active';
  let reloads = 0;
  const live: boolean[] = [];
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications' }],
    reload: () => reloads++,
    onLive: (isLive) => live.push(isLive),
  });
  await until(() => live.at(-1) === true);
  await wait(1000);
  const before = reloads;
  await backend.fault({ kind: 'refuse', path: '/realtime/', times: null });
  try {
    await backend.fault({ kind: 'cut' });
    await until(() => reloads > before);
    expect(live.at(-1)).toBe(false);
  } finally {
    await backend.liftFaults();
  }
});

test('in a browser tab behind another, a lost connection comes back, and what it missed is loaded', async () => {
  let reloads = 0;
  const live: boolean[] = [];
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications' }],
    reload: () => reloads++,
    onLive: (isLive) => live.push(isLive),
  });
  await until(() => live.at(-1) === true);
  await wait(1000);
  const before = reloads;
  AppState.currentState = 'background';
  // What the client notes when the browser hides its page.
  Reflect.get(getDataClient().realtime, 'socketAdapter').getSocket().pageHidden = true;
  try {
    await backend.fault({ kind: 'cut' });
    await until(() => live.at(-1) === false);
    await until(() => live.at(-1) === true && reloads > before);
  } finally {
    AppState.currentState = 'active';
  }
});

test('is live only while the server follows the tables, and loads when it has begun anew', async () => {
  let reloads = 0;
  const live: boolean[] = [];
  const ids = Array.from({ length: 70 }, () => randomUUID());
  follower = followLive({
    name: 'refused',
    feeds: [{ table: 'app_notifications', filter: `user_id=in.(${ids.join(',')})` }],
    reload: () => reloads++,
    onLive: (isLive) => live.push(isLive),
  });
  const [channel] = getDataClient().getChannels();
  await until(() => channel!.state === 'joined');
  await wait(500);
  expect(live).toEqual([]);

  const tell = (status: string) =>
    Reflect.get(channel!, 'channelAdapter')
      .getChannel()
      .trigger('system', { extension: 'postgres_changes', status });
  tell('ok');
  expect(live).toEqual([true]);
  await wait(1500);
  const before = reloads;
  tell('ok');
  await until(() => reloads > before);
  tell('error');
  expect(live).toEqual([true, false]);
});

test('soon hears changes again, and loads, after the service has forgotten who follows which table', async () => {
  const repeated = jest.spyOn(globalThis, 'setInterval');
  let reloads = 0;
  let told = 0;
  const live: boolean[] = [];
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications', filter: `user_id=eq.${maya}` }],
    reload: () => reloads++,
    onEvent: () => void told++,
    onLive: (isLive) => live.push(isLive),
  });
  await until(() => live.at(-1) === true);
  await wait(1000);
  const before = reloads;
  forgetFollowers(getDataClient());
  await notify(1);
  await wait(1000);
  expect({ told, reloads }).toEqual({ told: 0, reloads: before });

  const [afterFiveMinutes] = repeated.mock.calls.find(([, delayMs]) => delayMs === 5 * 60_000)!;
  afterFiveMinutes();
  await until(() => reloads > before);
  await notify(1);
  await until(() => told === 1);
  expect(live).toEqual([true]);
});

test('loads again when the connection was slow to come', async () => {
  await backend.fault({ kind: 'slow', path: '/realtime/', delayMs: 1500 });
  let reloads = 0;
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications' }],
    reload: () => reloads++,
  });
  await until(() => reloads === 1);
});

test('hands over single changes, also after all channels were closed', async () => {
  const changes: LiveChange[] = [];
  const live: boolean[] = [];
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications', filter: `user_id=eq.${maya}`, event: 'INSERT' }],
    onEvent: (change) => changes.push(change),
    onLive: (isLive) => live.push(isLive),
  });
  await until(() => live.at(-1) === true);
  await notify(1);
  await until(() => changes.length === 1);
  expect(changes[0]).toMatchObject({ table: 'app_notifications', event: 'INSERT', row: { title: 'No 0' } });

  await getDataClient().removeAllChannels();
  await until(() => live.at(-1) === false);
  await until(() => live.at(-1) === true);
  await notify(1);
  await until(() => changes.length === 2);
});

test("tells at once that it isn't live without a network, and loads when the network is back", async () => {
  let reloads = 0;
  const live: boolean[] = [];
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications' }],
    reload: () => reloads++,
    onLive: (isLive) => live.push(isLive),
  });
  await until(() => live.at(-1) === true);
  setNetwork(false);
  expect(live.at(-1)).toBe(false);
  setNetwork(true);
  await until(() => reloads >= 1 && live.at(-1) === true);
});

describe('the token of a live connection', () => {
  const live: boolean[] = [];
  let told = 0;
  function follow(): void {
    live.length = told = 0;
    follower = followLive({
      name: 'token',
      feeds: [{ table: 'app_notifications', filter: `user_id=eq.${maya}` }],
      onEvent: () => void told++,
      onLive: (isLive) => live.push(isLive),
    });
  }

  test('is replaced before it ends', async () => {
    await replaceToken({ real: 3, believed: 100 });
    follow();
    await until(() => live.at(-1) === true);
    await replaceToken({ real: 3, believed: 80 });
    await getDataClient().realtime.sendHeartbeat();
    await wait(3500);
    await notify(1);
    await until(() => told === 1);
    expect(live).toEqual([true]);
  });

  test('is the one of whoever signs in after it has begun', async () => {
    await endSession();
    await getDataClient().realtime.setAuth();
    await signIn('maya@sentrova.test');
    follow();
    await until(() => live.at(-1) === true);
    await notify(1);
    await until(() => told === 1);
  });

  test('is waited for: a stranger would hear nothing', async () => {
    await replaceToken({ real: 60, believed: -1 });
    await backend.fault({ kind: 'fail', path: '/auth/v1/token', times: null });
    follow();
    await wait(1500);
    expect(live).toEqual([]);
    await backend.liftFaults();
    await until(() => live.at(-1) === true);
    await notify(1);
    await until(() => told === 1);
  });
});

test('an app that comes back loads only what it may have missed', async () => {
  const listen = jest.spyOn(AppState, 'addEventListener');
  let reloads = 0;
  let isRefused = false;
  let isLive = false;
  follower = followLive({
    name: 'bell',
    feeds: [{ table: 'app_notifications', filter: `user_id=eq.${maya}` }],
    reload() {
      reloads++;
      if (isRefused) throw new Error('Refused');
    },
    onLive: (now) => (isLive = now),
  });
  await until(() => isLive);
  await wait(1000);
  async function comeBack(): Promise<number> {
    const before = reloads;
    for (const state of ['background', 'active'] as const)
      listen.mock.calls.forEach(([, tell]) => tell(state));
    await wait(2800);
    return reloads - before;
  }

  expect(await comeBack()).toBe(0);
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 3_600_000);
  expect(await comeBack()).toBe(1);
  clock.mockRestore();
  expect(await comeBack()).toBe(0);

  isRefused = true;
  const before = reloads;
  await notify(1);
  await until(() => reloads > before);
  isRefused = false;
  expect(await comeBack()).toBe(1);
  expect(await comeBack()).toBe(0);

  const heartbeat = jest.spyOn(getDataClient().realtime, 'sendHeartbeat').mockResolvedValue();
  expect(await comeBack()).toBe(1);
  heartbeat.mockRestore();
  listen.mockRestore();
});
