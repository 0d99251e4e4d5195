/** @jest-environment ./src/testing/withBackend.ts */
import { inspect } from 'node:util';

import AsyncStorage from '@react-native-async-storage/async-storage';
import type { Session } from '@supabase/supabase-js';

import { backend } from '@/testing/backend';

import type { SessionState } from './session';

const PASSWORD = 'night-shift';
const PUSH_TOKEN = 'ExponentPushToken[test]';
const HOSTED_SESSION = 'sb-127-auth-token';

/** What the phone's secure store holds. It survives a restart of the app, and so does AsyncStorage. */
let secrets = new Map<string, string>();
const everySecret = new Set([PASSWORD]);
const log: string[] = [];
/** What the phone shows while the app isn't in front. */
const notices: string[] = [];
let app: ReturnType<typeof loadApp>;
let stop: () => void;
/** The phone's answer when the app asks for its push address. */
let pushAddress: (options: { mayAsk: boolean }) => Promise<string | null>;

beforeAll(() => {
  for (const level of ['log', 'warn', 'error'] as const) {
    jest.spyOn(console, level).mockImplementation((...line) => void log.push(inspect(line, { depth: 9 })));
  }
});

beforeEach(async () => {
  pushAddress = async () => PUSH_TOKEN;
  secrets.clear();
  await AsyncStorage.clear();
  await startApp();
});

afterEach(async () => {
  await app.session.operations.logout();
  killApp();
});

function loadApp() {
  const { fetch } = globalThis;
  const stored = secrets;
  jest.resetModules();
  jest.doMock('@react-native-async-storage/async-storage', () => ({
    __esModule: true,
    default: AsyncStorage,
  }));
  jest.doMock('expo-secure-store', () => ({
    getItemAsync: async (key: string) => stored.get(key) ?? null,
    setItemAsync: async (key: string, value: string) => {
      stored.set(key, value);
      if (/token$/.test(key)) everySecret.add(/"refresh_token":"(.+?)"/.exec(value)?.[1] ?? value);
    },
    deleteItemAsync: async (key: string) => void stored.delete(key),
  }));
  jest.doMock('@/lib/state/afterStart', () => ({
    afterStart(run: () => void) {
      run();
      return () => {};
    },
  }));
  jest.doMock('@/services/push/devicePush', () => ({
    registerForPushNotifications: (options: { mayAsk: boolean }) => pushAddress(options),
    stopReceiving: () => {},
    showNotice: async ({ body }: { body: string }) => void notices.push(body),
  }));
  const { createSession } = jest.requireActual<typeof import('./session')>('./session');
  const loaded = {
    session: createSession(),
    ...jest.requireActual<typeof import('@/services/supabaseData')>('@/services/supabaseData'),
    ...jest.requireActual<typeof import('@/services/signIn/ownSession')>('@/services/signIn/ownSession'),
    ...jest.requireActual<typeof import('@/services/signIn/legacyAccess')>('@/services/signIn/legacyAccess'),
    ...jest.requireActual<typeof import('@/services/signIn/savedCredentials')>(
      '@/services/signIn/savedCredentials',
    ),
    ...jest.requireActual<typeof import('@/api/usStates')>('@/api/usStates'),
  };
  // Expo replaces `fetch` as it loads, with one that needs a phone.
  globalThis.fetch = fetch;
  return loaded;
}

async function startApp(): Promise<SessionState> {
  app = loadApp();
  stop = app.session.start();
  await until(() => !app.session.current().isLoading);
  return app.session.current();
}

function killApp(): void {
  stop();
  // Unlike on a phone, a killed app's requests go on here. Once refused, that app removes the session that it finds stored.
  secrets = new Map(secrets);
}

async function restart(): Promise<SessionState> {
  killApp();
  return startApp();
}

async function until(isSo: () => boolean | Promise<boolean>): Promise<void> {
  while (!(await isSo())) await new Promise((resolve) => setTimeout(resolve, 10));
}

async function login(name: string, password = PASSWORD): Promise<SessionState> {
  await app.session.operations.login(`${name}@sentrova.test`, password);
  await until(() => secrets.has('sentrova_push_token'));
  return app.session.current();
}

/** The stored secrets without the phone's push address, which is stored whenever its registration is done. */
function secretsOfUser(): string[] {
  return [...secrets.keys()].filter((key) => !key.startsWith('sentrova_push_token'));
}

