/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import { AppState, type AppStateStatus } from 'react-native';

import { backend } from '@/testing/backend';

import { AuthProvider, useAuth } from './AuthProvider';
import { useActivityHeartbeat } from './useActivityHeartbeat';

// Without the wait for the start, the first beat goes out as soon as the user is known.
jest.mock('@/lib/state/afterStart', () => ({
  afterStart(report: () => void) {
    report();
    return () => {};
  },
}));

/** What the office has seen of Maya since the last call. */
async function takeAction() {
  const users = backend.serviceClient().from('users');
  const { data } = await users.select('last_action').eq('email', 'maya@sentrova.test').single();
  // Otherwise this might delete an action that arrives just now.
  if (data!.last_action) await users.update({ last_action: null }).eq('email', 'maya@sentrova.test');
  // This is the value from before the clearing, so null means that no beat has arrived since the
  // last call.
  return data!.last_action as string | null;
}

test('beats for the signed-in user while the app is in front', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  jest.spyOn(console, 'warn').mockImplementation();
  const listen = jest.spyOn(AppState, 'addEventListener');
  // Calls every listener registered so far, the session's as well as the heartbeat's, as a real
  // change of state would.
  const tell = (state: AppStateStatus) => listen.mock.calls.forEach(([, listener]) => listener(state));
  const { result } = renderHook(
    () => {
      useActivityHeartbeat();
      return useAuth();
    },
    { wrapper: AuthProvider },
  );
  await waitFor(() => expect(result.current.isLoading).toBe(false));
  // Nobody is signed in yet, so nothing may have been sent.
  expect(await takeAction()).toBeNull();

  await act(() => result.current.login('maya@sentrova.test', 'night-shift'));
  await waitFor(async () => expect(await takeAction()).toBe('Browsing'));

  // Besides stopping the timer, this makes the hook remember that the app was away. Without it,
  // the 'active' below wouldn't count as a return.
  act(() => tell('background'));
  expect(await takeAction()).toBeNull();
  act(() => tell('active'));
  // The return beats at once, so there is no need to wait out the minute between beats.
  await waitFor(async () => expect(await takeAction()).toBe('Browsing'));
});
