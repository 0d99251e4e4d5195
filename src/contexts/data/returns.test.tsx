/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import { isKeptRight } from '@/services/data/followRead';
import { forgetReads, loadAhead } from '@/services/data/reads';
import { clearDataClient, getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';

import { useLoaded } from './useLoaded';

/**
 * Jest lifts the mock below above the imports and lets its factory use only outer variables whose
 * names begin with "mock". The value is read at each render, so a test can change it between
 * renders.
 */
let mockIsFocused = true;
jest.mock('@react-navigation/native', () => ({
  ...jest.requireActual('@react-navigation/native'),
  useIsFocused: () => mockIsFocused,
}));

afterEach(async () => {
  jest.restoreAllMocks();
  await forgetReads();
  clearDataClient();
});

// Each case leaves a loaded screen and comes back. A live connection that tells everything makes
// another load needless, while partial news or a dead connection must cause exactly one.
test.each([
  { what: 'what live changes tell', isAgain: false },
  { what: 'what they tell in part', isToldInPart: true, isAgain: true },
  { what: 'all once the connection has died without a sign', isDead: true, isAgain: true },
])('whoever returns to a screen: $what', async ({ what, isToldInPart, isDead, isAgain }) => {
  await signIn('maya@sentrova.test');
  const load = jest.fn().mockResolvedValue('shown');
  const read = {
    name: ['bell', what] as const,
    load,
    follows: [{ table: 'app_notifications' }],
    isToldInPart,
  };
  const { rerender } = renderHook(() => useLoaded(read));
  await waitFor(() => expect(isKeptRight(read)).toBe(true), { timeout: 10_000 });
  // On a slow connection the screen loads once more.
  await act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  // The first loads may be one or more, so only the calls after this point are compared.
  const before = load.mock.calls.length;

  if (isDead) jest.spyOn(getDataClient().realtime, 'sendHeartbeat').mockResolvedValue();
  // The clock jumps 20 seconds ahead and then stands still, while the real timers used for waiting
  // go on.
  jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 20_000);
  // The loop assigns the mocked focus itself: the first render sees the screen left, the second
  // sees it focused again.
  for (mockIsFocused of [false, true]) rerender({});
  await act(() => new Promise((resolve) => setTimeout(resolve, 2500)));
  expect(load.mock.calls.length - before).toBe(isAgain ? 1 : 0);
});

test('what was asked ahead, and may have changed before anybody followed it, is asked once more', async () => {
  await signIn('maya@sentrova.test');
  // Each call of load overwrites this with its own resolver, so the test decides when the latest
  // question is answered.
  let answer!: (told: string) => void;
  const load = jest.fn(() => new Promise<string>((resolve) => (answer = resolve)));
  const read = { name: ['bell', 'ahead'] as const, load, follows: [{ table: 'app_notifications' }] };
  loadAhead(read);
  await act(() => new Promise((resolve) => setTimeout(resolve, 200)));
  const { result } = renderHook(() => useLoaded(read));
  await waitFor(() => expect(isKeptRight(read)).toBe(true), { timeout: 10_000 });
  // This answers the question asked before the table was followed. It can't be trusted to include
  // later changes, so a second load has to follow.
  await act(async () => answer('before'));
  await waitFor(() => expect(load).toHaveBeenCalledTimes(2));
  await act(async () => answer('now'));
  await waitFor(() => expect(result.current.data).toBe('now'));
});

test('a load ends though others keep changing its data, and one more brings what they changed meanwhile', async () => {
  const user_id = await signIn('maya@sentrova.test');
  const answers: ((told: string) => void)[] = [];
  const load = jest.fn().mockResolvedValue('before');
  const read = { name: ['bell', 'busy'] as const, load, follows: [{ table: 'app_notifications' }] };
  const { result } = renderHook(() => useLoaded(read));
  await waitFor(() => expect(isKeptRight(read)).toBe(true), { timeout: 10_000 });
  const pause = () => act(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  await pause();

  // The reset also sets the call count back to zero. From here on, a load stays open until the
  // test calls its entry in answers.
  load.mockReset().mockImplementation(() => new Promise((answer) => answers.push(answer)));
  for (const title of ['Epinephrine', 'A note']) {
    const notice = { user_id, category: 'general', title, body: '', data: {} };
    await backend.serviceClient().from('app_notifications').insert(notice).throwOnError();
    await pause();
  }
  // Two rows came in while the first load was open, yet they started no second load beside it.
  expect(load).toHaveBeenCalledTimes(1);
  answers[0]!('epinephrine');
  await waitFor(() => expect(result.current.data).toBe('epinephrine'));
  await waitFor(() => expect(load).toHaveBeenCalledTimes(2));
  answers[1]!('epinephrine and a note');
  await waitFor(() => expect(result.current.data).toBe('epinephrine and a note'));
  await pause();
  // Both changes are covered by a single further load, and its answer doesn't set off another.
  expect(load).toHaveBeenCalledTimes(2);
});
