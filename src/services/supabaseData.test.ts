/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';
import * as deviceNetwork from 'expo-network';
import { AppState, type AppStateStatus } from 'react-native';

import { backend, signIn } from '../testing/backend';

import { queueAlert, waitingAlerts } from './alertQueue';
import { attempt } from './attempt';
import { isUnanswered, lookBeforeTelling, sendAgainIfLost } from './unsent/lostAnswer';
import {
  clearDataClient,
  ensureDataAuthReady,
  getCurrentAuthUserId,
  getDataClient,
  hasDataToken,
  invokeEdgeFunction,
  setDataToken,
  setOnSessionLost,
  subscribeChannel,
  suppressSessionLost,
} from './supabaseData';
import { endQuestions } from './waitingQuestions';

const { setNetwork } = deviceNetwork as unknown as typeof import('@/testing/__mocks__/expo-network');

const onSessionLost = jest.fn();
beforeEach(() => {
  onSessionLost.mockClear();
  setOnSessionLost(onSessionLost);
});
afterEach(() => clearDataClient());

test('knows whether and as whom somebody is signed in', async () => {
  expect(await ensureDataAuthReady()).toBe(false);
  await expect(getCurrentAuthUserId()).rejects.toThrow('Not signed in to complete this action');

  const maya = await signIn('maya@sentrova.test');
  expect(hasDataToken()).toBe(true);
  expect(await ensureDataAuthReady()).toBe(true);
  expect(await getCurrentAuthUserId()).toBe(maya);
});

test('reports a session that ends without the app doing it, and only then', async () => {
  await signIn('maya@sentrova.test');
  suppressSessionLost(true);
  await getDataClient().auth.signOut();
  suppressSessionLost(false);
  expect(onSessionLost).not.toHaveBeenCalled();
  expect(hasDataToken()).toBe(false);

  await signIn('maya@sentrova.test');
  await backend.fault({ kind: 'refuse', path: '/auth/v1/token', status: 400 });
  const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 2 * 60 * 60 * 1000);
  await getDataClient().auth.getSession();
  clock.mockRestore();
  expect(onSessionLost).toHaveBeenCalledTimes(1);
});

test('a phone whose clock is fast does not renew its session before each request', async () => {
  const real = Date.now;
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => real() + 2 * 60 * 60 * 1000);
  await signIn('maya@sentrova.test');
  const network = jest.spyOn(globalThis, 'fetch');
  await getDataClient().from('users').select('id').limit(1);
  const asked = network.mock.calls.map(([address]) => new URL(String(address)).pathname);
  clock.mockRestore();
  network.mockRestore();
  expect(asked).toEqual(['/rest/v1/users']);
});

test.each([
  ['no server answers', 503],
  ['too many phones renew theirs at once', 429],
  ['another renewal is under way', 409],
])('a session that expires while %s stays, and the next request renews it', async (_, status) => {
  const maya = await signIn('maya@sentrova.test');
  await backend.fault({ kind: 'fail', path: '/auth/v1/token', status, times: null });
  // The client tries for half a minute to renew the session.
  let now = Date.now() + 2 * 60 * 60 * 1000;
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => (now += 31_000));
  const network = jest.spyOn(globalThis, 'fetch');
  const { error } = await getDataClient().from('users').select('id');
  expect(error?.details).toContain('could not be renewed');
  // Nor is the request sent as a stranger's, or repeated.
  expect(network).toHaveBeenCalledTimes(1);
  network.mockRestore();
  expect(isUnanswered(await getCurrentAuthUserId().catch((failure: unknown) => failure))).toBe(true);
  expect(await ensureDataAuthReady()).toBe(false);
  expect(onSessionLost).not.toHaveBeenCalled();

  clock.mockReturnValue(now);
  await backend.liftFaults();
  expect(await getCurrentAuthUserId()).toBe(maya);
  clock.mockRestore();
});

test('asks for nothing once nobody is signed in', async () => {
  await signIn('maya@sentrova.test');
  clearDataClient();
  const network = jest.spyOn(globalThis, 'fetch');
  const { error } = await getDataClient().from('users').select('id');
  const asked = network.mock.calls.filter(([address]) => String(address).includes('/rest/'));
  network.mockRestore();
  expect(error?.code).toBe('42501');
  expect(asked).toEqual([]);
});

test('whoever has no network is told after one more try', async () => {
  await signIn('maya@sentrova.test');
  const network = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  setNetwork(false);
  const { error } = await getDataClient().from('events').select('id');
  const tries = network.mock.calls.length;
  setNetwork(true);
  network.mockRestore();
  expect(error?.code).toBe('unreachable');
  expect(tries).toBe(2);
});

