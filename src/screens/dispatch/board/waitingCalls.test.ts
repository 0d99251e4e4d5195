import type { CadIncidentRow } from '@/api/dispatch/board';
import type { BoardRows } from '@/contexts/dispatch/board';
import { createStore } from '@/lib/state/store';

import { ringForWaiting } from './waitingCalls';

const ring = jest.fn();
const board = createStore<BoardRows>({ incidents: [], units: [], locations: [] });
let leave = () => {};

/** Puts these calls on the board, and returns how often it rings in the next seconds. */
function ringsAfter(seconds: number, calls?: Record<string, string>): number {
  const incidents = Object.entries(calls ?? {}).map(([id, status]) => ({ id, status }) as CadIncidentRow);
  if (calls) board.change({ incidents });
  ring.mockClear();
  jest.advanceTimersByTime(seconds * 1000);
  return ring.mock.calls.length;
}

beforeEach(() => {
  jest.useFakeTimers();
  board.change({ incidents: [] });
  leave = ringForWaiting(board, ring);
});
afterEach(() => {
  leave();
  expect(jest.getTimerCount()).toBe(0);
  jest.useRealTimers();
});

test('a call rings once when no unit has come for 20 seconds, and again when its last one leaves', () => {
  expect(ringsAfter(19, { a: 'Pending' })).toBe(0);
  expect(ringsAfter(1)).toBe(1);
  expect(ringsAfter(600, { a: 'Pending' })).toBe(0);
  expect(ringsAfter(600, { a: 'In Progress' })).toBe(0);
  expect(ringsAfter(600, { a: 'Pending' })).toBe(1);
});

test('a call that gets its unit in time, or is closed, does not ring', () => {
  ringsAfter(15, { a: 'Pending', b: 'Pending' });
  expect(ringsAfter(600, { a: 'In Progress', b: 'Completed' })).toBe(0);
  // A call that has lost its unit waits from then on.
  ringsAfter(15, { a: 'Pending' });
  ringsAfter(1, { a: 'In Progress' });
  expect(ringsAfter(19, { a: 'Pending' })).toBe(0);
  expect(ringsAfter(1)).toBe(1);
});

test('several that come after a lost connection ring once, and none waits longer because of the next', () => {
  expect(ringsAfter(10, { a: 'Pending', b: 'Pending', c: 'Pending' })).toBe(0);
  expect(ringsAfter(10, { a: 'Pending', b: 'In Progress', c: 'Pending', d: 'Pending' })).toBe(1);
  expect(ringsAfter(10)).toBe(1);
  expect(ringsAfter(600)).toBe(0);
});

test('a board that is left is silent', () => {
  ringsAfter(10, { a: 'Pending' });
  leave();
  expect(ringsAfter(600, { a: 'Pending', b: 'Pending' })).toBe(0);
});