/** Makes the hosted access token look expired. */
function expireToken(): void {
  secrets.set(HOSTED_SESSION, JSON.stringify({ ...storedSession(), expires_at: Date.now() / 1000 - 60 }));
}

function storedSession(): Session {
  return JSON.parse(secrets.get(HOSTED_SESSION)!) as Session;
}

/** Ends all sessions of the user at the server, as an administrator can. */
async function endSessions({ user }: SessionState): Promise<void> {
  const { error } = await backend.serviceClient().auth.admin.signOut(user!.chatToken!);
  if (error) throw error;
}

function withoutNetwork(): jest.SpyInstance {
  return jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('Network request failed'));
}

/** Has the app come to the front again. */
function comeBack(): void {
  const { AppState } = jest.requireActual<typeof import('react-native')>('react-native');
  jest.mocked(AppState.addEventListener).mock.calls.forEach(([event, tell]) => {
    if (event === 'change') tell('active');
  });
}

async function devicesOf(userId: string): Promise<unknown[]> {
  const { data } = await backend.serviceClient().from('device_tokens').select().eq('user_id', userId);
  return data!;
}

test('a password opens both back ends', async () => {
  const { user, userProfile } = await login('Maya');
  expect(user).toMatchObject({ email: 'Maya@sentrova.test', firstName: 'Maya', userId: userProfile!.id });
  expect((await app.bubbleFetch(`${backend.url}/api/1.1/obj/user/${user!.userId}`)).status).toBe(200);
  expect(await app.getCurrentAuthUserId()).toBe(user!.chatUserId);
  expect(await app.session.operations.getFreshChatToken()).toBe(user!.chatToken);
});

test('who has only a legacy account gets a hosted one', async () => {
  expect((await login('Milo')).userProfile).toMatchObject({ fullName: 'Milo Grant' });
  const hosted = await backend.signedIn('milo@sentrova.test');
  expect((await hosted.auth.getUser()).data.user!.id).toBe(app.session.current().user!.chatUserId);
});

test('who has only a hosted account comes in by that', async () => {
  const { user, userProfile } = await login('hana');
  expect(user).toMatchObject({ token: '', userId: userProfile!.id, firstName: 'Hana' });
});

test.each([
  ['maya', 'wrong', 'Login failed. Please check your email and password.'],
  ['nico', PASSWORD, /^Your Sentrova account has been deactivated\.\n\nIf you believe/],
  ['grace', PASSWORD, /^Your Sentrova password has been updated\.\n\nPlease use/],
])('%s with the password %s is told why not, and the phone keeps nothing', async (name, password, reason) => {
  const admin = backend.serviceClient();
  const { data: grace } = await admin.from('users').select('auth_user_id').eq('first_name', 'Grace').single();
  await admin.auth.admin.updateUserById(grace!.auth_user_id, { password: 'changed since' });

  await expect(login(name, password)).rejects.toThrow(reason);
  expect(app.session.current().user).toBeNull();
  expect(secretsOfUser()).toEqual([]);
});

test('a dead network is not taken for a wrong password', async () => {
  const unfinished = "We couldn't complete your sign-in. Please check your connection and try again.";
  const network = withoutNetwork();
  await expect(login('maya')).rejects.toThrow(unfinished);
  network.mockRestore();

  await backend.fault({ kind: 'fail', path: '/auth/v1/token' });
  await expect(login('milo')).rejects.toThrow(unfinished);

  await backend.fault({ kind: 'fail', path: '/wf/login' });
  await expect(login('maya', 'a legacy password')).rejects.toThrow(unfinished);
});

test('a restart restores the session, also without a network', async () => {
  const before = await login('maya');
  const { user, userProfile } = await restart();
  expect(user).toEqual({ ...before.user, email: 'maya@sentrova.test', tokenExpires: expect.any(Number) });
  expect(userProfile).toMatchObject({ fullName: 'Maya Torres' });

  const network = withoutNetwork();
  expect(await restart()).toMatchObject({ user, userProfile: { fullName: 'Maya Torres', charting: true } });

  expireToken();
  expect((await restart()).user).toMatchObject({ userId: user!.userId, chatUserId: user!.chatUserId });
  await until(app.isStatesCacheReady);
  network.mockRestore();
});