test('fails in words for people, whichever part of the client is asked', async () => {
  await signIn('maya@sentrova.test');
  const OFFLINE = "Can't reach the server — check your connection and try again.";
  const askAll = async () => {
    const client = getDataClient();
    const answers = await Promise.all([
      client.from('events').select('id').retry(false),
      client.rpc('set_theme_mode', { p_mode: 'dark' }),
      invokeEdgeFunction('shift-confirm', { body: {} }),
      client.storage.from('avatars').list(),
    ]);
    return answers.map(({ error }) => error?.message);
  };
  const network = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Failed to fetch'));
  expect(await askAll()).toEqual([OFFLINE, OFFLINE, OFFLINE, OFFLINE]);
  // A hotspot that wants a sign-in answers every request with its own page.
  const page = () => new Response('<html>', { headers: { 'content-type': 'text/html' } });
  network.mockImplementation(async () => page());
  expect(await askAll()).toEqual([OFFLINE, OFFLINE, OFFLINE, OFFLINE]);
  network.mockRestore();

  await backend.fault({
    kind: 'refuse',
    path: '/functions/v1/',
    status: 409,
    body: { error: 'It is taken.' },
  });
  expect((await invokeEdgeFunction('shift-confirm')).error.message).toBe('It is taken.');
  await backend.fault({ kind: 'refuse', path: '/functions/v1/', status: 409, body: {} });
  const { error } = await invokeEdgeFunction('shift-confirm', {}, 'Not confirmed');
  expect(error.message).toBe('Not confirmed (409)');
});

test('signs out at once though the server is slow, and leaves the next sign-in alone', async () => {
  await signIn('maya@sentrova.test');
  const left = getDataClient();
  const signedOut = jest.spyOn(left.auth, 'signOut');
  await backend.fault({ kind: 'slow', path: '/auth/v1/logout', delayMs: 300 });
  clearDataClient();
  expect((await getDataClient().auth.getSession()).data.session).toBeNull();

  const maya = await signIn('maya@sentrova.test');
  expect(await signedOut.mock.results[0]?.value).toEqual({ error: null });
  expect((await getDataClient().auth.getUser()).data.user?.id).toBe(maya);
  expect(hasDataToken()).toBe(true);
  expect(onSessionLost).not.toHaveBeenCalled();
});

test('what somebody had begun before they signed out neither goes on nor tells the next person', async () => {
  await signIn('sofia@sentrova.test');
  await backend.fault({ kind: 'slow', path: '/rest/v1/us_states', delayMs: 500 });
  const network = jest.spyOn(globalThis, 'fetch');
  const ask = async () => getDataClient().from('us_states').select('id').throwOnError();
  const begun = Promise.all(
    [ask(), sendAgainIfLost(ask)].map((asked) =>
      asked.then(
        () => queueAlert('Saved'),
        () => queueAlert('Failed'),
      ),
    ),
  );
  await waitFor(() => expect(network).toHaveBeenCalledTimes(2));
  clearDataClient();
  await signIn('maya@sentrova.test');
  await begun;
  expect(waitingAlerts()).toEqual([]);
  network.mockRestore();
});

test('a failure that shows long after its writer has signed out is not told to the next person', async () => {
  const log = jest.spyOn(console, 'warn').mockImplementation();
  await signIn('sofia@sentrova.test');
  const send = () => sendAgainIfLost(() => Promise.reject(new TypeError('Failed to fetch')));
  const begun = Promise.all([
    send().catch(() => queueAlert('Not saved')),
    attempt(() =>
      send().catch(async (failure) => {
        await lookBeforeTelling(failure, async () => null);
        throw failure;
      }),
    ),
  ]);
  // Both tasks have failed once by now.
  await new Promise((done) => setTimeout(done));
  clearDataClient();
  endQuestions();
  await signIn('maya@sentrova.test');
  await begun;
  expect(waitingAlerts()).toEqual([]);
  log.mockRestore();
});

test('speaks with a legacy token in place of a session', async () => {
  const maya = await signIn('maya@sentrova.test');
  const { session } = (await getDataClient().auth.getSession()).data;
  setDataToken('never replaces a live session');
  expect(await getCurrentAuthUserId()).toBe(maya);

  clearDataClient();
  setDataToken(session!.access_token);
  expect(await getCurrentAuthUserId()).toBe(maya);
  // The server has ended the session, but a token lasts until it expires.
  const { data } = await getDataClient().from('users').select('first_name').eq('auth_user_id', maya).single();
  expect(data).toEqual({ first_name: 'Maya' });
});

test('gives each follower of a feed a channel of its own', () => {
  const client = getDataClient();
  const open = () => client.getChannels().map(({ topic }) => topic);
  const first = subscribeChannel(client, 'feed', (channel) => channel);
  subscribeChannel(client, 'feed', (channel) => channel);
  expect(open()).toEqual(['realtime:feed#1', 'realtime:feed#2']);

  first.unsubscribe();
  expect(open()).toEqual(['realtime:feed#2']);
});

test('reads the session when the app comes back, so that an expired token is renewed', async () => {
  const listen = jest.mocked(AppState.addEventListener);
  listen.mockClear();
  await signIn('maya@sentrova.test');
  const read = jest.spyOn(getDataClient().auth, 'getSession');
  const become = listen.mock.calls.find(([event]) => event === 'change')![1] as (
    state: AppStateStatus,
  ) => void;

  become('active');
  expect(read).not.toHaveBeenCalled();
  become('background');
  become('active');
  expect(read).toHaveBeenCalledTimes(1);
});
