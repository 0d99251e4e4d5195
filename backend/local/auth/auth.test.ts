import path from 'node:path';

import { AuthClient } from '@supabase/supabase-js';

import { startTestBackend, type TestBackend } from '../../testing';

const PASSWORD = 'first-password';

let backend: TestBackend;
beforeAll(async () => {
  backend = await startTestBackend({ schema: path.join(__dirname, 'fixture') });
});
afterAll(() => backend.stop());

async function addPerson(name: string): Promise<{ id: string; email: string }> {
  const email = `${name}@example.test`;
  const { data, error } = await backend
    .serviceClient()
    .auth.admin.createUser({ email, password: PASSWORD, email_confirm: true });
  if (error) throw error;
  return { id: data.user.id, email };
}

function post(pathname: string, body: string) {
  return fetch(`${backend.url}/auth/v1/${pathname}`, {
    method: 'POST',
    headers: { apikey: backend.publicKey },
    body,
  });
}

describe('signing in', () => {
  test('gives a session whose token names the person', async () => {
    const { id, email } = await addPerson('ana');
    const { data } = await backend
      .client()
      .auth.signInWithPassword({ email: 'ANA@example.test', password: PASSWORD });
    expect(data.user).toMatchObject({ id, email, role: 'authenticated' });
    expect(data.session?.expires_in).toBe(3600);
    const claims = JSON.parse(atob(data.session!.access_token.split('.')[1]!));
    expect(claims).toMatchObject({ sub: id, email, role: 'authenticated', aal: 'aal1' });
    expect(claims.exp - claims.iat).toBe(3600);
  });

  test('is refused with the code that says why', async () => {
    const { auth } = backend.serviceClient();
    const banned = await addPerson('banned');
    await auth.admin.updateUserById(banned.id, { ban_duration: '1h30m' });
    await auth.admin.createUser({ email: 'unconfirmed@example.test', password: PASSWORD });
    await addPerson('known');

    const attempts = [
      ['nobody@example.test', PASSWORD, 'invalid_credentials'],
      ['known@example.test', 'wrong', 'invalid_credentials'],
      ['old@example.test', '', 'invalid_credentials'],
      ['banned@example.test', PASSWORD, 'user_banned'],
      ['unconfirmed@example.test', PASSWORD, 'email_not_confirmed'],
    ] as const;
    for (const [email, password, code] of attempts) {
      const { error } = await backend.client().auth.signInWithPassword({ email, password });
      expect({ email, code: error?.code, status: error?.status }).toEqual({ email, code, status: 400 });
    }
  });

  test('a new account is signed in at once, and an address has one account', async () => {
    const newcomer = { email: 'new@example.test', password: PASSWORD, options: { data: { team: 'A' } } };
    const { data } = await backend.client().auth.signUp(newcomer);
    expect(data.session?.user.user_metadata).toEqual({ team: 'A' });
    const again = await backend.client().auth.signUp(newcomer);
    expect(again.error).toMatchObject({ code: 'user_already_exists', status: 422 });
  });

  test('says so when a trigger of the schema refuses the account', async () => {
    const newcomer = { email: 'short@example.test', password: PASSWORD, data: { nickname: 'x' } };
    const refused = await post('signup', JSON.stringify(newcomer));
    expect(refused.status).toBe(500);
    expect(await refused.json()).toMatchObject({ error_code: 'unexpected_failure' });
  });
});

describe('refreshing', () => {
  test('rotates the token, and whoever lost the answer gets the same one again', async () => {
    const { email } = await addPerson('rita');
    const client = await backend.signedIn(email, PASSWORD);
    const first = (await client.auth.getSession()).data.session!;
    const second = (await client.auth.refreshSession()).data.session!;
    expect(second.refresh_token).not.toBe(first.refresh_token);

    const repeated = await backend.client().auth.refreshSession(first);
    expect(repeated.data.session?.refresh_token).toBe(second.refresh_token);
    const third = await client.auth.refreshSession(second);
    expect(third.error).toBeNull();
    const late = await backend.client().auth.refreshSession(first);
    expect(late.data.session?.refresh_token).toBe(third.data.session?.refresh_token);
  });

  test('with a token from long ago ends the session', async () => {
    const refresh = async (token: string) =>
      (await backend.client().auth.refreshSession({ refresh_token: token })).error?.code;
    expect(await refresh('second')).toBeUndefined();
    expect(await refresh('first')).toBe('refresh_token_already_used');
    expect(await refresh('third')).toBe('refresh_token_not_found');
  });

  test('is over once the person is banned', async () => {
    const { id, email } = await addPerson('leaver');
    const client = await backend.signedIn(email, PASSWORD);
    await backend.serviceClient().auth.admin.updateUserById(id, { ban_duration: '24h' });
    expect((await client.auth.refreshSession()).error?.code).toBe('user_banned');
    await backend.serviceClient().auth.admin.updateUserById(id, { ban_duration: 'none' });
    await backend.signedIn(email, PASSWORD);
  });
});

