/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { getOwnClient } from '@/services/supabaseData';
import { backend } from '@/testing/backend';
import { forgetFollowers } from '@/testing/forgetFollowers';

import { AuthProvider, useAuth } from './AuthProvider';
import { useAccessNews } from './useAccessNews';

// Runs the report at once, so the hook starts to follow changes in its effect. Nothing is left
// pending, so calling it off has nothing to do.
jest.mock('@/lib/state/afterStart', () => ({
  afterStart(report: () => void) {
    report();
    return () => {};
  },
}));

/**
 * Renders the hook beside `useAuth`, so what it learns shows in the returned session.
 */
async function openApp(email: string, password: string) {
  const { result } = renderHook(
    () => {
      useAccessNews();
      return useAuth();
    },
    { wrapper: AuthProvider },
  );
  await waitFor(() => expect(result.current.isLoading).toBe(false));
  await act(() => result.current.login(email, password));
  // Waits for the live connection, which reads the profile once by itself.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  return result;
}

test('an open app is left when somebody else is to have the account', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const ruben = await backend.signedIn('ruben@sentrova.test');
  const devon = { first_name: 'Devon', last_name: 'Hart', email: 'devon@elsewhere.test' };
  // Ruben creates the account with an address that belongs to the wrong person, who then signs in
  // with it.
  await ruben.functions.invoke('onboard-user', { body: devon });
  const { data: person } = await backend
    .serviceClient()
    .from('users')
    .select('auth_user_id, bubble_user_id')
    .eq('email', devon.email)
    .single()
    .throwOnError();
  const password = 'finders-keepers';
  // Sets a password and confirms the address directly, so the login below needs no mail.
  await backend
    .serviceClient()
    .auth.admin.updateUserById(person.auth_user_id, { password, email_confirm: true });

  const result = await openApp(devon.email, password);
  const correction = {
    p_target_bubble_id: person.bubble_user_id as string,
    p_updates: { email: 'devon@sentrova.test' },
  };
  await ruben.rpc('admin_update_user', correction).throwOnError();
  // Nothing is done in the app after the correction, so it must find out by itself that its
  // session is over.
  await waitFor(() => expect(result.current.user).toBeNull());
});

test('an open app knows its user’s new rights at once, and is left as soon as they are deactivated', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const result = await openApp('maya@sentrova.test', 'night-shift');
  const users = backend.serviceClient().from('users');
  // The hook follows `access_changes` and not `users`, so this update is noticed only if it shows
  // up there too.
  await users.update({ p_fleet: true }).eq('email', 'maya@sentrova.test').throwOnError();
  await waitFor(() => expect(result.current.userProfile).toMatchObject({ fleet: true }));
  // Somebody answers "STOP" to a text.
  await users.update({ sms_enabled: false }).eq('email', 'maya@sentrova.test').throwOnError();
  await waitFor(() => expect(result.current.userProfile).toMatchObject({ smsEnabled: false }));
  // A disabled profile isn't put into the session. `refreshProfile` signs the user out instead and
  // passes on the reason, which is checked last.
  await users.update({ disabled: true }).eq('email', 'maya@sentrova.test').throwOnError();
  await waitFor(() => expect(result.current.user).toBeNull());
  expect(result.current.outBecause).toContain('deactivated');
});

test('rights that changed while nobody was told of changes are known within five minutes', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  // Has to be in place before the app opens, or the interval that is looked up below wouldn't be
  // recorded. The spy still sets real timers.
  const repeated = jest.spyOn(globalThis, 'setInterval');
  const result = await openApp('owen@sentrova.test', 'night-shift');
  // From here on the live connection stays silent about changes.
  forgetFollowers(getOwnClient());
  const users = backend.serviceClient().from('users');
  await users.update({ p_fleet: true }).eq('email', 'owen@sentrova.test').throwOnError();
  // Leaves a live message time to arrive. That `fleet` is still false afterwards shows that none
  // did, so the later change can only come from the timer.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(result.current.userProfile).toMatchObject({ fleet: false });

  // Finds the interval of 300,000 ms among the recorded ones and calls its function by hand, which
  // spares the test a wait of five minutes.
  const [afterFiveMinutes] = repeated.mock.calls.find(([, delayMs]) => delayMs === 5 * 60_000)!;
  act(afterFiveMinutes);
  await waitFor(() => expect(result.current.userProfile).toMatchObject({ fleet: true }));
});
