import type { Shift } from '@/api/shifts/shift';

import { calculatePollInterval } from './useShiftPolling';

const MINUTE = 60_000;

const startingIn = (ms: number, status: Shift['status'] = 'not_checked_in') =>
  ({ status, startDate: new Date(Date.now() + ms).toISOString() }) as Shift;

test.each([
  ['no shift', () => null, MINUTE],
  ['a shift in 30 minutes', () => startingIn(30 * MINUTE), MINUTE / 2],
  ['a later shift', () => startingIn(30 * MINUTE + 1), MINUTE],
  ['a shift that has begun', () => startingIn(0), MINUTE],
  ['a shift that is worked', () => startingIn(MINUTE, 'checked_in'), MINUTE],
])('with %s it polls every so often', (_, shift, interval) => {
  jest.useFakeTimers();
  expect(calculatePollInterval(shift())).toBe(interval);
});