test('sessions are renewed thirty at once, and others after a while', async () => {
  const busy = await startTestBackend({ schema: path.join(__dirname, 'fixture') });
  try {
    const renew = async () =>
      (await busy.client().auth.refreshSession({ refresh_token: 'unknown' })).error?.code;
    const answers = await Promise.all(Array.from({ length: 31 }, renew));
    expect(answers.sort().slice(-2)).toEqual(['refresh_token_not_found', 'refresh_token_not_found']);
    expect(answers[0]).toBe('over_request_rate_limit');
  } finally {
    await busy.stop();
  }
});

test.each([
  ['local', [false, true, true]],
  ['others', [true, false, true]],
  ['global', [false, false, true]],
] as const)('signing out with scope %s', async (scope, alive) => {
  const { email } = await addPerson(`leaving-${scope}`);
  const other = await addPerson(`staying-${scope}`);
  const tokens = await Promise.all(
    [email, email, other.email].map(async (address) => {
      const client = await backend.signedIn(address, PASSWORD);
      return (await client.auth.getSession()).data.session!;
    }),
  );
  const { error } = await backend.serviceClient().auth.admin.signOut(tokens[0]!.access_token, scope);
  expect(error).toBeNull();
  const users = await Promise.all(
    tokens.map(({ access_token }) => backend.client().auth.getUser(access_token)),
  );
  expect(users.map(({ data }) => data.user !== null)).toEqual(alive);
});

test('people change their own account, and a new password signs their other devices out', async () => {
  const { email } = await addPerson('carl');
  await addPerson('taken');
  const client = await backend.signedIn(email, PASSWORD);
  const elsewhere = await backend.signedIn(email, PASSWORD);

  const refused = [
    [{ password: PASSWORD }, 'same_password'],
    [{ password: 'short' }, 'weak_password'],
    [{ email: 'taken@example.test' }, 'email_exists'],
  ] as const;
  for (const [change, code] of refused) {
    expect((await client.auth.updateUser(change)).error).toMatchObject({ code, status: 422 });
  }
  expect((await elsewhere.auth.getUser()).error).toBeNull();

  await client.auth.updateUser({ data: { theme: 'dark', old: 1 } });
  const { data } = await client.auth.updateUser({
    email: 'carla@example.test',
    password: 'second-password',
    data: { old: null },
  });
  expect(data.user).toMatchObject({ email: 'carla@example.test', user_metadata: { theme: 'dark' } });
  expect(data.user?.user_metadata).not.toHaveProperty('old');
  expect((await elsewhere.auth.refreshSession()).error?.code).toBe('refresh_token_not_found');
  await backend.signedIn('carla@example.test', 'second-password');
});

test('an access token ends when its time is up', async () => {
  const hasty = await startTestBackend({
    schema: path.join(__dirname, 'fixture'),
    environment: { SENTROVA_ACCESS_TOKEN_SECONDS: '1' },
  });
  try {
    const { data } = await hasty.client().auth.signUp({ email: 'hasty@example.test', password: PASSWORD });
    await new Promise((resolve) => setTimeout(resolve, 2000));
    const late = await hasty.client().auth.getUser(data.session!.access_token);
    expect(late.error).toMatchObject({ code: 'bad_jwt', status: 403 });
    const renewed = await hasty.client().auth.setSession(data.session!);
    expect(renewed.data.user?.email).toBe('hasty@example.test');
  } finally {
    await hasty.stop();
  }
});

