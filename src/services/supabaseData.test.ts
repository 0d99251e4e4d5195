/** @jest-environment ./src/testing/withBackend.ts */
import { waitFor } from '@testing-library/react-native';
import * as deviceNetwork from 'expo-network';

import { backend, signIn } from '../testing/backend';

import { queueAlert, waitingAlerts } from './alertQueue';
import { attempt } from './attempt';
import { checkSession, setOnSessionLost } from './signIn/ownSession';
import { lookBeforeTelling, sendAgainIfLost } from './unsent/lostAnswer';
import {
  clearDataClient,
  ensureDataAuthReady,
  getCurrentAuthUserId,
  getDataClient,
  getOwnSession,
  hasDataToken,
  invokeEdgeFunction,
  setDataToken,
  subscribeChannel,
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

test.each([
  ['57P01', 503, 'terminating connection due to administrator command'],
  ['PGRST000', 503, 'Database connection error. Retrying the connection.'],
  ['PGRST001', 503, 'Database client error. Retrying the connection.'],
  ['PGRST002', 503, 'Could not query the database for the schema cache. Retrying.'],
  ['PGRST003', 504, 'Timed out acquiring connection from connection pool.'],
])('while the database restarts, its answer %s means what no answer means', async (code, status, message) => {
  await signIn('maya@sentrova.test');
  await backend.fault({ kind: 'fail', path: '/rest/v1/', status, body: { code, message } });
  const { error } = await getDataClient().rpc('set_theme_mode', { p_mode: 'dark' });
  expect(error).toMatchObject({
    code: 'unreachable',
    message: expect.stringMatching(/^Can't reach the server/),
  });
});

test('a sign-out is heard by the server, though it is slow, and leaves the next sign-in alone', async () => {
  await signIn('maya@sentrova.test');
  const left = await getOwnSession();
  await backend.fault({ kind: 'slow', path: '/auth/v1/logout', delayMs: 300 });
  clearDataClient();
  expect(hasDataToken()).toBe(false);
  await expect(getOwnSession()).rejects.toThrow('Not signed in');

  const maya = await signIn('maya@sentrova.test');
  await waitFor(async () =>
    expect((await backend.client().auth.getUser(left.access_token)).error?.name).toBe(
      'AuthSessionMissingError',
    ),
  );
  expect((await checkSession())?.user.id).toBe(maya);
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
  const { access_token } = await getOwnSession();
  setDataToken('never replaces a live session');
  expect(await getCurrentAuthUserId()).toBe(maya);

  clearDataClient();
  setDataToken(access_token);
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

test('a channel that is removed before its token has come tells that it is closed', async () => {
  const client = getDataClient();
  const told = jest.fn();
  subscribeChannel(client, 'feed', (channel) => channel, told).unsubscribe();
  await waitFor(() => expect(told.mock.calls).toEqual([['CLOSED']]));
});
