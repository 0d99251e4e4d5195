import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import * as LocalAuthentication from 'expo-local-authentication';
import * as Location from 'expo-location';
import * as Notifications from 'expo-notifications';
import { AppState, Linking, Text, type AppStateStatus } from 'react-native';

import { OnboardingProvider, useOnboarding } from '@/contexts/session/OnboardingProvider';
import { renderInApp } from '@/testing/render';

import { OnboardingFlow } from './OnboardingFlow';

jest.mock('expo-local-authentication');
jest.mock('expo-location');
jest.mock('expo-notifications');
const security = jest.mocked(LocalAuthentication);

type Answer = 'granted' | 'denied' | 'undetermined';

/** What the phone answers when it is asked for its state, and what the user answers when they are. */
function setPermissions(permission: 'notifications' | 'location', state: Answer, request: Answer = state) {
  const [read, ask] =
    permission === 'notifications'
      ? [Notifications.getPermissionsAsync, Notifications.requestPermissionsAsync]
      : [Location.getForegroundPermissionsAsync, Location.requestForegroundPermissionsAsync];
  jest.mocked(read as jest.Mock).mockResolvedValue({ status: state });
  jest.mocked(ask as jest.Mock).mockResolvedValue({ status: request });
}

function setFinger(isEnrolled: boolean) {
  security.hasHardwareAsync.mockResolvedValue(true);
  security.cancelAuthenticate.mockResolvedValue();
  security.isEnrolledAsync.mockResolvedValue(isEnrolled);
  security.getEnrolledLevelAsync.mockResolvedValue(1);
  security.supportedAuthenticationTypesAsync.mockResolvedValue([1]);
}

function Gate() {
  const { isOnboardingComplete, isCheckingOnboarding, biometric } = useOnboarding();
  if (isCheckingOnboarding) return <Text>Starting</Text>;
  if (!isOnboardingComplete) return <OnboardingFlow onComplete={() => {}} />;
  return <Text>In, {biometric.isEnabled ? 'with' : 'without'} biometrics</Text>;
}

async function openApp() {
  await renderInApp(
    <OnboardingProvider>
      <Gate />
    </OnboardingProvider>,
  );
  await waitFor(() => expect(screen.queryByText('Starting')).not.toBeOnTheScreen());
}

async function press(name: string) {
  fireEvent.press(await screen.findByRole('button', { name }));
}
const locationStep = () => screen.findByText(/Tracking stops/);

beforeEach(async () => {
  await AsyncStorage.clear();
  jest.mocked(Location.getBackgroundPermissionsAsync as jest.Mock).mockResolvedValue({ status: 'denied' });
  setPermissions('notifications', 'undetermined', 'granted');
  setPermissions('location', 'undetermined', 'granted');
  setFinger(false);
});

test('a first run asks for both permissions and is over, for good', async () => {
  await openApp();
  screen.getByLabelText('Step 1 of 2');
  await press('Allow Notifications');
  await locationStep();
  await press('Continue');
  await screen.findByText('In, without biometrics');
  expect(Notifications.requestPermissionsAsync).toHaveBeenCalledTimes(1);
  expect(Location.requestForegroundPermissionsAsync).toHaveBeenCalledTimes(1);
  screen.unmount();

  await openApp();
  screen.getByText('In, without biometrics');
});

test('whoever refuses, now or earlier, still gets in', async () => {
  setPermissions('notifications', 'undetermined', 'denied');
  setPermissions('location', 'denied');
  await openApp();
  await press('Allow Notifications');
  await locationStep();
  screen.getByRole('button', { name: 'Open Settings' });
  await press('Not now');
  await screen.findByText('In, without biometrics');
});

test('a permission that is given in the settings shows at the return', async () => {
  const openSettings = jest.spyOn(Linking, 'openSettings').mockResolvedValue();
  const follow = jest.spyOn(AppState, 'addEventListener');
  setPermissions('notifications', 'denied');
  await openApp();
  await press('Open Settings');
  expect(openSettings).toHaveBeenCalled();

  setPermissions('notifications', 'granted');
  const listeners = follow.mock.calls.map(([, listener]) => listener as (state: AppStateStatus) => void);
  act(() => listeners.forEach((listener) => listener('active')));
  await press('Notifications Enabled');
  await locationStep();
});

test('a second tap, or an answer after "Not now", does not skip a step', async () => {
  let answer = (_answer: { status: Answer }) => {};
  jest
    .mocked(Notifications.requestPermissionsAsync as jest.Mock)
    .mockReturnValue(new Promise((resolve) => (answer = resolve)));
  await openApp();
  await press('Allow Notifications');
  await press('Not now');
  await press('Not now');
  await locationStep();
  await act(async () => answer({ status: 'granted' }));
  await new Promise((resolve) => setTimeout(resolve, 700));
  await locationStep();
});

test.each([
  ['with a finger that is recognised', 'with'],
  ['without one', 'without'],
])('the last step ends %s', async (_name, outcome) => {
  setFinger(true);
  await openApp();
  await press('Not now');
  await locationStep();
  await press('Continue');

  security.authenticateAsync.mockResolvedValueOnce({ success: false, error: 'user_cancel' });
  await press('Enable Fingerprint');
  await act(async () => {});
  security.authenticateAsync.mockResolvedValue({ success: true });
  await press(outcome === 'with' ? 'Enable Fingerprint' : 'Not now');
  await screen.findByText(`In, ${outcome} biometrics`);
});

test('a device that fails or never answers keeps nobody out', async () => {
  jest.mocked(Notifications.getPermissionsAsync as jest.Mock).mockRejectedValue(new Error('No such service'));
  security.hasHardwareAsync.mockReturnValue(new Promise(() => {}));
  jest.spyOn(console, 'warn').mockImplementation(() => {});
  await AsyncStorage.setItem('sentrova_onboarding_completed', 'true');
  await renderInApp(
    <OnboardingProvider>
      <Gate />
    </OnboardingProvider>,
  );
  await screen.findByText('In, without biometrics');
});
