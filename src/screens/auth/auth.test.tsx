/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import * as LocalAuthentication from 'expo-local-authentication';
import { Button, Text } from 'react-native';

import { signOut } from '@/api/session/signOut';
import { cacheActiveShift } from '@/api/shifts/cache';
import type { Shift } from '@/api/shifts/shift';
import { AuthProvider, useAuth } from '@/contexts/session/AuthProvider';
import { OnboardingProvider } from '@/contexts/session/OnboardingProvider';
import { SessionLockProvider } from '@/contexts/session/SessionLockProvider';
import { keep } from '@/services/data/reads';
import { drafts } from '@/services/unsent/drafts';
import { getBiometricCredentials, saveBiometricCredentials } from '@/services/signIn/savedCredentials';
import { beginReset, keepReset, showReset } from '@/services/signIn/passwordReset';
import { unsentStorage } from '@/services/unsent/unsentStorage';
import { backend } from '@/testing/backend';
import { MAYA, OWEN } from '@/testing/people';
import { renderInApp } from '@/testing/render';
import { press } from '@/testing/press';
import { showAlert } from '@/services/alert';

import { LockScreen } from './LockScreen';
import { authRoutes, type AuthRoutes } from './routes';

jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

jest.mock('expo-local-authentication', () => ({
  ...jest.requireActual<typeof LocalAuthentication>('expo-local-authentication'),
  hasHardwareAsync: jest.fn(),
  isEnrolledAsync: jest.fn(),
  getEnrolledLevelAsync: jest.fn(),
  supportedAuthenticationTypesAsync: jest.fn(),
  authenticateAsync: jest.fn(),
}));
const phone = jest.mocked(LocalAuthentication);
const alert = jest.mocked(showAlert);

const PASSWORD = 'night-shift';
const Stack = createNativeStackNavigator<AuthRoutes>();

function App({ start }: { start: keyof AuthRoutes }) {
  const { user, isLoading, logout } = useAuth();
  if (isLoading) return <Text>Starting</Text>;
  if (user) return <Button title={`Signed in as ${user.firstName}`} onPress={() => void logout()} />;
  return (
    <NavigationContainer>
      <Stack.Navigator initialRouteName={start}>
        <Stack.Screen name="Login" {...authRoutes.Login} />
        <Stack.Screen name="ForgotPassword" {...authRoutes.ForgotPassword} />
        <Stack.Screen name="ResetPassword" {...authRoutes.ResetPassword} />
      </Stack.Navigator>
    </NavigationContainer>
  );
}

async function openApp(start: keyof AuthRoutes = 'Login') {
  await renderInApp(
    <OnboardingProvider>
      <AuthProvider>
        <SessionLockProvider cover={LockScreen}>
          <App start={start} />
        </SessionLockProvider>
      </AuthProvider>
    </OnboardingProvider>,
  );
  await waitFor(() => expect(screen.queryByText('Starting')).not.toBeOnTheScreen());
}

/** Opens the reset screen as a mailed link does. */
async function openReset(token_hash: string) {
  const reset = beginReset();
  expect((await reset.auth.verifyOtp({ type: 'recovery', token_hash })).error).toBeNull();
  keepReset(token_hash, reset);
  showReset(token_hash);
  await openApp('ResetPassword');
}

const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);
function logIn(email: string, password = PASSWORD) {
  type('Email', email);
  type('Password', password);
  press('LOG IN');
}

/** Presses this button of the alert that has just been shown. */
async function answerAlert(title: string, button: string) {
  await waitFor(() => expect(alert).toHaveBeenCalledWith(title, expect.anything(), expect.anything()));
  await act(async () => alert.mock.lastCall![2]!.find(({ text }) => text === button)!.onPress!());
}

function givePhone({ finger }: { finger: boolean }) {
  phone.hasHardwareAsync.mockResolvedValue(finger);
  phone.isEnrolledAsync.mockResolvedValue(finger);
  phone.getEnrolledLevelAsync.mockResolvedValue(finger ? 3 : 0);
  phone.supportedAuthenticationTypesAsync.mockResolvedValue([1]);
  phone.authenticateAsync.mockResolvedValue({ success: true });
}

beforeEach(async () => {
  await AsyncStorage.clear();
  givePhone({ finger: false });
  alert.mockReset();
});
afterEach(signOut);

