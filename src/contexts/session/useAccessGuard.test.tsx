/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { loadNow } from '@/services/data/reads';
import { backend } from '@/testing/backend';
import { hushConsole } from '@/testing/hushConsole';

import { AuthProvider, useAuth } from './AuthProvider';
import { useAccessGuard, type AccessTest } from './useAccessGuard';

beforeAll(hushConsole);

/**
 * Both parts must hold: the charting right and a level of at least 2. The tests below make it fail
 * by taking the right away, or swap in a test that asks for level 4.
 */
const mayChart: AccessTest = ({ charting }, level) => charting && level >= 2;

/**
 * The session and the guard are read in one render under one provider, so each result shows them
 * in step. The access test is a prop: a rerender swaps it without a remount, and the guard keeps
 * the answer it already has.
 */
async function renderGuard(test: AccessTest) {
  const { result, rerender } = renderHook(
    (props: { test: AccessTest }) => ({ auth: useAuth(), guard: useAccessGuard(props.test) }),
    { wrapper: AuthProvider, initialProps: { test } },
  );
  // Until the session has been restored, a missing user doesn't yet mean that nobody is signed in.
  await waitFor(() => expect(result.current.auth.isLoading).toBe(false));
  return { result, rerender };
}

test('a screen opens to whom its test allows', async () => {
  const { result, rerender } = await renderGuard(mayChart);
  // With no user there is nobody to ask the server about, so the guard counts as decided at once
  // and the missing profile keeps the screen closed.
  expect(result.current.guard).toMatchObject({ loading: false, allowed: false, profile: null });

  await act(() => result.current.auth.login('maya@sentrova.test', 'night-shift'));
  expect(result.current.guard).toMatchObject({ loading: false, allowed: true });
  // The known profile no longer passes, so the guard reads it from the server once. Here
  // `unanswered: false` means that the server replied and the refusal stands.
  rerender({ test: (_, level) => level >= 4 });
  await waitFor(() =>
    expect(result.current.guard).toMatchObject({ loading: false, allowed: false, unanswered: false }),
  );
  // A test that throws counts as not passed. The server's answer for this user is already in, so
  // the result can be checked without waiting.
  rerender({
    test: () => {
      throw new Error('No such right');
    },
  });
  expect(result.current.guard.allowed).toBe(false);
  await act(() => result.current.auth.logout());
});

test("without a network people keep the rights that the phone knows, and nobody's are denied", async () => {
  const { result, rerender } = await renderGuard(mayChart);
  // This first login leaves a copy of the profile on the phone. The login after the fault has only
  // that copy to go by.
  await act(() => result.current.auth.login('maya@sentrova.test', 'night-shift'));
  await act(() => result.current.auth.logout());

  // The fault has to outlast both the login and the guard's own read, so it stays until
  // `liftFaults`.
  await backend.fault({ kind: 'refuse', path: '/rest/v1/users', times: null });
  await act(() => result.current.auth.login('maya@sentrova.test', 'night-shift'));
  expect(result.current.guard).toMatchObject({ loading: false, allowed: true });

  rerender({ test: (_, level) => level >= 4 });
  // `refreshProfile` turns the failed read into false, which the guard reports as unanswered
  // instead of as a refusal.
  await waitFor(() => expect(result.current.guard).toMatchObject({ allowed: false, unanswered: true }));
  await backend.liftFaults();
  // Dropping the old answer makes the guard's effect ask again. This time the server replies, so
  // the same `allowed: false` is now a real refusal.
  act(result.current.guard.askAgain);
  await waitFor(() => expect(result.current.guard).toMatchObject({ loading: false, unanswered: false }));
  expect(result.current.guard.allowed).toBe(false);
  await act(() => result.current.auth.logout());
});

test('a screen also opens to somebody without a legacy id', async () => {
  const users = backend.serviceClient().from('users');
  await users.update({ bubble_user_id: null }).eq('email', 'hana@sentrova.test');
  const { result } = await renderGuard((_, level) => level >= 2);
  await act(() => result.current.auth.login('hana@sentrova.test', 'night-shift'));
  await waitFor(() => expect(result.current.guard).toMatchObject({ loading: false, allowed: true }));
  await act(() => result.current.auth.logout());
});

test('useAuth says when its provider is missing', () => {
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => renderHook(useAuth)).toThrow('useAuth must be used within AuthProvider');
});

test('a screen closes once what it showed is refused', async () => {
  const { result } = await renderGuard(mayChart);
  await act(() => result.current.auth.login('maya@sentrova.test', 'night-shift'));
  expect(result.current.guard.allowed).toBe(true);
  // This load has to succeed first: the session ignores a refusal unless the query already holds
  // data.
  const read = { name: ['private things'], load: async () => 'shown' } as const;
  await loadNow(read);
  const users = () => backend.serviceClient().from('users');
  await users().update({ p_charting: false }).eq('email', 'maya@sentrova.test').throwOnError();
  // 42501 is the Postgres code for insufficient privilege, and the only one on which the session
  // reads the profile again.
  const load = () => Promise.reject(Object.assign(new Error('Refused'), { code: '42501' }));
  // The same name makes this a new load of the same query, so its error reaches the session's
  // listener on the query cache. The rejection itself is expected and dropped.
  await act(() => loadNow({ ...read, load }).catch(() => {}));
  await waitFor(() => expect(result.current.guard).toMatchObject({ loading: false, allowed: false }));
  // Gives Maya her right back, as `mayChart` lets nobody in without it.
  await users().update({ p_charting: true }).eq('email', 'maya@sentrova.test').throwOnError();
  await act(() => result.current.auth.logout());
});
