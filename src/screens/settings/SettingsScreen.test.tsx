/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import * as LocalAuthentication from 'expo-local-authentication';

import * as appUpdates from '@/services/device/appUpdates';
import { getBiometricCredentials } from '@/services/signIn/savedCredentials';
import { openScreen } from '@/testing/openScreen';
import { press } from '@/testing/press';

// These three functions return undefined until a test gives them results, so no test reaches the
// real update service or restarts anything.
jest.mock('@/services/device/appUpdates', () => ({
  canUpdateItself: true,
  runningUpdate: { isEmbedded: true, id: null, channel: null, runtimeVersion: null, createdAt: null },
  isUpdateAvailable: jest.fn(),
  downloadUpdate: jest.fn(),
  reloadApp: jest.fn(),
}));
// The banner looks for updates by itself soon after the app's start, which would disturb these tests.
jest.mock('@/app/SafeUpdateBanner', () => ({ SafeUpdateBanner: () => null }));
// The module's other exports stay real, and only the calls that would ask a device are replaced.
jest.mock('expo-local-authentication', () => ({
  ...jest.requireActual<typeof LocalAuthentication>('expo-local-authentication'),
  hasHardwareAsync: async () => true,
  isEnrolledAsync: async () => true,
  getEnrolledLevelAsync: async () => 3,
  // The reported type decides the name in the row's title. `openSettings` waits for "Fingerprint",
  // so the two must be changed together.
  supportedAuthenticationTypesAsync: async () => [1],
  authenticateAsync: jest.fn(async () => ({ success: true })),
}));
const updates = jest.mocked(appUpdates);

const PASSWORD = 'night-shift';

/**
 * The second wait is needed because the biometric row is rendered only when
 * `biometric.isAvailable` is true, which can be later than the first section.
 */
async function openSettings(email: string) {
  await openScreen(email, 'AppSettings');
  await screen.findByText('GENERAL');
  await screen.findByText('Biometric Login (Fingerprint)');
}

/**
 * Searches anew on each call, so a check sees the latest render and not an element kept from
 * before a press.
 */
const switchNamed = (name: string) => screen.getByRole('switch', { name });
const isOn = (name: string) => switchNamed(name).props.accessibilityState.checked as boolean;

beforeEach(async () => {
  // The tests share the storage, so a theme or lock time kept by one would otherwise change the
  // start of the next.
  await AsyncStorage.clear();
});

test('the mode changes at once, and the chosen time until the lock is kept', async () => {
  await openSettings('maya@sentrova.test');
  // The app starts in dark mode, where the switch reads "Dark Mode" and is off. One press changes
  // both its name and its position.
  expect(isOn('Dark Mode')).toBe(false);
  fireEvent.press(switchNamed('Dark Mode'));
  expect(isOn('Light Mode')).toBe(true);

  fireEvent.press(screen.getByText('Auto-Lock'));
  press('1 minute');
  await screen.findByText('1 minute');
  expect(await AsyncStorage.getItem('sentrova_auto_lock_minutes')).toBe('1');
});

test('biometric sign-in needs the password, and forgets it when it is turned off', async () => {
  await openSettings('maya@sentrova.test');
  const name = 'Biometric Login (Fingerprint)';
  fireEvent.press(switchNamed(name));
  // The open password dialog already counts as a step under way, so the switch is disabled before
  // anything is submitted.
  expect(switchNamed(name)).toBeDisabled();
  // Submits an empty password: the step returns to `idle`, and biometric sign-in stays off.
  press('Enable');
  await waitFor(() => expect(switchNamed(name)).toBeEnabled());
  expect(isOn(name)).toBe(false);

  fireEvent.press(switchNamed(name));
  fireEvent.changeText(screen.getByLabelText('Password'), PASSWORD);
  press('Enable');
  await waitFor(() => expect(isOn(name)).toBe(true));
  // The credentials are saved after `enableBiometric` has finished, so the switch can be on before
  // they are there. That is why they get a wait of their own.
  await waitFor(async () =>
    expect(await getBiometricCredentials()).toEqual({ email: 'maya@sentrova.test', password: PASSWORD }),
  );

  // The switch is enabled again only when saving is done. A press before that would have no
  // effect.
  await waitFor(() => expect(switchNamed(name)).toBeEnabled());
  fireEvent.press(switchNamed(name));
  await waitFor(() => expect(isOn(name)).toBe(false));
  expect(await getBiometricCredentials()).toBeNull();
});

test('an update is installed when the user agrees, and a failure can be tried again', async () => {
  await openSettings('dario@sentrova.test');
  await screen.findByText(/Make the app yours/);

  // The first check fails and all later ones find an update. The first download fails too, while
  // the next falls back to the mock's plain result and succeeds.
  updates.isUpdateAvailable.mockRejectedValueOnce(new Error('offline')).mockResolvedValue(true);
  updates.downloadUpdate.mockRejectedValueOnce(new Error('offline'));
  // Runs one round: starts a check, waits for the alert with this title and presses the answer.
  const check = async (title: string, answer: string) => {
    press('Check for Updates');
    await screen.findByText(title);
    press(answer);
  };
  await check('Update Check Failed', 'OK');
  await check('Update Available', 'Later');
  expect(updates.downloadUpdate).not.toHaveBeenCalled();
  await check('Update Available', 'Update Now');
  press('OK');
  await screen.findByText('Update Failed');
  press('OK');
  await check('Update Available', 'Update Now');
  // Exactly one call shows that the failed download didn't restart the app and the second one did.
  await waitFor(() => expect(updates.reloadApp).toHaveBeenCalledTimes(1));
});

test('release notes are for the office', async () => {
  await openSettings('maya@sentrova.test');
  // `getByText` throws if the text is missing, so this proves that the version details are
  // rendered. Only then does the missing "Release Notes" below mean something.
  screen.getByText('Embedded (Base)');
  expect(screen.queryByText('Release Notes')).toBeNull();
});