test('a password lets one in, with blanks around the address', async () => {
  await openApp();
  logIn('  ', '');
  screen.getByText('Please enter both email and password.');

  logIn('maya@sentrova.test', 'wrong');
  await screen.findByText('Login failed. Please check your email and password.');
  expect(screen.queryByText('Reset Password')).toBeNull();

  logIn(' maya@sentrova.test ');
  await screen.findByText('Signed in as Maya');
});

test('a password that has been replaced offers to reset it until one types again', async () => {
  await openApp();
  const { data: grace } = await backend
    .serviceClient()
    .from('users')
    .select()
    .eq('first_name', 'Grace')
    .single();
  await backend.serviceClient().auth.admin.updateUserById(grace.auth_user_id, { password: 'changed since' });
  logIn('grace@sentrova.test');
  await screen.findByRole('button', { name: 'Reset Password' });

  type('Password', 'n');
  expect(screen.queryByRole('button', { name: 'Reset Password' })).toBeNull();
  screen.getByText(/Sentrova password has been updated/);
});

describe('with a fingerprint', () => {
  beforeEach(() => givePhone({ finger: true }));

  test('the offer after the sign-in saves what the next one needs', async () => {
    await openApp();
    logIn('maya@sentrova.test');
    await answerAlert('Enable Fingerprint?', 'Enable');
    await waitFor(async () => expect(await getBiometricCredentials()).not.toBeNull());

    press('Signed in as Maya');
    await screen.findByText('Welcome!');
    await screen.findByText('as maya@sentrova.test');
    press('Sign in with Fingerprint');
    await screen.findByText('Signed in as Maya');
  });

  test.each([
    [
      'a changed password turns it off',
      'Your password may have changed. Please sign in with your password.',
      false,
    ],
    ['a dead network does not', /check your connection/, true],
  ])('%s', async (_name, message, staysOn) => {
    await AsyncStorage.setItem('sentrova_biometric_enabled', 'true');
    await saveBiometricCredentials('maya@sentrova.test', staysOn ? PASSWORD : 'an old one');
    await openApp();
    const network = jest.spyOn(globalThis, 'fetch');
    if (staysOn) network.mockRejectedValue(new TypeError('Network request failed'));
    press('Sign in with Fingerprint');
    await screen.findByText(message);
    network.mockRestore();

    expect((await getBiometricCredentials()) !== null).toBe(staysOn);
    expect(screen.queryByRole('button', { name: 'Sign in with Fingerprint' }) !== null).toBe(staysOn);
  });
});

test('a forgotten password is replaced through the mailed link', async () => {
  await openApp();
  press('Forgot password?');
  const address = await screen.findByLabelText('Email Address');
  press('Send Reset Link');
  screen.getByText('Please enter your email address.');

  fireEvent.changeText(address, ' Owen@sentrova.test ');
  press('Send Reset Link');
  await screen.findByText('Check Your Email');
  screen.getByText('Owen@sentrova.test');
  screen.unmount();

  const mails = await fetch(`${backend.url}/local/mail`, { headers: { apikey: backend.serviceKey } });
  const { to, link } = ((await mails.json()) as { to: string; link: string }[]).at(-1)!;
  expect(to).toBe('owen@sentrova.test');
  const token_hash = new URL(link).searchParams.get('token_hash')!;

  await saveBiometricCredentials('Owen@sentrova.test', PASSWORD);
  await openReset(token_hash);
  for (const [password, confirmation, problem] of [
    ['', '', 'Please enter a new password.'],
    ['7 signs', 'other', 'Password must be at least 8 characters.'],
    ['8 signs!', 'other', 'Passwords do not match.'],
  ] as const) {
    type('New Password', password);
    type('Confirm Password', confirmation);
    press('Set Password & Sign In');
    screen.getByText(problem);
  }
  type('Confirm Password', '8 signs!');
  press('Set Password & Sign In');
  await screen.findByText('Signed in as Owen');
  expect(await getBiometricCredentials()).toMatchObject({ password: '8 signs!' });
});

async function mailedToken(email: string): Promise<string> {
  const { data } = await backend.serviceClient().auth.admin.generateLink({ type: 'recovery', email });
  return data.properties!.hashed_token;
}

