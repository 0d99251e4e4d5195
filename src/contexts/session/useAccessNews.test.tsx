/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';

import { AuthProvider, useAuth } from './AuthProvider';
import { useAccessNews } from './useAccessNews';

jest.mock('@/lib/state/afterStart', () => ({
  afterStart(report: () => void) {
    report();
    return () => {};
  },
}));

test('an open app knows its user’s new rights at once, and is left as soon as they are deactivated', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const { result } = renderHook(
    () => {
      useAccessNews();
      return useAuth();
    },
    { wrapper: AuthProvider },
  );
  await waitFor(() => expect(result.current.isLoading).toBe(false));
  await act(() => result.current.login('maya@sentrova.test', 'night-shift'));
  // Until the live connection is there, which then asks by itself.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  const users = backend.serviceClient().from('users');
  await users.update({ p_fleet: true }).eq('email', 'maya@sentrova.test').throwOnError();
  await waitFor(() => expect(result.current.userProfile).toMatchObject({ fleet: true }));
  // Somebody answers "STOP" to a text.
  await users.update({ sms_enabled: false }).eq('email', 'maya@sentrova.test').throwOnError();
  await waitFor(() => expect(result.current.userProfile).toMatchObject({ smsEnabled: false }));
  await users.update({ disabled: true }).eq('email', 'maya@sentrova.test').throwOnError();
  await waitFor(() => expect(result.current.user).toBeNull());
  expect(result.current.outBecause).toContain('deactivated');
});
