import * as android from 'expo-local-authentication';

import { authenticateOrTell } from './deviceAuth';

type Answer = Awaited<ReturnType<typeof android.authenticateAsync>>;
jest.mock('expo-local-authentication');

/** Answers the open question. Android refuses all others until then. */
let answer: ((given: Answer) => void) | null = null;

beforeEach(() => {
  jest.useFakeTimers();
  jest.mocked(android.authenticateAsync).mockImplementation(async () => {
    if (answer) return { success: false, error: 'app_cancel' };
    return new Promise((resolve) => (answer = (given) => ((answer = null), resolve(given))));
  });
  jest
    .mocked(android.cancelAuthenticate)
    .mockImplementation(async () => answer?.({ success: false, error: 'user_cancel' }));
});
afterEach(() => jest.useRealTimers());

test('a double tap leaves the question open, and a question that Android has lost makes room for the next', async () => {
  const first = authenticateOrTell('unlock');
  await jest.advanceTimersByTimeAsync(300);
  expect(await authenticateOrTell('unlock')).toBe('failed');
  answer!({ success: true });
  expect(await first).toBe('confirmed');

  await jest.advanceTimersByTimeAsync(60_000);
  const onLost = jest.fn();
  void authenticateOrTell('digitalId').then(onLost);
  await jest.advanceTimersByTimeAsync(3000);
  const next = authenticateOrTell('unlock');
  await jest.advanceTimersByTimeAsync(10);
  answer!({ success: true });
  expect(await next).toBe('confirmed');
  // The screen that asked may have closed, and must not go back now.
  expect(onLost).not.toHaveBeenCalled();
});
