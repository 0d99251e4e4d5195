/** @jest-environment ./src/testing/withBackend.ts */
import { act, renderHook, waitFor } from '@testing-library/react-native';

import type { Shift } from '@/api/shifts/shift';
import { forgetReads } from '@/services/data/reads';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { setShifts, changeShift } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { useShiftsBadge, useShiftTrading } from './useShiftTrading';

/**
 * Read when the mocked hook is called, so a test can set it before rendering. Jest lifts the mocks
 * above the other code and lets their factories refer to outside variables only if the names start
 * with "mock".
 */
let mockOwn: Partial<Shift>[] = [];
jest.mock('@react-navigation/native', () => ({ useIsFocused: () => true }));
jest.mock('../session/AuthProvider', () => ({ useAuth: () => ({ user: { userId: mockMaya } }) }));
jest.mock('../shifts/ShiftProvider', () => ({ useShift: () => ({ upcomingShifts: mockOwn }) }));
const mockMaya = MAYA;

/** Enough time for a busy machine. */
const SLOW = { timeout: 10_000 };

/**
 * Renders the marketplace and the badge in one component, so both can be checked against the same
 * lists, and returns once the open shifts have loaded.
 */
const show = async () => {
  const { result } = renderHook(() => ({ ...useShiftTrading(), badge: useShiftsBadge() }));
  await waitFor(() => expect(result.current.openShifts.data).toBeDefined());
  const shown = () => result.current.openShifts.data!.map(({ shiftBubbleId }) => shiftBubbleId);
  return { result, shown };
};

beforeEach(async () => {
  mockOwn = [];
  // Loaded lists outlive a rendered hook, so they are dropped here to keep one test's shifts out
  // of the next.
  await forgetReads();
  await signIn('maya@sentrova.test');
});

test('an answered pool leaves at once, and comes back when the answer fails', async () => {
  await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 48 });
  const { result, shown } = await show();
  expect(result.current.badge).toBe(2);
  await backend.fault({ kind: 'fail', path: '/rpc/express_interest_group' });
  const [pool] = result.current.openShifts.data!;
  let answer: Promise<number>;
  // The answer isn't awaited inside act, so the next check sees the list while the answer is still
  // on its way.
  act(() => void (answer = result.current.respond(pool!, 'interested')));
  expect(shown()).toEqual(['b']);
  await act(() => expect(answer).rejects.toThrow());
  expect(shown()).toEqual(['a', 'b']);
  await backend.liftFaults();

  // Two quick taps send one answer.
  await act(async () => {
    // The second call finds the first one's promise under the pool's key and returns it, so both
    // resolve to the same 1.
    const answers = [
      result.current.respond(pool!, 'interested'),
      result.current.respond(pool!, 'interested'),
    ];
    expect(await Promise.all(answers)).toEqual([1, 1]);
  });
  expect(shown()).toEqual(['b']);
  expect(result.current.badge).toBe(1);
});

test('what somebody else is given is no longer offered', async () => {
  await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 48 });
  const { shown } = await show();
  await waitFor(async () => {
    // The change is made again on each try, in case the list missed an earlier one.
    await changeShift('a', { status: 'Assigned', provider: HANA });
    expect(shown()).toEqual(['b']);
  }, SLOW);
});

test('who answers what has just been given away hears it, and the pool stays away', async () => {
  await setShifts({ bubble_id: 'a' });
  const { result, shown } = await show();
  await changeShift('a', { status: 'Assigned', provider: HANA });
  // The list on the phone still holds the pool. An answer that no shift took resolves to 0 and
  // doesn't reject, so the pool is taken off all the same.
  await act(async () =>
    expect(await result.current.respond(result.current.openShifts.data![0]!, 'interested')).toBe(0),
  );
  expect(shown()).toEqual([]);
});

test('the badge counts shifts to confirm, and only offers that the provider could take', async () => {
  await setShifts(
    { bubble_id: 'a' },
    { bubble_id: 'same', assigned_unit: 'elsewhere' },
    { bubble_id: 'free', at: 60 },
  );
  const own = {
    shiftId: 'own',
    providerId: MAYA,
    startDate: inHours(20),
    endDate: inHours(26),
    confirmed: false,
  };
  mockOwn = [own, { ...own, startDate: inHours(90), endDate: inHours(95) }];
  const { result } = await show();
  // One shift to confirm, the one in 20 hours, plus one offer, "free". The other two offers
  // overlap with the provider's own shift and don't count.
  expect(result.current.badge).toBe(2);
  expect(result.current.openShifts.data!.map((pool) => result.current.conflictOf(pool)?.shiftId)).toEqual([
    'own',
    'own',
    undefined,
  ]);
});

test('on a phone whose clock is fast, the badge still counts a shift to confirm', async () => {
  await setShifts();
  mockOwn = [
    { shiftId: 'own', providerId: MAYA, startDate: inHours(1), endDate: inHours(6), confirmed: false },
  ];
  // The real function is kept first, as the mock would otherwise call itself. Two hours ahead, a
  // shift that starts in one hour would seem to have begun an hour ago.
  const now = Date.now;
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 2 * 60 * 60_000);
  const { result } = await show();
  expect(result.current.badge).toBe(1);
  clock.mockRestore();
});
