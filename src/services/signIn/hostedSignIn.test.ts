/** @jest-environment ./src/testing/withBackend.ts */
import { backend } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';

import { PASSWORD_MISMATCH_CODE, tryNativeAuth } from './hostedSignIn';
import { loginWithEmail } from './legacySignIn';

const MIGRATION = '/functions/v1/bubble-auth-migrate';
afterEach(() => backend.liftFaults());
const signIn = () => tryNativeAuth('Milo@sentrova.test', 'typed', 'token', 'id');

test.each([
  ['a password that is too short', 400, { error: 'At least 6 Characters, please' }],
  ['an account with another password', 409, {}],
])('%s is a mismatch', async (_, status, body) => {
  await backend.fault({ kind: 'refuse', path: MIGRATION, status, body });
  await expect(signIn()).rejects.toMatchObject({
    code: PASSWORD_MISMATCH_CODE,
    message: PASSWORD_MISMATCH_CODE,
  });
});

test('a server in trouble tells nothing about the password', async () => {
  await backend.fault({ kind: 'fail', path: MIGRATION });
  expect(await signIn()).toBeNull();

  await backend.fault({ kind: 'refuse', path: MIGRATION, status: 409 });
  await backend.fault({ kind: 'slow', path: '/auth/v1/token', delayMs: 1 });
  await backend.fault({ kind: 'fail', path: '/auth/v1/token' });
  expect(await signIn()).toBeNull();

  await backend.fault({ kind: 'refuse', path: '/auth/v1/token', status: 429, times: 2 });
  expect(await signIn()).toBeNull();
});

test.each(['bubble-auth-migrate', 'login', 'token'])(
  'somebody new comes in though the answer of %s got lost',
  async (step) => {
    loseAnswer(step);
    const { email, token, userId } = await loginWithEmail('milo@sentrova.test', 'night-shift');
    expect(await tryNativeAuth(email, 'night-shift', token, userId)).toMatchObject({ user: { email } });
  },
);
