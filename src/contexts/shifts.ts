import { confirmShiftAttendance } from '../api/shifts/actions';
import { isOn, normalizeShiftFlags, settleActiveShift } from '../api/shifts/activeShift';
import {
  cacheActiveShift,
  clearAllShiftCache,
  confirmShift as keepConfirmation,
  getShiftConfirmations,
  loadCachedActiveShift,
  loadCachedShiftsList,
  mergeShiftsIntoCache,
  type Confirmations,
} from '../api/shifts/cache';
import { isEngagementExpired } from '../api/shifts/phase';
import { fetchShiftClockStatus, getCurrentShift, getMyShifts } from '../api/shifts/queries';
import type { Shift } from '../api/shifts/shift';
import { messageOf } from '../lib/errorText';
import { createStore } from '../lib/store';
import { liveActivity } from '../services/liveActivity';

interface ShiftState {
  activeShift: Shift | null;
  upcomingShifts: Shift[];
  isLoadingShift: boolean;
  /** Those made on this phone, the ones that are still on their way to the server among them. */
  confirmations: Confirmations;
}

const NO_SHIFTS: ShiftState = {
  activeShift: null,
  upcomingShifts: [],
  isLoadingShift: false,
  confirmations: {},
};

/** The shifts of whoever is signed in: at once from the phone, then from the server. */
export function createShifts() {
  const { current, change, subscribe } = createStore({ ...NO_SHIFTS, isLoadingShift: true });
  let providerId: string | null = null;
  let steps = 0;
  let newestStep = 0;

  /** What somebody does here is newer than every answer that is still under way. */
  function act(changes: Partial<ShiftState>): void {
    newestStep = ++steps;
    change(changes);
  }

  /** Null when nobody is signed in. */
  function follow(userId: string | null): void {
    providerId = userId;
    act({ ...NO_SHIFTS, isLoadingShift: userId !== null });
    if (userId) void start(userId);
    else void clearAllShiftCache();
  }

  async function start(userId: string): Promise<void> {
    const [active, shifts, confirmations] = await Promise.all([
      loadCachedActiveShift(),
      loadCachedShiftsList(),
      getShiftConfirmations(),
    ]);
    if (providerId !== userId) return;
    const upcomingShifts = shiftsOf(userId, shifts);
    const [activeShift] = shiftsOf(userId, active && [active]).filter(isOn);
    if (activeShift) {
      act({
        activeShift: normalizeShiftFlags(activeShift),
        upcomingShifts,
        confirmations,
        isLoadingShift: false,
      });
    } else {
      act({ upcomingShifts, confirmations });
    }
    await refreshCurrentShift();
  }

  /** Never fails: where the server can't be asked, the phone's own shifts stay. */
  async function refreshCurrentShift(): Promise<void> {
    const userId = providerId;
    if (!userId) return;
    const step = ++steps;
    const isLate = () => step < newestStep;
    const [answer, fresh] = await Promise.all([
      unlessFailed(askForActiveShift(userId, current().activeShift)),
      unlessFailed(getMyShifts(userId)),
    ]);
    if (isLate()) return;
    newestStep = step;

    const shifts = fresh ? await mergeShiftsIntoCache(fresh) : await loadCachedShiftsList(Infinity);
    if (isLate()) return;
    const upcomingShifts = shiftsOf(userId, shifts);
    const activeShift = settleActiveShift(answer, current().activeShift, upcomingShifts);
    change({ activeShift, upcomingShifts, isLoadingShift: false });
    await cacheActiveShift(activeShift);
  }

  /** Shows the shift as confirmed at once. If the server doesn't take it, it shows as before and the answer is false. */
  async function confirmShift(shiftId: string): Promise<boolean> {
    const userId = providerId;
    if (!userId) return false;
    const before = current().confirmations[shiftId];
    const show = (confirmation: typeof before) => {
      if (providerId !== userId) return;
      const { [shiftId]: _, ...others } = current().confirmations;
      change({ confirmations: confirmation ? { ...others, [shiftId]: confirmation } : others });
    };

    show({ confirmed: true, confirmedAt: new Date().toISOString() });
    try {
      const answer = await confirmShiftAttendance(shiftId);
      if (!answer.success) throw new Error(answer.error ?? answer.errorCode);
      await keepConfirmation(shiftId, answer.confirmedAt);
      show({ confirmed: true, confirmedAt: answer.confirmedAt });
      return true;
    } catch (error) {
      console.error('[ShiftContext] Failed to confirm shift:', messageOf(error));
      show(before);
      return false;
    }
  }

  function checkIn(shift: Shift): void {
    act({ activeShift: normalizeShiftFlags(shift), isLoadingShift: false });
  }

  function checkOut(): void {
    act({ activeShift: null, isLoadingShift: false });
  }

  /** Shows what the user has just done to the active shift, and keeps it for the next start. */
  function updateShift(changes: Partial<Shift>): void {
    const { activeShift } = current();
    if (!activeShift) return;
    const changed = normalizeShiftFlags({ ...activeShift, ...changes });
    act({ activeShift: changed });
    void liveActivity.updateShiftActivity(changed);
    void cacheActiveShift(changed);
  }

  return {
    current,
    subscribe,
    follow,
    operations: { checkIn, checkOut, updateShift, refreshCurrentShift, confirmShift },
  };
}

/** What an administrator saw as somebody else may still lie on the phone. */
function shiftsOf(userId: string, shifts: Shift[] | null): Shift[] {
  return shifts?.filter(({ providerId }) => providerId === userId) ?? [];
}

async function askForActiveShift(userId: string, known: Shift | null): Promise<Shift | null> {
  if (known?.status === 'checked_in' && !isEngagementExpired(known)) {
    const clock = await fetchShiftClockStatus(known.shiftId);
    // The server may not know of the check-in yet, so only a check-out ends the shift.
    if (clock?.status !== 'checked_out') return known;
    console.log('[ShiftContext] Server auto-checkout detected, clockOut:', clock.clockOut);
  }
  return getCurrentShift(userId);
}

/** Undefined when it failed. */
function unlessFailed<Answer>(question: Promise<Answer>): Promise<Answer | undefined> {
  return question.catch((error) => {
    console.warn('[ShiftContext] Failed to refresh shifts:', messageOf(error));
    return undefined;
  });
}
