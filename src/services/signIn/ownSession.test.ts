/** @jest-environment ./src/testing/withBackend.ts */
import type { Session } from '@supabase/supabase-js';

import { backend, signIn } from '@/testing/backend';
import { replaceToken } from '@/testing/replaceToken';

import { secureStore } from '../device/secureStore';
import { clearDataClient, getDataClient, invokeEdgeFunction } from '../supabaseData';
import { isUnanswered } from '../unsent/lostAnswer';

import {
  checkSession,
  currentSession,
  endSession,
  holdsSession,
  keepSession,
  setOnSessionLost,
  suppressSessionLost,
} from './ownSession';

const RENEWAL = '/auth/v1/token';
const HOUR = 60 * 60 * 1000;

const onSessionLost = jest.fn();
beforeEach(async () => {
  onSessionLost.mockClear();
  setOnSessionLost(onSessionLost);
  await signIn('maya@sentrova.test');
});
afterEach(async () => {
  jest.restoreAllMocks();
  await backend.liftFaults();
  clearDataClient();
});

/** Lets the session's token end in so many seconds, by the phone's clock. */
async function leave(seconds: number): Promise<Session> {
  const session = (await currentSession())!;
  const ending = { ...session, expires_at: Date.now() / 1000 + seconds };
  await keepSession(ending);
  return ending;
}

/** Counts the requests to this path from now on. */
function watch(path: string): () => number {
  const network = jest.spyOn(globalThis, 'fetch');
  return () => network.mock.calls.filter(([address]) => String(address).includes(path)).length;
}

const readUsers = () => getDataClient().from('users').select('id').limit(1).retry(false);
const failureOf = (asked: Promise<unknown>) => asked.then(() => null).catch((failure: unknown) => failure);

test('a token is renewed shortly before it ends, once for all who ask', async () => {
  const { access_token } = await leave(100);
  const renewals = watch(RENEWAL);
  expect((await currentSession())?.access_token).toBe(access_token);
  expect(renewals()).toBe(0);

  await leave(80);
  const answers = await Promise.all([readUsers(), readUsers(), currentSession()]);
  expect(answers.slice(0, 2)).toMatchObject([{ error: null }, { error: null }]);
  expect(renewals()).toBe(1);
  expect(JSON.parse((await secureStore.get('sb-127-auth-token'))!)).toEqual(answers[2]);
});

test.each([
  ["a venue's firewall", 403, undefined],
  ['a project over its quota', 402, undefined],
  ['a database that is too busy', 544, undefined],
  ['a server that too many phones ask', 429, { code: 429, error_code: 'over_request_rate_limit' }],
  ['a proxy', 400, { message: 'Bad request' }],
])('%s ends no session', async (_, status, body) => {
  const { access_token } = await leave(30);
  await backend.fault({ kind: 'refuse', path: RENEWAL, status, body, times: null });
  expect((await currentSession())?.access_token).toBe(access_token);

  // Once the token has ended, nothing goes out, least of all as a stranger's.
  await leave(-1);
  const reads = watch('/rest/');
  expect((await readUsers()).error?.code).toBe('unreachable');
  expect(reads()).toBe(0);
  expect(isUnanswered(await failureOf(currentSession()))).toBe(true);
  expect([holdsSession(), onSessionLost.mock.calls]).toEqual([true, []]);

  await backend.liftFaults();
  expect((await readUsers()).error).toBeNull();
});

test.each([true, false])(
  'a session that the service refuses to renew is over (the app asked: %s)',
  async (isAsking) => {
    const { access_token } = (await currentSession())!;
    await backend.serviceClient().auth.admin.signOut(access_token);
    suppressSessionLost(isAsking);
    expect(await checkSession()).toBeNull();
    suppressSessionLost(false);
    expect(onSessionLost).toHaveBeenCalledTimes(isAsking ? 0 : 1);
    expect(holdsSession()).toBe(false);
    expect(await currentSession()).toBeNull();
  },
);

test('a renewal whose answer gets lost is repeated with the same token', async () => {
  await leave(-1);
  const { fetch } = globalThis;
  jest.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    await fetch(...request);
    throw new TypeError('Network request failed');
  });
  expect(isUnanswered(await failureOf(currentSession()))).toBe(true);
  expect((await readUsers()).error).toBeNull();
});

test.each(['answered', 'refused'])(
  'a renewal that is %s after its user has signed out leaves the next one alone',
  async (end) => {
    const { access_token } = await leave(-1);
    if (end === 'refused') await backend.serviceClient().auth.admin.signOut(access_token);
    await backend.fault({ kind: 'slow', path: RENEWAL, delayMs: 300 });
    const renewals = watch(RENEWAL);
    const begun = readUsers();
    while (renewals() === 0) await new Promise((done) => setTimeout(done, 5));
    clearDataClient();
    const owen = await signIn('owen@sentrova.test');
    const reads = watch('/rest/');
    expect((await begun).error).not.toBeNull();
    expect(reads()).toBe(0);
    expect((await checkSession())?.user.id).toBe(owen);
    expect(onSessionLost).not.toHaveBeenCalled();
  },
);

test('a phone whose clock is fast renews nothing before each request', async () => {
  const real = Date.now;
  jest.spyOn(Date, 'now').mockImplementation(() => real() + 2 * HOUR);
  await endSession();
  await signIn('maya@sentrova.test');
  const renewals = watch(RENEWAL);
  expect((await readUsers()).error).toBeNull();
  expect(renewals()).toBe(0);
});

describe('a token that the server refuses although it lasts by the phone’s clock', () => {
  beforeEach(() => replaceToken({ real: -60, believed: 3600 }));

  const client = getDataClient;
  test.each([
    ['a read', () => client().from('users').select('id').limit(1)],
    ['a count', () => client().from('users').select('id', { count: 'exact', head: true })],
    ['a procedure', () => client().rpc('set_theme_mode', { p_mode: 'dark' })],
    ['a server function', () => invokeEdgeFunction('mapbox-geocode', { body: { query: 'Main Street' } })],
    ['a list of files', () => client().storage.from('avatars').list()],
  ])('%s is sent again with the next one', async (_, ask) => {
    const renewals = watch(RENEWAL);
    expect(await ask()).toMatchObject({ error: null });
    expect(renewals()).toBe(1);
  });

  test('nothing is sent again if there is no next one', async () => {
    await backend.fault({ kind: 'fail', path: RENEWAL, times: null });
    const reads = watch('/rest/');
    expect((await readUsers()).error?.code).toBe('unreachable');
    expect(reads()).toBe(1);
  });
});

test("a server function's own refusal is handed on", async () => {
  const body = { error: 'Not authenticated' };
  await backend.fault({ kind: 'refuse', path: 'shift-confirm', status: 401, body });
  const asked = watch('shift-confirm');
  expect((await invokeEdgeFunction('shift-confirm')).error.message).toBe('Not authenticated');
  expect(asked()).toBe(1);
});
