import {
  createContext,
  useContext,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useMemo,
  useState,
  type ReactNode,
} from 'react';

import type { Shift } from '@/api/shifts/shift';
import { useStore } from '@/lib/state/store';
import { liveActivity } from '@/services/device/liveActivity';
import { LocationService } from '@/services/location/LocationService';
import { stopFollowing } from '@/services/location/stopFollowing';

import { useConnected } from '../data/useConnected';
import { useAuth } from '../session/AuthProvider';
import { useMayChange } from '../session/ImpersonationProvider';
import { watchRollovers } from './rolloverPrompts';
import { useShiftNudge } from './ShiftNudgeProvider';
import { createShifts, type ShiftState } from './shifts';
import { useShiftPolling } from './useShiftPolling';

export interface ShiftContextValue {
  /**
   * The shift that the provider works or is on the way to; else the one that runs now; else the next; else one that they
   * left early.
   */
  activeShift: Shift | null;
  /** The provider's shifts, including some past ones. */
  upcomingShifts: Shift[];
  isCheckedIn: boolean;
  /** The shift that the provider is checked in to. */
  shiftAtWork: Shift | null;
  /** Whether the app is still finding out if there is an active shift. */
  isLoadingShift: boolean;
  /** Neither the server nor this phone could tell of any shift. */
  couldNotLoadShifts: boolean;
  /** When the server last told of the shifts, if it can't be asked now or takes long to answer. */
  oldSince: Date | null;
  /** The shifts that a page has shown, for `useOneShift`. */
  openShifts: Readonly<Record<string, Shift>>;
  readShift(shiftId: string, ofAnybody: boolean): Promise<Shift | null | undefined>;
  /** `checkIn` and `checkOut` only show the change: the server must have it already. */
  checkIn(shift: Shift): void;
  checkOut(): void;
  /** Changes a shift wherever it shows, after the server has. */
  updateShift(shiftId: string, changes: Partial<Shift>): void;
  refreshCurrentShift(): Promise<void>;
  /** Returns whether the server took the confirmation. "moved" means that the shift has new times, which show by then. */
  confirmShift(shiftId: string): Promise<boolean | 'moved'>;
}

const ShiftContext = createContext<ShiftContextValue | null>(null);

export function ShiftProvider({ children }: { children: ReactNode }) {
  const { isLoading, user } = useAuth();
  const mayChange = useMayChange();
  const [shifts] = useState(createShifts);
  const state = useStore(shifts);
  const isConnected = useConnected();
  const value = useMemo(
    () => ({ ...shownShifts(state, isConnected), ...shifts.operations }),
    [shifts, state, isConnected],
  );
  const { activeShift, shiftAtWork, isLoadingShift, refreshCurrentShift } = value;
  const userId = user?.userId ?? null;
  const rolloversOf = mayChange ? userId : null;
  const isNudged = useShiftNudge().nudge !== null;

  // A layout effect runs before the effects of the screens, which may ask for a shift at once.
  useLayoutEffect(() => {
    if (!isLoading) shifts.follow(userId, !mayChange);
  }, [shifts, isLoading, userId, mayChange]);
  useEffect(() => {
    if (rolloversOf) return watchRollovers(rolloversOf, refreshCurrentShift);
  }, [rolloversOf, refreshCurrentShift]);
  useEffect(() => {
    // The answer to the reminder may have ended the shift.
    if (!isNudged) void refreshCurrentShift();
  }, [isNudged, refreshCurrentShift]);
  useShiftPolling({
    activeShift,
    userId,
    isOld: state.isOld,
    mayShow: shifts.mayShow,
    onPoll: refreshCurrentShift,
  });
  useShiftAtWork(isLoadingShift || state.hasOnlooker ? undefined : shiftAtWork);

  return <ShiftContext value={value}>{children}</ShiftContext>;
}

export function useShift(): ShiftContextValue {
  const value = useContext(ShiftContext);
  if (!value) throw new Error('useShift must be used within ShiftProvider');
  return value;
}

/** What the screens get. A shift is the same everywhere, also while its confirmation is being sent. */
function shownShifts({ confirming, readAt, isOld, ...state }: ShiftState, isConnected: boolean) {
  const shown = (shift: Shift) => {
    const confirmedAt = confirming[shift.shiftId];
    return confirmedAt ? { ...shift, confirmed: true, confirmedAt } : shift;
  };
  const activeShift = state.activeShift && shown(state.activeShift);
  const isCheckedIn = activeShift?.status === 'checked_in';
  return {
    ...state,
    activeShift,
    upcomingShifts: state.upcomingShifts.map((shift) =>
      shift.shiftId === activeShift?.shiftId ? activeShift : shown(shift),
    ),
    isCheckedIn,
    shiftAtWork: isCheckedIn ? activeShift : null,
    oldSince: readAt !== null && (isOld || !isConnected) ? new Date(readAt) : null,
  };
}

/**
 * Keeps the phone's tracking and lock screen in step with the provider's shift at work. As long as that isn't known
 * (undefined), everything stays as it was.
 */
function useShiftAtWork(shift: Shift | null | undefined): void {
  const newestId = shift && shift.shiftId;
  const [shiftId, setShiftId] = useState(newestId);
  if (newestId !== undefined && newestId !== shiftId) setShiftId(newestId);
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
    void location.recoverIfNeeded(shiftId);
    showActivity();
    return () => void liveActivity.endShiftActivity();
  }, [shiftId]);
  // A provider who swipes the app away goes on working.
  useEffect(() => () => LocationService.getInstance().leaveToTask(), []);
}