test('an expired token is renewed at the start', async () => {
  await login('maya');
  const { refresh_token: used } = storedSession();
  expireToken();
  expect((await restart()).user).not.toBeNull();
  expect(storedSession().refresh_token).not.toBe(used);
  expect(await app.checkSession()).not.toBeNull();
});

test('a token that is renewed later replaces the old one everywhere', async () => {
  await login('maya');
  app.session.patchUser({ chatToken: 'old' });
  expireToken();
  const renewed = await app.session.operations.getFreshChatToken();
  expect(app.session.current().user!.chatToken).toBe(renewed);
});

test('a session that the server refuses at the start is over, and the phone rings for it no more', async () => {
  const before = await login('maya');
  await endSessions(before);
  expect((await restart()).user).toBeNull();
  expect(secretsOfUser()).toEqual([]);
  await until(async () => (await devicesOf(before.user!.chatUserId!)).length === 0);
});

test('a session that can be renewed only later, and is refused then, ends everywhere', async () => {
  await endSessions(await login('maya'));
  expireToken();
  const network = withoutNetwork();
  expect((await restart()).user).not.toBeNull();
  network.mockRestore();
  await until(() => app.session.current().user === null);
  expect(secretsOfUser()).toEqual([]);
});

test('a session that the server refuses too late for the start ends then', async () => {
  await endSessions(await login('maya'));
  await backend.fault({ kind: 'slow', path: '/auth/v1/user', delayMs: 3500 });
  expect((await restart()).user).not.toBeNull();
  await until(() => app.session.current().user === null);
  expect(secretsOfUser()).toEqual([]);
});

test.each(['hosted', 'legacy'])('a refusal by the %s back end signs out everywhere', async (side) => {
  const before = await login('maya');
  notices.length = 0;
  jest.requireActual<typeof import('react-native')>('react-native').AppState.currentState = 'background';
  if (side === 'hosted') {
    await endSessions(before);
    expireToken();
    await expect(app.session.operations.getFreshChatToken()).rejects.toThrow('No active session');
  } else {
    await backend.fault({ kind: 'refuse', path: '/api/1.1/obj', status: 401, times: 2 });
    const asked = [1, 2].map(() => app.bubbleFetch(`${backend.url}/api/1.1/obj/user`));
    expect((await Promise.allSettled(asked)).map(({ status }) => status)).toEqual(['rejected', 'rejected']);
  }
  await until(() => app.session.current().user === null);
  expect(secretsOfUser()).toEqual([]);
  expect(() => app.getUserToken()).toThrow();
  const message = "You were signed out. Sign in again, or this phone won't ring for calls.";
  expect([app.session.current().outBecause, ...notices]).toEqual([message, message]);
});

test('saved credentials replace a refused session, but open nothing after a sign-out', async () => {
  await app.saveBiometricCredentials('maya@sentrova.test', 'an older password');
  await endSessions(await login('maya'));
  expect((await restart()).user).toMatchObject({ firstName: 'Maya', token: expect.stringMatching(/./) });

  await app.session.operations.logout();
  expect((await restart()).user).toBeNull();
  expect(await app.getBiometricCredentials()).toEqual({ email: 'maya@sentrova.test', password: PASSWORD });
});

test('without the legacy service, passwords and saved credentials open the hosted back end alone', async () => {
  const settings = { ...process.env };
  delete process.env.EXPO_PUBLIC_BUBBLE_WF_BASE_URL;
  await restart();
  await expect(login('maya', 'wrong')).rejects.toThrow('Login failed. Please check your email and password.');
  await app.saveBiometricCredentials('maya@sentrova.test', PASSWORD);
  await endSessions(await login('maya'));
  expect((await restart()).user).toMatchObject({ firstName: 'Maya', token: '' });
  Object.assign(process.env, settings);
});

test('of two who share a phone, one with a finger, each stays who they are, also after a session that ended', async () => {
  const saved = { email: 'maya@sentrova.test', password: PASSWORD };
  await app.saveBiometricCredentials(saved.email, saved.password);
  await endSessions(await login('owen'));
  expect((await restart()).user).toBeNull();
  expect(await app.getBiometricCredentials()).toEqual(saved);

  await endSessions(await login('Maya'));
  expect((await restart()).user).toMatchObject({ firstName: 'Maya' });
});

