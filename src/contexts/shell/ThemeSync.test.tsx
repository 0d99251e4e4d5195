/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';
import type { ReactNode } from 'react';

import { backend } from '@/testing/backend';
import { AppSettingsProvider, useAppSettings } from '@/theme/AppSettings';

import { AuthProvider, useAuth } from '../session/AuthProvider';
import { ThemeSync } from './ThemeSync';

jest.mock('@/lib/state/afterStart', () => ({
  afterStart(report: () => void) {
    report();
    return () => {};
  },
}));

/**
 * `ThemeSync` sits inside both providers, within reach of the settings and the session.
 */
function Providers({ children }: { children: ReactNode }) {
  return (
    <AppSettingsProvider>
      <AuthProvider>
        <ThemeSync />
        {children}
      </AuthProvider>
    </AppSettingsProvider>
  );
}

/**
 * Reads the rows of all users, so comparing the whole list also shows that no second row was
 * added.
 */
async function savedModes() {
  const { data } = await backend.serviceClient().from('theme_modes').select('mode');
  return data?.map(({ mode }) => mode as string);
}

test('saves the mode of whoever signs in, and after a failure again with the next change', async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const warn = jest.spyOn(console, 'warn').mockImplementation();
  const { result } = renderHook(() => ({ auth: useAuth(), settings: useAppSettings() }), {
    wrapper: Providers,
  });
  await waitFor(() => expect(result.current?.auth.isLoading).toBe(false));
  act(() => result.current.settings.setThemeMode('light'));
  // A mode chosen while nobody is signed in is saved for nobody.
  expect(await savedModes()).toEqual([]);

  await act(() => result.current.auth.login('maya@sentrova.test', 'night-shift'));
  // The mode was chosen before the login, so signing in is enough to save it.
  await waitFor(async () => expect(await savedModes()).toEqual(['light']));

  // Nothing lifts this fault, yet the last save succeeds: it is meant to hit only the save that
  // follows.
  await backend.fault({ kind: 'fail', path: '/rest/v1/rpc/set_theme_mode' });
  act(() => result.current.settings.setThemeMode('dark'));
  await waitFor(() =>
    expect(warn).toHaveBeenCalledWith('[ThemeSync] Failed to persist theme mode:', expect.any(String)),
  );
  // The failed save leaves the earlier mode in place.
  expect(await savedModes()).toEqual(['light']);

  // The mode isn't chosen again. 'dark' is still set on the phone, and the new sign-in is what
  // saves it.
  await act(() => result.current.auth.logout());
  await act(() => result.current.auth.login('maya@sentrova.test', 'night-shift'));
  await waitFor(async () => expect(await savedModes()).toEqual(['dark']));
});
