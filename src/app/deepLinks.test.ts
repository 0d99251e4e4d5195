import { getInitialURL } from 'expo-linking';

import { showAlert } from '../services/alert';
import { navigationRef } from '../services/navigation';

import { followLinks, handleLink } from './deepLinks';
import { setShowingScreens } from './showingScreens';

jest.mock('expo-linking', () => ({ getInitialURL: jest.fn(), addEventListener: () => ({ remove() {} }) }));
jest.mock('../services/alert', () => ({ showAlert: jest.fn() }));
jest.mock('../services/navigation', () => ({
  navigationRef: {
    navigate: jest.fn(),
    reset: jest.fn(),
    goBack: jest.fn(),
    getCurrentRoute: () => ({ name: 'OpeningLink' }),
  },
}));
jest.mock('../services/supabaseData', () => ({ getOwnClient: () => ({ auth: mockAuth }) }));

const mockAuth = { verifyOtp: jest.fn(), exchangeCodeForSession: jest.fn(), setSession: jest.fn() };
const signOut = jest.fn();
const opened = () => jest.mocked(navigationRef.navigate).mock.calls;
const answer = () => new Promise(setImmediate);

beforeEach(() => {
  jest.clearAllMocks();
  Object.values(mockAuth).forEach((ask) => ask.mockResolvedValue({ error: null }));
  setShowingScreens('signedIn');
});

test.each<[string, ...unknown[]]>([
  ['sentrova://shift/s1', 'ShiftDetail', { shiftId: 's1', autoCheckout: false }],
  ['Sentrova://SHIFT/s1/Checkout?x', 'ShiftDetail', { shiftId: 's1', autoCheckout: true }],
  ['sentrova://shift/s1?to=/checkout', 'ShiftDetail', { shiftId: 's1', autoCheckout: false }],
  ['sentrova://shift/'],
  ['sentrova://chart/a/b#c', 'ChartDetail', { chartId: 'a/b' }],
  ['sentrova://chart/'],
  ['sentrova://uniforms/success?order=1', 'UniformOrderHistory'],
  ['sentrova://uniforms/successful'],
  ['http://localhost:8081/uniforms/cart', 'Cart'],
  ['sentrova://oauth-callback?code=1'],
])('%s opens %s', async (link, ...target) => {
  handleLink(link, signOut);
  await answer();
  expect(opened()).toEqual(target.length > 0 ? [target] : []);
});

test('a link waits for the sign-in, and the one that started the app counts once', async () => {
  setShowingScreens(null);
  jest.mocked(getInitialURL).mockResolvedValue('sentrova://uniforms/cart');
  followLinks(signOut)();
  await answer();
  setShowingScreens('signedOut');
  expect(opened()).toEqual([]);
  setShowingScreens('signedIn');
  expect(opened()).toEqual([['Cart']]);

  followLinks(signOut)();
  await answer();
  expect(opened()).toHaveLength(1);

  // Swiped away on shift, the app lives on, and is opened by another link.
  jest.mocked(getInitialURL).mockResolvedValue('sentrova://chart/c');
  followLinks(signOut)();
  await answer();
  expect(opened()).toHaveLength(2);
});

test.each([
  ['reset-password?token_hash=h&code=c', mockAuth.verifyOtp, { type: 'recovery', token_hash: 'h' }],
  ['reset-password?code=c%2B1', mockAuth.exchangeCodeForSession, 'c+1'],
  [
    'any?code=c#type=recovery&access_token=a&refresh_token=r',
    mockAuth.setSession,
    { access_token: 'a', refresh_token: 'r' },
  ],
])('%s leaves the session of who is signed in alone', async (link, ask, grant) => {
  handleLink(`sentrova://${link}`, signOut);
  await answer();
  expect(ask).not.toHaveBeenCalled();
  expect(signOut).not.toHaveBeenCalled();
  const [title, , buttons] = jest.mocked(showAlert).mock.lastCall!;
  expect(title).toBe('Set a new password?');
  buttons!.find(({ text }) => text === 'Sign Out')!.onPress!();
  expect(signOut).toHaveBeenCalledTimes(1);
  setShowingScreens('signedOut');
  await answer();
  expect(ask).toHaveBeenCalledWith(grant);
  const [screens] = jest.mocked(navigationRef.reset).mock.lastCall!;
  expect(screens!.routes.map(({ name }) => name)).toEqual(['Login', 'ResetPassword']);
});

test.each([
  ['refused', () => Promise.resolve({ error: new Error('used up') }), /expired/],
  ['failed', () => Promise.reject(new TypeError('Failed to fetch')), /Can't reach/],
])('a %s grant says so, and leads back', async (_, respond, told) => {
  jest.spyOn(console, 'warn').mockImplementation();
  mockAuth.verifyOtp.mockImplementation(respond);
  setShowingScreens('signedOut');
  handleLink('sentrova://reset-password?token_hash=h', signOut);
  await answer();
  expect(showAlert).toHaveBeenCalledWith('Reset link problem', expect.stringMatching(told));
  expect(navigationRef.goBack).toHaveBeenCalledTimes(1);
  expect(navigationRef.reset).not.toHaveBeenCalled();
});