test('a password that was changed elsewhere leaves the finger to its owner', async () => {
  const saved = { email: 'dario@sentrova.test', password: PASSWORD };
  const { user } = await login('dario');
  await app.saveBiometricCredentials(saved.email, saved.password);
  const { admin } = backend.serviceClient().auth;
  // A new password also ends the user's sessions.
  await admin.updateUserById(user!.chatUserId!, { password: 'changed since' });
  expect((await restart()).user).toBeNull();
  expect(await app.getBiometricCredentials()).toEqual(saved);
});

test('a password that only the hosted back end knows counts for the finger too', async () => {
  await app.saveBiometricCredentials('Hana@sentrova.test', 'an older password');
  await login('hana');
  expect(await app.getBiometricCredentials()).toEqual({ email: 'hana@sentrova.test', password: PASSWORD });
});

test('a sign-out leaves only what belongs to the phone', async () => {
  await app.saveBiometricCredentials('maya@sentrova.test', PASSWORD);
  const { user } = await login('maya');
  expect(await devicesOf(user!.chatUserId!)).toMatchObject([{ expo_push_token: PUSH_TOKEN }]);

  await app.session.operations.logout();
  expect(secretsOfUser()).toEqual(['sentrova_bio_email', 'sentrova_bio_password']);
  // How wrong the phone's clock is stays true for the next user.
  const left = (await AsyncStorage.getAllKeys()).filter((key) => key !== 'sentrova_phone_clock');
  expect(left).toEqual([`sentrova_user_profile_${user!.userId}`]);
  await until(async () => (await devicesOf(user!.chatUserId!)).length === 0);
  await until(() => secrets.size === 2);
  await until(async () => (await backend.client().auth.getUser(user!.chatToken!)).error !== null);
});

test('a phone left without a network gets no more pushes once it has one', async () => {
  const { user } = await login('maya');
  const network = withoutNetwork();
  await app.session.operations.logout();
  await restart();
  expect(await devicesOf(user!.chatUserId!)).toHaveLength(1);
  network.mockRestore();
  await restart();
  await until(async () => (await devicesOf(user!.chatUserId!)).length === 0);
  await until(() => secrets.size === 0);

  // The same user may be back before the server has released the phone.
  network.mockRestore();
  await login('maya');
  await app.session.operations.logout();
  await login('maya');
  await until(async () => (await devicesOf(user!.chatUserId!)).length === 1);
});

test('a phone that was left unheard rings only for its next owner, as soon as the server hears of it', async () => {
  const maya = (await login('maya')).user!;
  await backend.fault({ kind: 'fail', path: 'release_push_token', times: null });
  await app.session.operations.logout();
  const hana = (await login('hana')).user!;
  expect(await devicesOf(maya.chatUserId!)).toHaveLength(1);

  await backend.liftFaults();
  comeBack();
  await until(async () => (await devicesOf(maya.chatUserId!)).length === 0);
  expect(await devicesOf(hana.chatUserId!)).toHaveLength(1);
});

test('whoever allows pushes later gets them with the next return, also while they view as another', async () => {
  const wishes: boolean[] = [];
  pushAddress = async ({ mayAsk }) => {
    wishes.push(mayAsk);
    return null;
  };
  await app.session.operations.login('maya@sentrova.test', PASSWORD);
  const maya = app.session.current().user!;
  await until(() => wishes.length === 1);
  comeBack();
  await until(() => wishes.length === 2);
  expect(wishes).toEqual([true, false]);

  const { data: owen } = await backend
    .serviceClient()
    .from('users')
    .select('auth_user_id, bubble_user_id')
    .eq('first_name', 'Owen')
    .single()
    .throwOnError();
  const owens = { userId: owen.bubble_user_id, chatUserId: owen.auth_user_id } as Partial<typeof maya>;
  app.session.patchUser(owens);
  pushAddress = async () => PUSH_TOKEN;
  comeBack();
  await until(() => secrets.has('sentrova_push_token'));
  expect(await devicesOf(maya.chatUserId!)).toMatchObject([{ bubble_user_id: maya.userId }]);
  expect(await devicesOf(owens.chatUserId!)).toEqual([]);

  wishes.length = 0;
  comeBack();
  expect(wishes).toEqual([]);
});

