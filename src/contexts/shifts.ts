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
  updateCachedShift,
  type Confirmations,
} from '../api/shifts/cache';
import { isEngagementExpired } from '../api/shifts/phase';
import {
  fetchShiftClockStatus,
  getCurrentShift,
  getMyShifts,
  type ShiftClockStatus,
} from '../api/shifts/queries';
import type { Shift } from '../api/shifts/shift';
import { messageOf } from '../lib/errorText';
import { createStore } from '../lib/store';
import { liveActivity } from '../services/device/liveActivity';
import { ensureDataAuthReady } from '../services/supabaseData';

export interface ShiftState {
  activeShift: Shift | null;
  upcomingShifts: Shift[];
  isLoadingShift: boolean;
  couldNotLoadShifts: boolean;
  /** Those made on this phone, the ones that are still on their way to the server among them. */
  confirmations: Confirmations;
}

const NO_SHIFTS: ShiftState = {
  activeShift: null,
  upcomingShifts: [],
  isLoadingShift: false,
  couldNotLoadShifts: false,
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
    const [activeShift] = shiftsOf(userId, active && [active]).filter(isOn);
    const upcomingShifts = shifts ? shiftsOf(userId, shifts) : activeShift ? [activeShift] : [];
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
    // Without a session the server answers as to a stranger: that there are none.
    const isSignedIn = await ensureDataAuthReady();
    const listed = isSignedIn ? unlessFailed(getMyShifts(userId)) : undefined;
    const asked = listed && unlessFailed(askForActiveShift(userId, current().activeShift, listed));
    const [answer, fresh] = await Promise.all([asked, listed]);
    if (isLate()) return;
    newestStep = step;

    const shifts = fresh ? await mergeShiftsIntoCache(fresh) : await loadCachedShiftsList(Infinity);
    if (isLate()) return;
    const upcomingShifts = shifts ? shiftsOf(userId, shifts) : current().upcomingShifts;
    const activeShift = settleActiveShift(answer, current().activeShift, upcomingShifts);
    const couldNotLoadShifts = !fresh && upcomingShifts.length === 0;
    change({ activeShift, upcomingShifts, isLoadingShift: false, couldNotLoadShifts });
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
    const answer = await confirmShiftAttendance(shiftId);
    if (!answer.success) {
      show(before);
      return false;
    }
    show({ confirmed: true, confirmedAt: answer.confirmedAt });
    if (providerId === userId) void keepConfirmation(shiftId, answer.confirmedAt);
    return true;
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
    void updateCachedShift(changed);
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

async function askForActiveShift(
  userId: string,
  known: Shift | null,
  listed: Promise<Shift[] | undefined>,
): Promise<Shift | null> {
  if (known?.status === 'checked_in' && !isEngagementExpired(known)) {
    const clock = await fetchShiftClockStatus(known.shiftId);
    if (!clock || !hasEnded(known, clock)) return known;
    console.log('[ShiftContext] The server ended the active shift:', clock);
  }
  return getCurrentShift(userId, listed);
}

/** A check-in that the server hasn't listed yet may still be new to it; one that it has listed was taken back. */
function hasEnded({ bubbleStatus }: Shift, { status }: ShiftClockStatus): boolean {
  return status === 'checked_out' || (status !== 'checked_in' && bubbleStatus === 'In Progress');
}

/** Undefined when it failed. */
function unlessFailed<Answer>(question: Promise<Answer>): Promise<Answer | undefined> {
  return question.catch((error) => {
    console.warn('[ShiftContext] Failed to refresh shifts:', messageOf(error));
    return undefined;
  });
}
