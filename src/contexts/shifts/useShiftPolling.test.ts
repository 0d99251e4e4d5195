import { act, renderHook } from '@testing-library/react-native';
import { AppState, type AppStateStatus } from 'react-native';

import type { Shift } from '../../api/shifts/shift';

import { calculatePollInterval, useShiftPolling } from './useShiftPolling';

const SECOND = 1000;
const MINUTE = 60 * SECOND;

const poll = jest.fn(async () => {});
let changeAppState: (state: AppStateStatus) => void;

beforeEach(() => {
  jest.useFakeTimers();
  poll.mockClear();
  AppState.currentState = 'active';
  jest.spyOn(AppState, 'addEventListener').mockImplementation((_event, listener) => {
    changeAppState = (state) => {
      AppState.currentState = state;
      act(() => (listener as typeof changeAppState)(state));
    };
    return { remove() {} } as ReturnType<typeof AppState.addEventListener>;
  });
});
afterEach(() => jest.useRealTimers());

const startingIn = (ms: number, status: Shift['status'] = 'not_checked_in') =>
  ({ status, startDate: new Date(Date.now() + ms).toISOString() }) as Shift;

const start = (activeShift: Shift | null, isAuthenticated = true) =>
  renderHook(useShiftPolling, { initialProps: { activeShift, isAuthenticated, onPoll: poll } });

function polledWithin(ms: number): number {
  poll.mockClear();
  jest.advanceTimersByTime(ms);
  return poll.mock.calls.length;
}

test.each([
  ['no shift', () => null, MINUTE],
  ['a shift in 30 minutes', () => startingIn(30 * MINUTE), MINUTE / 2],
  ['a later shift', () => startingIn(30 * MINUTE + 1), MINUTE],
  ['a shift that has begun', () => startingIn(0), MINUTE],
  ['a shift that is worked', () => startingIn(MINUTE, 'checked_in'), MINUTE],
])('with %s it polls every so often', (_, shift, interval) => {
  expect(calculatePollInterval(shift())).toBe(interval);
});

test('it polls while the app is in front and somebody is signed in, and at once on the way back', () => {
  const { rerender } = start(null);
  expect(polledWithin(2 * MINUTE)).toBe(2);

  changeAppState('background');
  expect(polledWithin(10 * MINUTE)).toBe(0);
  changeAppState('active');
  expect(poll).toHaveBeenCalledTimes(1);

  jest.advanceTimersByTime(3 * SECOND);
  changeAppState('inactive');
  changeAppState('active');
  expect(poll).toHaveBeenCalledTimes(1);
  expect(polledWithin(MINUTE)).toBe(1);

  rerender({ activeShift: startingIn(20 * MINUTE), isAuthenticated: true, onPoll: poll });
  expect(polledWithin(MINUTE)).toBe(2);
  rerender({ activeShift: null, isAuthenticated: false, onPoll: poll });
  expect(polledWithin(10 * MINUTE)).toBe(0);
});

test('a poll that fails is not the last', () => {
  jest.spyOn(console, 'warn').mockImplementation();
  start(null);
  poll.mockRejectedValueOnce(new Error('No network'));
  expect(polledWithin(2 * MINUTE)).toBe(2);
});
