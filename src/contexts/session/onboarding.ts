import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '@/lib/text/errorText';
import type { Permissions, PermissionState } from '@/lib/permissions';
import { createStore } from '@/lib/state/store';
import { withTimeLimit } from '@/lib/time/timeLimit';
import { authenticate, readDeviceSecurity, type DeviceSecurity } from '@/services/device/deviceAuth';
import { readPermissions, requestLocation, requestNotifications } from '@/services/device/permissions';
import { clearBiometricCredentials } from '@/services/signIn/savedCredentials';

const COMPLETED_KEY = 'sentrova_onboarding_completed';
const BIOMETRIC_KEY = 'sentrova_biometric_enabled';
const DEVICE_LIMIT_MS = 3000;

export interface BiometricState extends DeviceSecurity {
  /** Whether the user has chosen to sign in by finger or face. It says nothing about saved credentials. */
  isEnabled: boolean;
}

export interface OnboardingState {
  isOnboardingComplete: boolean;
  isCheckingOnboarding: boolean;
  permissions: Permissions;
  biometric: BiometricState;
}

const AT_START: OnboardingState = {
  isOnboardingComplete: false,
  isCheckingOnboarding: true,
  permissions: {
    notifications: 'undetermined',
    location: 'undetermined',
    locationBackground: 'undetermined',
    camera: 'undetermined',
    microphone: 'undetermined',
    photoLibrary: 'undetermined',
  },
  biometric: { isAvailable: false, isEnabled: false, type: 'none', hasDeviceSecurity: false },
};

export type OnboardingStore = ReturnType<typeof createOnboarding>;

/**
 * The steps of the first run, and the phone's own security. Both belong to the phone, whoever signs in. No operation throws.
 */
export function createOnboarding() {
  const { current, change, subscribe } = createStore(AT_START);

  async function load(): Promise<void> {
    const biometric = checkBiometric();
    const isOnboardingComplete = await attempt('Failed to load state', () => isStored(COMPLETED_KEY), false);
    // After the first run only the settings show the permissions, and read them themselves. So the start needn't load that
    // code.
    const reading = isOnboardingComplete ? biometric : Promise.all([biometric, checkPermissions()]);
    // A device that doesn't answer must not keep anybody out of the app.
    await withTimeLimit<unknown>(reading, DEVICE_LIMIT_MS, 'The device').catch(warn('Failed to load state'));
    change({ isOnboardingComplete, isCheckingOnboarding: false });
  }

  async function refreshPermissions(): Promise<void> {
    await Promise.all([checkPermissions(), checkBiometric()]);
  }

  function checkPermissions(): Promise<void> {
    return attempt('Failed to refresh permissions', async () =>
      change({ permissions: await readPermissions() }),
    );
  }

  function checkBiometric(): Promise<void> {
    return attempt('Failed to check biometric', async () => {
      const [security, isEnabled] = await Promise.all([readDeviceSecurity(), isStored(BIOMETRIC_KEY)]);
      change({ biometric: { ...security, isEnabled } });
    });
  }

  function request(
    permission: 'notifications' | 'location',
    ask: () => Promise<PermissionState>,
    failure: string,
  ): Promise<PermissionState> {
    const askAndShow = async () => {
      const state = await ask();
      change({ permissions: { ...current().permissions, [permission]: state } });
      return state;
    };
    return attempt(failure, askAndShow, 'denied');
  }

  const requestNotificationPermission = () =>
    request('notifications', requestNotifications, 'Failed to request notification permission');

  const requestLocationPermission = () =>
    request('location', requestLocation, 'Failed to request location permission');

  /** If the phone can't store this, the first run's steps come again at the next start, but the user gets in now. */
  async function completeOnboarding(): Promise<void> {
    await attempt('Failed to save completion state', () => AsyncStorage.setItem(COMPLETED_KEY, 'true'));
    change({ isOnboardingComplete: true });
  }

  function resetOnboarding() {
    return attempt('Failed to reset state', async () => {
      await AsyncStorage.removeItem(COMPLETED_KEY);
      await forgetBiometric();
      void refreshPermissions();
      change({ isOnboardingComplete: false });
      setBiometricEnabled(false);
    });
  }

  /** Turns on signing in by finger or face. The caller saves the credentials, if it has them. */
  function enableBiometric() {
    return attempt(
      'Failed to enable biometric',
      async () => {
        if (!(await authenticate('enable'))) return false;
        await AsyncStorage.setItem(BIOMETRIC_KEY, 'true');
        setBiometricEnabled(true);
        return true;
      },
      false,
    );
  }

  function disableBiometric() {
    return attempt('Failed to disable biometric', async () => {
      await forgetBiometric();
      setBiometricEnabled(false);
    });
  }

  function setBiometricEnabled(isEnabled: boolean): void {
    change({ biometric: { ...current().biometric, isEnabled } });
  }

  async function authenticateWithBiometric(): Promise<boolean> {
    const { isAvailable, isEnabled } = current().biometric;
    return isAvailable && isEnabled && attempt('Biometric auth failed', () => authenticate('signIn'), false);
  }

  /** Asks for a finger, a face, or the phone's PIN, pattern or password before the app is unlocked. */
  function authenticateWithDeviceAuth() {
    return attempt('Device auth failed', () => authenticate('unlock'), false);
  }

  return {
    current,
    subscribe,
    load,
    operations: {
      refreshPermissions,
      requestNotificationPermission,
      requestLocationPermission,
      completeOnboarding,
      resetOnboarding,
      enableBiometric,
      disableBiometric,
      authenticateWithBiometric,
      authenticateWithDeviceAuth,
    },
  };
}

async function isStored(key: string): Promise<boolean> {
  return (await AsyncStorage.getItem(key)) === 'true';
}

async function forgetBiometric(): Promise<void> {
  await AsyncStorage.removeItem(BIOMETRIC_KEY);
  await clearBiometricCredentials();
}

async function attempt(failure: string, work: () => Promise<void>): Promise<void>;
async function attempt<Result>(
  failure: string,
  work: () => Promise<Result>,
  otherwise: Result,
): Promise<Result>;
async function attempt<Result>(failure: string, work: () => Promise<Result>, otherwise?: Result) {
  return work().catch((error) => {
    warn(failure)(error);
    return otherwise;
  });
}

function warn(failure: string) {
  return (error: unknown) => console.warn(`[Onboarding] ${failure}:`, messageOf(error));
}