describe('a forgotten password', () => {
  async function lastLinkTo(email: string): Promise<URL> {
    const answer = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
    const mails = (await answer.json()) as { to: string; link: string }[];
    return new URL(mails.filter(({ to }) => to === email).at(-1)!.link);
  }

  async function open(link: URL): Promise<URL> {
    const answer = await fetch(link, { redirect: 'manual' });
    expect(answer.status).toBe(303);
    return new URL(answer.headers.get('location')!);
  }

  test('the mailed link brings a session to the app, once', async () => {
    const { id, email } = await addPerson('frida');
    await backend.client().auth.resetPasswordForEmail(email, { redirectTo: 'http://localhost:8081/new?a=1' });
    const link = await lastLinkTo(email);
    const destination = await open(link);
    expect(destination.href).toContain('http://localhost:8081/new?a=1#');
    const given = Object.fromEntries(new URLSearchParams(destination.hash.slice(1)));
    expect(given).toMatchObject({ type: 'recovery', token_type: 'bearer', expires_in: '3600' });
    const { data } = await backend.client().auth.setSession({
      access_token: given.access_token!,
      refresh_token: given.refresh_token!,
    });
    expect(data.user?.id).toBe(id);
    expect((await open(link)).hash).toContain('error_code=otp_expired');
  });

  test('an app that sent a challenge gets a code that only it can use', async () => {
    const { id, email } = await addPerson('petra');
    const makeClient = () =>
      new AuthClient({
        url: `${backend.url}/auth/v1`,
        headers: { apikey: backend.publicKey },
        flowType: 'pkce',
        persistSession: false,
        autoRefreshToken: false,
      });
    const [asker, thief] = [makeClient(), makeClient()];
    await thief.resetPasswordForEmail('nobody@example.test');
    await asker.resetPasswordForEmail(email, { redirectTo: 'sentrova://reset-password' });
    const link = await lastLinkTo(email);
    const destination = await open(link);
    const code = destination.searchParams.get('code')!;
    expect(destination.href).toBe(`sentrova://reset-password?code=${code}`);
    expect((await open(link)).searchParams.get('error_code')).toBe('otp_expired');

    expect((await thief.exchangeCodeForSession(code)).error?.code).toBe('bad_code_verifier');
    const exchanged = await asker.exchangeCodeForSession(code);
    expect(exchanged.data.user?.id).toBe(id);
    const verifier = 'a'.repeat(43);
    const again = await post(
      'token?grant_type=pkce',
      JSON.stringify({ auth_code: code, code_verifier: verifier }),
    );
    expect(await again.json()).toMatchObject({ code: 404, error_code: 'flow_state_not_found' });
  });

  test('the app can use the link itself; a newer link replaces it', async () => {
    const { id, email } = await addPerson('tilda');
    const verify = async (link: URL) =>
      backend.client().auth.verifyOtp({ token_hash: link.searchParams.get('token')!, type: 'recovery' });
    await backend.client().auth.resetPasswordForEmail(email);
    const replaced = await lastLinkTo(email);
    await backend.client().auth.resetPasswordForEmail(email);
    expect((await verify(replaced)).error).toMatchObject({ code: 'otp_expired', status: 403 });
    expect((await verify(await lastLinkTo(email))).data.user?.id).toBe(id);
  });

  test('links and codes expire', async () => {
    const link = await backend.client().auth.verifyOtp({ token_hash: 'late', type: 'recovery' });
    expect(link.error?.code).toBe('otp_expired');
    const code = await post(
      'token?grant_type=pkce',
      '{"auth_code":"00000000-0000-4000-8000-000000000003","code_verifier":"verifier"}',
    );
    expect(await code.json()).toMatchObject({ error_code: 'flow_state_expired' });
  });

  test('an unknown address gets the answer of a known one', async () => {
    const { email } = await addPerson('real');
    const ask = async (address: string) => {
      const answer = await post('recover', JSON.stringify({ email: address }));
      return [answer.status, await answer.text()];
    };
    expect(await ask('unreal@example.test')).toEqual(await ask(email));
  });

  test.each([
    'https://elsewhere.test/',
    'http://localhost.elsewhere.test/',
    'http://localhost@elsewhere.test/',
    'javascript:alert(1)',
    'nonsense',
  ])('a session never goes to %s', async (redirectTo) => {
    const link = new URL(`${backend.url}/auth/v1/verify?token=none&type=recovery`);
    link.searchParams.set('redirect_to', redirectTo);
    expect((await open(link)).href).toMatch(/^sentrova:\/\/reset-password#error=/);
  });
});

describe('administration', () => {
  test('lists, reads, changes and deletes accounts', async () => {
    const { admin } = backend.serviceClient().auth;
    const { id, email } = await addPerson('managed');
    await addPerson('another');
    const client = await backend.signedIn(email, PASSWORD);

    const page = await admin.listUsers({ page: 1, perPage: 1 });
    expect(page.data).toMatchObject({ users: [{ email: 'another@example.test' }], nextPage: 2 });
    const everybody = await admin.listUsers();
    expect(everybody.data.users.map((user) => user.id)).toContain(id);

    const changed = await admin.updateUserById(id, {
      password: 'given-password',
      app_metadata: { team: 'B' },
      user_metadata: { name: 'M' },
    });
    expect(changed.data.user).toMatchObject({
      email,
      app_metadata: { team: 'B', provider: 'email' },
      user_metadata: { name: 'M' },
    });
    expect((await client.auth.refreshSession()).error?.code).toBe('refresh_token_not_found');
    await backend.signedIn(email, 'given-password');

    expect((await admin.createUser({ email })).error?.code).toBe('email_exists');
    expect((await admin.deleteUser(id)).error).toBeNull();
    expect((await admin.getUserById(id)).error).toMatchObject({ code: 'user_not_found', status: 404 });
  });

  test('makes links for others to send', async () => {
    const { admin } = backend.serviceClient().auth;
    const { data } = await admin.generateLink({ type: 'invite', email: 'invited@example.test' });
    const invited = await backend
      .client()
      .auth.verifyOtp({ token_hash: data.properties!.hashed_token, type: 'invite' });
    expect(invited.data.user?.id).toBe(data.user?.id);
    expect(new URL(data.properties!.action_link).searchParams.get('token')).toBe(
      data.properties!.hashed_token,
    );
    const unknown = await admin.generateLink({ type: 'recovery', email: 'unknown@example.test' });
    expect(unknown.error?.code).toBe('user_not_found');
  });

  test('needs the service key', async () => {
    const { id, email } = await addPerson('curious');
    const client = await backend.signedIn(email, PASSWORD);
    const { access_token } = (await client.auth.getSession()).data.session!;
    const headers = { apikey: backend.publicKey, authorization: `Bearer ${access_token}` };
    for (const method of ['GET', 'PUT', 'DELETE']) {
      const answer = await fetch(`${backend.url}/auth/v1/admin/users/${id}`, { method, headers });
      expect([answer.status, await answer.json()]).toMatchObject([403, { error_code: 'not_admin' }]);
    }
  });
});

test.each([
  ['signup', '{', 'bad_json'],
  ['signup', '[]', 'bad_json'],
  ['signup', '{"email":{"a":1},"password":"long-enough"}', 'bad_json'],
  ['signup', '{"email":"no address","password":"long-enough"}', 'validation_failed'],
  ['signup', '{"email":"zero@example.test","password":"long-enough\\u0000"}', 'validation_failed'],
  [
    'signup',
    '{"email":"zero@example.test","password":"long-enough","data":{"a":"\\u0000"}}',
    'validation_failed',
  ],
  ['signup', `{"email":"long@example.test","password":"${'x'.repeat(73)}"}`, 'validation_failed'],
  ['token?grant_type=password', '{"email":"\\u0000","password":"x"}', 'validation_failed'],
  ['token?grant_type=nothing', '{}', 'invalid_credentials'],
  ['token?grant_type=refresh_token', '{}', 'refresh_token_not_found'],
  ['verify', '{"type":"recovery"}', 'validation_failed'],
  ['recover', '{}', 'validation_failed'],
])('nonsense to %s is refused: %s', async (pathname, body, code) => {
  const answer = await post(pathname, body);
  expect([answer.status, await answer.json()]).toMatchObject([400, { code: 400, error_code: code }]);
});
