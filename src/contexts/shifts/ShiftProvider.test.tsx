import { act, renderHook } from '@testing-library/react-native';
import { AppState } from 'react-native';

import type { Shift } from '@/api/shifts/shift';
import { createStore } from '@/lib/state/store';

import { ShiftProvider, useShift } from './ShiftProvider';

const mockLocation = { recoverIfNeeded: jest.fn(), stopTracking: jest.fn(), leaveToTask: jest.fn() };
const mockStopFollowing = jest.fn();
const mockShifts = {
  ...createStore({
    activeShift: null as Shift | null,
    upcomingShifts: [] as Shift[],
    isLoadingShift: true,
    hasOnlooker: false,
    confirming: {} as Record<string, string>,
    readAt: null,
    isOld: false,
  }),
  follow: jest.fn(),
  operations: { refreshCurrentShift: jest.fn(async () => {}) },
};
jest.mock('./shifts', () => ({ createShifts: () => mockShifts }));
jest.mock('../session/AuthProvider', () => ({
  useAuth: () => ({ isLoading: false, user: { userId: 'u', token: '' } }),
}));
const mockFollowLive = jest.fn((_: { name: string }) => ({ stop() {}, reload() {} }));
jest.mock('@/services/data/live', () => ({
  followLive: (feed: { name: string }) => mockFollowLive(feed),
}));
jest.mock('@/services/location/LocationService', () => ({
  LocationService: { getInstance: () => mockLocation },
}));
jest.mock('@/services/location/stopFollowing', () => ({ stopFollowing: () => mockStopFollowing() }));

const working = (shiftId: string, status: Shift['status'] = 'checked_in') => ({ shiftId, status }) as Shift;

function become(activeShift: Shift | null): void {
  jest.clearAllMocks();
  act(() => mockShifts.change({ activeShift, isLoadingShift: false }));
}

test('the phone is followed for as long as one shift is worked, also over a restart of the app', () => {
  const { result, unmount } = renderHook(useShift, { wrapper: ShiftProvider });
  expect(mockLocation.stopTracking).not.toHaveBeenCalled();

  become(working('a'));
  expect(mockLocation.recoverIfNeeded).toHaveBeenCalledTimes(1);
  become({ ...working('a'), endDate: 'later' });
  expect(mockLocation.stopTracking).not.toHaveBeenCalled();

  // An administrator who sees the app as somebody else goes on with their own shift.
  act(() => mockShifts.change({ isLoadingShift: true, hasOnlooker: true, activeShift: null }));
  act(() => mockShifts.change({ isLoadingShift: false }));
  act(() => mockShifts.change({ isLoadingShift: true, hasOnlooker: false }));
  act(() => mockShifts.change({ isLoadingShift: false, activeShift: working('a') }));
  expect(mockLocation.stopTracking).not.toHaveBeenCalled();

  become(working('b'));
  expect(mockLocation.recoverIfNeeded).toHaveBeenCalledWith('b');
  become(working('b', 'checked_out'));
  expect(mockLocation.stopTracking).toHaveBeenCalled();
  expect(mockStopFollowing).toHaveBeenCalled();
  expect(result.current.isCheckedIn).toBe(false);

  // Android ends the screens when somebody swipes the app away.
  become(working('c'));
  unmount();
  expect(mockLocation.leaveToTask).toHaveBeenCalled();
  expect(mockLocation.stopTracking).not.toHaveBeenCalled();
});

test('what was done to a shift shows in the list too', () => {
  const { result } = renderHook(useShift, { wrapper: ShiftProvider });
  const [a, b] = [working('a', 'not_checked_in'), working('b', 'not_checked_in')];
  act(() =>
    mockShifts.change({
      activeShift: working('a'),
      upcomingShifts: [b, a],
      confirming: { b: 'now' },
    }),
  );
  expect(result.current.upcomingShifts).toEqual([
    { ...b, confirmed: true, confirmedAt: 'now' },
    working('a'),
  ]);
});

test('after a failed read the shifts are asked for again until they are there', () => {
  jest.useFakeTimers();
  AppState.currentState = 'active';
  const { refreshCurrentShift } = mockShifts.operations;
  renderHook(useShift, { wrapper: ShiftProvider });
  const asksAfter = (isOld: boolean) => {
    act(() => mockShifts.change({ isOld }));
    refreshCurrentShift.mockClear();
    jest.advanceTimersByTime(60_000);
    return refreshCurrentShift.mock.calls.length > 0;
  };
  expect([asksAfter(true), asksAfter(false)]).toEqual([true, false]);
  jest.useRealTimers();
});

test('whoever has no legacy account is asked about their next shift, too', () => {
  renderHook(useShift, { wrapper: ShiftProvider });
  expect(mockFollowLive.mock.calls.map(([{ name }]) => name)).toContain('shift-rollover-u');
});

test('it must be there', () => {
  jest.spyOn(console, 'error').mockImplementation();
  expect(() => renderHook(useShift)).toThrow('useShift must be used within ShiftProvider');
});