test('who set the new password on another device meanwhile is told, and can sign in with it', async () => {
  const email = 'vera@sentrova.test';
  await openReset(await mailedToken(email));
  const otherDevice = backend.client();
  await otherDevice.auth.verifyOtp({ type: 'recovery', token_hash: await mailedToken(email) });
  expect((await otherDevice.auth.updateUser({ password: 'set elsewhere' })).error).toBeNull();

  type('New Password', 'set too late');
  type('Confirm Password', 'set too late');
  press('Set Password & Sign In');
  await screen.findByText(/set a new password on another device/);
  press('Sign In');
  await screen.findByText('Welcome!');
  logIn(email, 'set elsewhere');
  await screen.findByText('Signed in as Vera');
});

test('who has been deactivated hears so each time, whatever password they set', async () => {
  const users = backend.serviceClient().from('users');
  const { data: hana } = await users.update({ disabled: true }).eq('first_name', 'Hana').select().single();
  await openReset(await mailedToken(hana.email));
  type('New Password', 'let me in');
  type('Confirm Password', 'let me in');
  for (let attempt = 0; attempt < 2; attempt++) {
    press('Set Password & Sign In');
    await screen.findByText(/has been deactivated/);
  }
});

describe('a locked app', () => {
  async function openLocked() {
    await openApp();
    logIn('maya@sentrova.test');
    await screen.findByText('Signed in as Maya');
    screen.unmount();
    await openApp();
    await screen.findByText('Session Locked');
  }
  const isOpen = () => waitFor(() => expect(screen.queryByText('Session Locked')).not.toBeOnTheScreen());

  test('opens with the password, and tells a wrong one from a dead network', async () => {
    await openLocked();
    expect(screen.queryByText(/instead$/)).toBeNull();
    const network = jest
      .spyOn(globalThis, 'fetch')
      .mockRejectedValue(new TypeError('Network request failed'));
    type('Password', PASSWORD);
    press('Unlock');
    await screen.findByText(/Can't reach the server/);
    network.mockRestore();

    type('Password', 'wrong');
    press('Unlock');
    await screen.findByText('Incorrect password. Please try again.');
    expect(screen.getByLabelText('Password').props.value).toBe('');

    type('Password', PASSWORD);
    press('Unlock');
    await isOpen();
    screen.getByText('Signed in as Maya');
  });

  test("opens with the phone's own security, and stays shut when that is cancelled", async () => {
    givePhone({ finger: true });
    await openLocked();
    screen.getByText('Signed in as maya@sentrova.test');
    phone.authenticateAsync.mockResolvedValueOnce({ success: false, error: 'user_cancel' });
    press('Unlock with Fingerprint');
    await act(async () => {});
    press('Use password instead');
    press('← Use Fingerprint instead');
    press('Unlock with Fingerprint');
    await isOpen();
  });

  test('lets one sign out, after asking and telling what is not sent yet', async () => {
    await openLocked();
    const people = backend.serviceClient().from('users');
    const { data: maya } = await people
      .select('auth_user_id')
      .eq('first_name', 'Maya')
      .single()
      .throwOnError();
    const unsent = ['iv-notes', 'text'].map((kind) => unsentStorage<string>(maya.auth_user_id, kind));
    unsent.forEach((work) => work.keep('one', 'Allergic to latex'));
    await drafts.keep('intake-fair:kim', JSON.stringify({ data: { firstName: 'Kim' } }));
    const workOn = (providerId: string) =>
      cacheActiveShift({ shiftId: 'tonight', providerId, status: 'checked_in' } as Shift);
    await workOn(MAYA);
    keep(['crew', MAYA, 'tonight'], { incident: { incidentNum: 5, callType: 'FALL' } });
    press('Sign Out');
    const left =
      /You are still checked in and on call #5\. .*\n\n.*documented for patients is not sent yet.*\n\nSome of your messages.*\n\n1 patient without a chart/;
    await waitFor(() =>
      expect(alert).toHaveBeenLastCalledWith('Sign Out', expect.stringMatching(left), expect.anything()),
    );
    unsent.forEach((work) => work.drop('one'));
    await drafts.keep('field-chart:call:kim', '{}');
    // While an administrator sees the app as somebody else, the phone keeps the administrator's own shift. It isn't
    // mentioned.
    await workOn(OWEN);
    press('Sign Out');
    await waitFor(() => expect(alert).toHaveBeenCalledTimes(2));
    expect(alert.mock.lastCall![1]).toMatch(/documented for patients/);
    expect(alert.mock.lastCall![1]).not.toMatch(/checked in|Some of your messages/);
    await answerAlert('Sign Out', 'Sign Out');
    await screen.findByText('Welcome!');
    expect(screen.queryByText('Session Locked')).toBeNull();
  });
});