test('whoever starts the app without a network gets their pushes once there is one', async () => {
  const { user } = await login('maya');
  await backend.serviceClient().from('device_tokens').delete().eq('user_id', user!.chatUserId!);
  expireToken();
  let tries = 0;
  pushAddress = async () => (tries++, null);
  const network = withoutNetwork();
  await restart();
  await until(() => tries > 0);
  network.mockRestore();
  pushAddress = async () => PUSH_TOKEN;
  const { setNetwork } =
    (await import('expo-network')) as unknown as typeof import('@/testing/__mocks__/expo-network');
  for (const isConnected of [false, true]) setNetwork(isConnected);
  await until(async () => (await devicesOf(user!.chatUserId!)).length === 1);
});

test('an address that reaches the server after the sign-out rings for nobody', async () => {
  await backend.fault({ kind: 'slow', path: '/rest/v1/device_tokens', delayMs: 3000 });
  await app.session.operations.login('maya@sentrova.test', PASSWORD);
  const { user } = app.session.current();
  await new Promise((resolve) => setTimeout(resolve, 300));
  await app.session.operations.logout();
  await new Promise((resolve) => setTimeout(resolve, 1500));
  await until(async () => (await devicesOf(user!.chatUserId!)).length === 0);
});

test('a profile that could not be read comes as soon as it can', async () => {
  await login('maya');
  await backend.fault({ kind: 'fail', path: '/rest/v1/users', times: null });
  await AsyncStorage.clear();
  expect((await restart()).userProfile).toBeNull();
  await backend.liftFaults();
  await until(() => app.session.current().userProfile?.fullName === 'Maya Torres');
});

test("whoever sets a new password never gets another user's token", async () => {
  await login('maya');
  const hana = await backend.signedIn('hana@sentrova.test');
  await app.session.operations.loginWithSession((await hana.auth.getSession()).data.session!);
  expect(app.session.current().user).toMatchObject({ token: '', firstName: 'Hana' });
  expect(secrets.has('sentrova_auth_token')).toBe(false);
});

test('the session of a reset link ends with the app, unless a new password was set', async () => {
  const hana = await backend.signedIn('hana@sentrova.test');
  await app.keepSession((await hana.auth.getSession()).data.session!);
  expect((await restart()).user).toBeNull();
  expect(secretsOfUser()).toEqual([]);
});

test('whoever is deactivated while signed in is signed out with the next look at the profile', async () => {
  const { user } = await login('uma');
  const users = backend.serviceClient().from('users');
  await users.update({ disabled: true }).eq('auth_user_id', user!.chatUserId!);
  await app.session.operations.refreshProfile();
  await until(() => app.session.current().user === null);
});

test('what somebody kept and began here shows to nobody else, and what they began waits for them', async () => {
  const kept = 'sentrova_read_["charts"]';
  const drafts = () =>
    jest.requireActual<typeof import('@/services/unsent/drafts')>('@/services/unsent/drafts').drafts;
  const leaveBehind = () => AsyncStorage.setItem(kept, '{"data":["a patient"],"loadedAt":1}');
  const maya = await login('maya');
  await leaveBehind();
  await drafts().keep('report', '"half a report"');
  await endSessions(maya);
  expect((await restart()).user).toBeNull();
  expect(await AsyncStorage.getItem(kept)).toBeNull();

  await login('hana');
  expect(await drafts().read('report')).toBeNull();
  await drafts().keep('report', '"of Hana"');
  await app.session.operations.logout();
  await login('maya');
  expect(await drafts().read('report')).toBe('"half a report"');

  // A browser forgets who was signed in as soon as its tab is closed.
  await leaveBehind();
  secrets.clear();
  await restart();
  await login('hana');
  expect(await AsyncStorage.getItem(kept)).toBeNull();
  expect(await drafts().read('report')).toBe('"of Hana"');
});

test('what a closing screen was refused after the sign-out is no failure for the next person', async () => {
  const { queries } = jest.requireActual<typeof import('@/services/data/reads')>('@/services/data/reads');
  const refuse = () => Promise.reject(new Error('permission denied'));
  await queries.prefetchQuery({ queryKey: ['secret'], queryFn: refuse, retry: false });
  expect(queries.getQueryState(['secret'])).toMatchObject({ status: 'error' });
  await login('maya');
  expect(queries.getQueryState(['secret'])).toBeUndefined();
});

test('no password and no token was ever logged', () => {
  const lines = log.join('\n');
  expect(lines).toContain('[States]');
  expect(everySecret.size).toBeGreaterThan(10);
  expect([...everySecret].filter((secret) => lines.includes(secret))).toEqual([]);
});
