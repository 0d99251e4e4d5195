import {
  createContext,
  useContext,
  useEffect,
  useEffectEvent,
  useMemo,
  useState,
  type ReactNode,
} from 'react';

import type { Shift } from '../api/shifts/shift';
import { useStore } from '../lib/store';
import { liveActivity } from '../services/device/liveActivity';
import { LocationService } from '../services/location/LocationService';
import { stopFollowing } from '../services/location/stopFollowing';

import { useAuth } from './AuthProvider';
import { watchRollovers } from './rolloverPrompts';
import { useShiftNudge } from './ShiftNudgeProvider';
import { createShifts, type ShiftState } from './shifts';
import { useShiftPolling } from './useShiftPolling';

export interface ShiftContextValue {
  /** The shift that the provider works or is on the way to; else the one that runs now; else the next. */
  activeShift: Shift | null;
  /** All of the provider's shifts, past ones among them, the latest start first. */
  upcomingShifts: Shift[];
  isCheckedIn: boolean;
  /** Until it is known whether there is an active shift. */
  isLoadingShift: boolean;
  /** Neither the server nor this phone could tell of any shift. */
  couldNotLoadShifts: boolean;
  /** Takes over what another screen has had the server do. */
  checkIn(shift: Shift): void;
  checkOut(): void;
  /** Changes the active shift after the server has. */
  updateShift(changes: Partial<Shift>): void;
  refreshCurrentShift(): Promise<void>;
  /** Whether the server took it. */
  confirmShift(shiftId: string): Promise<boolean>;
}

const ShiftContext = createContext<ShiftContextValue | null>(null);

export function ShiftProvider({ children }: { children: ReactNode }) {
  const { isLoading, user } = useAuth();
  const [shifts] = useState(createShifts);
  const state = useStore(shifts);
  const value = useMemo(() => ({ ...shownShifts(state), ...shifts.operations }), [shifts, state]);
  const { activeShift, isCheckedIn, isLoadingShift, refreshCurrentShift } = value;
  const userId = user?.userId ?? null;
  // Accounts without a legacy side are asked by the notification alone.
  const rolloversOf = user?.token ? userId : null;
  const isNudged = useShiftNudge().nudge !== null;

  useEffect(() => {
    if (!isLoading) shifts.follow(userId);
  }, [shifts, isLoading, userId]);
  useEffect(
    () => (rolloversOf ? watchRollovers(rolloversOf, refreshCurrentShift) : undefined),
    [rolloversOf, refreshCurrentShift],
  );
  useEffect(() => {
    // The answer to the reminder may have ended the shift.
    if (!isNudged) void refreshCurrentShift();
  }, [isNudged, refreshCurrentShift]);
  useShiftPolling({ activeShift, isAuthenticated: userId !== null, onPoll: refreshCurrentShift });
  useShiftAtWork(isLoadingShift ? undefined : isCheckedIn ? activeShift : null);

  return <ShiftContext value={value}>{children}</ShiftContext>;
}

export function useShift(): ShiftContextValue {
  const value = useContext(ShiftContext);
  if (!value) throw new Error('useShift must be used within ShiftProvider');
  return value;
}

/** One shift is the same everywhere: what was done to it on this phone shows in the list too. */
function shownShifts({ confirmations, ...state }: ShiftState) {
  const confirmed = (shift: Shift) => {
    const confirmation = confirmations[shift.shiftId];
    return confirmation ? { ...shift, ...confirmation } : shift;
  };
  const activeShift = state.activeShift && confirmed(state.activeShift);
  return {
    ...state,
    activeShift,
    upcomingShifts: state.upcomingShifts.map((shift) =>
      shift.shiftId === activeShift?.shiftId ? activeShift : confirmed(shift),
    ),
    isCheckedIn: activeShift?.status === 'checked_in',
  };
}

/** Nobody's position is followed, and no lock screen shows a shift, without one at work. Undefined while it isn't known. */
function useShiftAtWork(shift: Shift | null | undefined): void {
  const shiftId = shift && shift.shiftId;
  const showActivity = useEffectEvent(() => {
    if (shift) void liveActivity.startShiftActivity(shift);
  });
  useEffect(() => {
    if (shiftId === undefined) return;
    const location = LocationService.getInstance();
    if (shiftId === null) {
      void location.stopTracking();
      void stopFollowing();
      void liveActivity.endAllShiftActivities();
      return;
    }
    void location.recoverIfNeeded();
    showActivity();
    return () => {
      void location.stopTracking();
      void liveActivity.endShiftActivity();
    };
  }, [shiftId]);
}
