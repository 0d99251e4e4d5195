import { AuthApiError, AuthRetryableFetchError } from '@supabase/supabase-js';
import { getInitialURL } from 'expo-linking';

import { showAlert } from '../services/alert';
import { navigationRef } from '../services/navigation';
import { changeSession } from '../services/signIn/changeSession';

import { followLinks, handleLink } from './deepLinks';
import { openingLink } from './resetLinks';
import { setShowingScreens } from './showingScreens';

jest.mock('expo-linking', () => ({ getInitialURL: jest.fn(), addEventListener: () => ({ remove() {} }) }));
jest.mock('../services/alert', () => ({ showAlert: jest.fn() }));
jest.mock('../services/navigation', () => ({
  navigationRef: {
    navigate: jest.fn(),
    dispatch: jest.fn(),
    getCurrentRoute: () => ({ name: 'Login' }),
  },
}));
jest.mock('../services/signIn/ownSession', () => ({ openSignInService: () => mockAuth }));

const mockAuth = {
  verifyOtp: jest.fn(),
  exchangeCodeForSession: jest.fn(),
  setSession: jest.fn(),
  getUser: jest.fn(),
};
let isSignedIn = true;
const session = {
  isSignedIn: () => isSignedIn,
  signOut: jest.fn(async () => {
    isSignedIn = false;
    setShowingScreens('signedOut');
  }),
};
function showSignedOut() {
  isSignedIn = false;
  setShowingScreens('signedOut');
}
const opened = () => jest.mocked(navigationRef.navigate).mock.calls;
const settled = () => new Promise(setImmediate);

beforeEach(() => {
  jest.clearAllMocks();
  Object.values(mockAuth).forEach((ask) => ask.mockResolvedValue({ error: null }));
  isSignedIn = true;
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
  handleLink(link, session);
  await settled();
  expect(opened()).toEqual(target.length > 0 ? [target] : []);
});

test('a link waits for the sign-in, and the one that started the app counts once', async () => {
  setShowingScreens(null);
  jest.mocked(getInitialURL).mockResolvedValue('sentrova://uniforms/cart');
  followLinks(session)();
  await settled();
  setShowingScreens('signedOut');
  expect(opened()).toEqual([]);
  setShowingScreens('signedIn');
  expect(opened()).toEqual([['Cart']]);

  followLinks(session)();
  await settled();
  expect(opened()).toHaveLength(1);

  // An app that tracks a shift keeps running when it is swiped away, and may then be opened by another link.
  jest.mocked(getInitialURL).mockResolvedValue('sentrova://chart/c');
  followLinks(session)();
  await settled();
  expect(opened()).toHaveLength(2);
});

const question = () => jest.mocked(showAlert).mock.lastCall!;
async function answerQuestion(answer: string) {
  question()[2]!.find(({ text }) => text === answer)!.onPress!();
  await settled();
}
const isOpen = () => jest.mocked(navigationRef.dispatch).mock.calls.length > 0;

test.each([
  ['reset-password?token_hash=h&code=c', mockAuth.verifyOtp, { type: 'recovery', token_hash: 'h' }],
  ['reset-password?code=c%2B1', mockAuth.exchangeCodeForSession, 'c+1'],
  [
    'any?code=c#type=recovery&access_token=a&refresh_token=r',
    mockAuth.setSession,
    { access_token: 'a', refresh_token: 'r' },
  ],
])('%s leaves the session of who is signed in alone', async (link, ask, grant) => {
  handleLink(`sentrova://${link}`, session);
  await settled();
  expect(question()[0]).toBe('Set a new password?');
  await answerQuestion('Cancel');
  expect(ask).not.toHaveBeenCalled();
  expect(session.signOut).not.toHaveBeenCalled();

  handleLink(`sentrova://${link}`, session);
  await settled();
  await answerQuestion('Sign Out');
  expect(ask).toHaveBeenCalledWith(grant);
  expect(isOpen()).toBe(true);
});

test('a link that comes during the start waits for it, and then asks whoever it finds signed in', async () => {
  setShowingScreens(null);
  isSignedIn = false;
  handleLink('sentrova://reset-password?token_hash=early', session);
  await settled();
  expect(mockAuth.verifyOtp).not.toHaveBeenCalled();
  isSignedIn = true;
  setShowingScreens('signedIn');
  await settled();
  expect(question()[0]).toBe('Set a new password?');
  await answerQuestion('Cancel');
});

test('a link tapped twice opens once, after the sign-in that is under way', async () => {
  showSignedOut();
  let signedIn = () => {};
  void changeSession(() => new Promise<void>((resolve) => (signedIn = resolve)));
  handleLink('sentrova://reset-password?token_hash=twice', session);
  handleLink('sentrova://reset-password?token_hash=twice', session);
  await settled();
  expect(mockAuth.verifyOtp).not.toHaveBeenCalled();
  isSignedIn = true;
  setShowingScreens('signedIn');
  signedIn();
  await settled();
  await answerQuestion('Sign Out');
  expect(isOpen()).toBe(true);
  expect(mockAuth.verifyOtp).toHaveBeenCalledTimes(1);
});

test('who no longer waits for a link goes on, and finds it open the next time', async () => {
  let verified = (_: { error: null }) => {};
  mockAuth.verifyOtp.mockReturnValue(new Promise((resolve) => (verified = resolve)));
  const tap = async () => {
    handleLink('sentrova://reset-password?token_hash=slow', session);
    await settled();
    await answerQuestion('Sign Out');
  };
  await tap();
  openingLink.current().cancel!();
  await settled();
  expect(openingLink.current().isOpening).toBe(false);
  verified({ error: null });
  await settled();
  expect(session.signOut).not.toHaveBeenCalled();
  jest.spyOn(console, 'warn').mockImplementation();
  mockAuth.getUser.mockResolvedValueOnce({ error: new AuthRetryableFetchError('{}', 502) });
  await tap();
  expect(session.signOut).not.toHaveBeenCalled();
  await tap();
  expect(isOpen()).toBe(true);
  expect(mockAuth.verifyOtp).toHaveBeenCalledTimes(1);
});

test.each([
  ['refused', new AuthApiError('used up', 403, 'otp_expired'), /expired/],
  ['unanswered', new AuthRetryableFetchError('{}', 502), /Can't reach.*request a new one/],
])('a link that is %s says so, and signs nobody out', async (answer, error, told) => {
  jest.spyOn(console, 'warn').mockImplementation();
  mockAuth.verifyOtp.mockResolvedValue({ error });
  handleLink(`sentrova://reset-password?token_hash=${answer}`, session);
  await settled();
  await answerQuestion('Sign Out');
  expect(showAlert).toHaveBeenLastCalledWith('Reset link problem', expect.stringMatching(told));
  expect(session.signOut).not.toHaveBeenCalled();
  expect(isOpen()).toBe(false);
  expect(openingLink.current().isOpening).toBe(false);
});
