/** @jest-environment ./src/testing/withBackend.ts */
import { backend } from '@/testing/backend';

import { BUBBLE_API_BASE_URL } from '../config';

import { bubbleFetch, setOnUnauthorized, setUserToken, UnauthorizedError } from './legacyAccess';
import { isTokenValid, loginWithEmail, normalizeTokenExpiry } from './legacySignIn';

test('signs in and reads records with the token', async () => {
  const login = await loginWithEmail('maya@sentrova.test', 'night-shift');
  expect(login).toMatchObject({ firstName: 'Maya', email: 'maya@sentrova.test' });
  expect(isTokenValid(login.tokenExpires)).toBe(true);

  setUserToken(login.token);
  const answer = await bubbleFetch(`${BUBBLE_API_BASE_URL}/user/${login.userId}`);
  expect(answer.status).toBe(200);
});

test('tells a wrong password from a right one, and does without the first name', async () => {
  await expect(loginWithEmail('maya@sentrova.test', 'day-shift')).rejects.toThrow(
    'Login failed. Please check your email and password.',
  );
  await backend.fault({ kind: 'fail', path: '/obj/user' });
  expect(await loginWithEmail('maya@sentrova.test', 'night-shift')).toMatchObject({ firstName: '' });
});

test('starts one sign-out for all refused requests of a token', async () => {
  const signOut = jest.fn();
  setOnUnauthorized(signOut);
  const ask = () => bubbleFetch(`${BUBBLE_API_BASE_URL}/user`);

  setUserToken('stale');
  const answers = await Promise.allSettled([ask(), ask()]);
  expect(answers).toMatchObject([{ reason: expect.any(UnauthorizedError) }, { status: 'rejected' }]);
  expect(signOut).toHaveBeenCalledTimes(1);

  setUserToken(null);
  await expect(ask()).rejects.toThrow('No authentication token available. Please log in.');
  setUserToken('stale again');
  await expect(ask()).rejects.toThrow(UnauthorizedError);
  expect(signOut).toHaveBeenCalledTimes(2);

  const late = ask();
  setUserToken(null);
  setUserToken('of the next user');
  await expect(late).rejects.toThrow(UnauthorizedError);
  expect(signOut).toHaveBeenCalledTimes(2);
});

test.each([
  [undefined, 87_400_000],
  [0, 87_400_000],
  [Infinity, 87_400_000],
  ['3600', 87_400_000],
  [3600, 4_600_000],
  [999_999_999, 1_000_000_999_000],
  [1_700_000_000, 1_700_000_000_000],
  [1_700_000_000_000, 1_700_000_000_000],
])('reads the expiry %p as %d', (expires, expected) => {
  expect(normalizeTokenExpiry(expires, 1_000_000)).toBe(expected);
});
