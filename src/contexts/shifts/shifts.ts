import { confirmShiftAttendance } from '@/api/shifts/actions';
import { isOn, normalizeShiftFlags, pickActiveShift, settleShift } from '@/api/shifts/activeShift';
import {
  cacheActiveShift,
  clearAllShiftCache,
  getShiftsCachedAt,
  loadCachedActiveShift,
  loadCachedShiftsList,
  mergeShiftsIntoCache,
  updateCachedShift,
} from '@/api/shifts/cache';
import { mergeShiftForward } from '@/api/shifts/eventPage';
import { isCurrentShift } from '@/api/shifts/phase';
import { getFirstShifts, getMyShifts, getShiftById, getShiftByIdAdmin } from '@/api/shifts/queries';
import type { Shift } from '@/api/shifts/shift';
import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { createStore } from '@/lib/state/store';
import { isUnanswered, lookBeforeTelling } from '@/services/unsent/lostAnswer';
import { liveActivity } from '@/services/device/liveActivity';
import { ensureDataAuthReady } from '@/services/supabaseData';

export interface ShiftState {
  /** Whether an administrator sees the app as this person. */
  hasOnlooker: boolean;
  activeShift: Shift | null;
  upcomingShifts: Shift[];
  /** The shifts that a page has shown, including past ones and other people's. */
  openShifts: Readonly<Record<string, Shift>>;
  isLoadingShift: boolean;
  couldNotLoadShifts: boolean;
  /** When the server last told of the shifts, in epoch milliseconds. */
  readAt: number | null;
  /** Whether the server was last asked for the shifts in vain, or takes long to answer. */
  isOld: boolean;
  /** By shift: when the provider confirmed it on this phone. It is in here until the server has answered. */
  confirming: Readonly<Record<string, string>>;
}

const NO_SHIFTS: ShiftState = {
  hasOnlooker: false,
  activeShift: null,
  upcomingShifts: [],
  openShifts: {},
  isLoadingShift: false,
  couldNotLoadShifts: false,
  readAt: null,
  isOld: false,
  confirming: {},
};

/** If the server takes longer than this, the phone's copy of the shifts is shown as old. */
const ANSWERS_WITHIN_MS = 2_000;

/** A user's shifts: at once from the phone, then from the server. */
export function createShifts() {
  const { current, change, subscribe } = createStore({ ...NO_SHIFTS, isLoadingShift: true });
  let providerId: LegacyUserId | null = null;
  let steps = 0;
  let newestAction = 0;
  let newestAnswer = 0;
  let lastActionOn: Record<string, number> = {};
  let reads = 0;

  /** Shows what the user has just done. It is newer than every answer that is still under way. */
  function act(changes: Partial<ShiftState>): void {
    newestAction = ++steps;
    change(changes);
  }

  /** Shows this user's shifts from now on. `userId` is null when nobody is signed in. */
  function follow(userId: LegacyUserId | null, hasOnlooker = false): void {
    providerId = userId;
    lastActionOn = {};
    act({ ...NO_SHIFTS, hasOnlooker, isLoadingShift: userId !== null });
    if (userId) void start(userId);
    else void clearAllShiftCache();
  }

  async function start(userId: LegacyUserId): Promise<void> {
    const [active, shifts, readAt] = await Promise.all([
      loadCachedActiveShift(),
      loadCachedShiftsList(),
      getShiftsCachedAt(),
    ]);
    if (providerId !== userId) return;
    const [activeShift] = shiftsOf(userId, active && [active]).filter(isOn);
    const upcomingShifts = shifts ? shiftsOf(userId, shifts) : activeShift ? [activeShift] : [];
    if (activeShift) {
      act({ activeShift: normalizeShiftFlags(activeShift), upcomingShifts, readAt, isLoadingShift: false });
    } else {
      act({ upcomingShifts, readAt });
    }
    const waiting = setTimeout(() => {
      if (providerId === userId && current().readAt === readAt) change({ isOld: true });
    }, ANSWERS_WITHIN_MS);
    await refresh(getFirstShifts);
    clearTimeout(waiting);
  }

  /** Never throws. After a failure, `isOld` is true. */
  const refreshCurrentShift = () => refresh(getMyShifts);

  async function refresh(askForShifts: typeof getMyShifts): Promise<void> {
    reads++;
    await readShifts(askForShifts).finally(() => reads--);
  }

  /** Reads the shifts, all in one answer. If that fails, the phone goes on showing what it has kept. */
  async function readShifts(askForShifts: typeof getMyShifts): Promise<void> {
    const userId = providerId;
    if (!userId) return;
    const step = ++steps;
    const isLate = () => step < newestAction || step < newestAnswer;
    const giveWay = () => (providerId === userId && step < newestAction ? refreshCurrentShift() : undefined);

    // Without a session the server would answer that there are no shifts.
    const isSignedIn = await ensureDataAuthReady();
    const read = isSignedIn ? await unlessFailed(askForShifts(userId)) : undefined;
    if (isLate()) return giveWay();
    newestAnswer = step;

    const known = knownShifts();
    const fresh = read?.map((shift) => settleShift(find(shift.shiftId, known), shift));
    const { hasOnlooker } = current();
    const mergeKept = () => (fresh ? mergeShiftsIntoCache(fresh) : loadCachedShiftsList(Infinity));
    const kept = hasOnlooker ? fresh : await mergeKept();
    if (isLate()) return giveWay();
    const { activeShift, openShifts } = current();
    const upcomingShifts = kept ? shiftsOf(userId, kept) : current().upcomingShifts;
    // The list also keeps past shifts that the server no longer names. None of them can be the active one.
    const candidates = fresh
      ? upcomingShifts.filter(({ shiftId }) => find(shiftId, fresh))
      : [...(activeShift ? [activeShift] : []), ...upcomingShifts];
    const isShown = ({ shiftId }: Shift) => shiftId in openShifts;
    change({
      activeShift: pickActiveShift(candidates),
      upcomingShifts,
      openShifts: { ...openShifts, ...byId(fresh?.filter(isShown) ?? []) },
      isLoadingShift: false,
      couldNotLoadShifts: !fresh && upcomingShifts.length === 0,
      readAt: fresh ? Date.now() : current().readAt,
      isOld: !fresh,
    });
    if (!hasOnlooker) await cacheActiveShift(current().activeShift);
  }

  /** Reads a shift for its page. Null if this user can't see such a shift, undefined if the server couldn't be asked. */
  async function readShift(shiftId: string, ofAnybody: boolean): Promise<Shift | null | undefined> {
    const userId = providerId;
    const step = ++steps;
    if (!userId || !(await ensureDataAuthReady())) return undefined;
    const fresh = await unlessFailed(ofAnybody ? getShiftByIdAdmin(shiftId) : getShiftById(shiftId, userId));
    if (providerId !== userId) return undefined;
    if (!fresh) {
      const { [shiftId]: _, ...openShifts } = current().openShifts;
      if (fresh === null) change({ openShifts });
      return fresh;
    }
    const before = find(shiftId, knownShifts());
    const isOvertaken = step < (lastActionOn[shiftId] ?? 0);
    // What only this phone knows, such as the announced arrival, stays.
    const shift = normalizeShiftFlags(isOvertaken ? keepProgress(before, fresh) : { ...before, ...fresh });
    change({ ...placed(shift), openShifts: { ...current().openShifts, [shiftId]: shift } });
    return shift;
  }

  /** Replaces a shift wherever it shows. One that its provider has just begun may become the active one. */
  function placed(shift: Shift): Partial<ShiftState> {
    const { activeShift, upcomingShifts, openShifts } = current();
    const isSame = ({ shiftId }: Shift) => shiftId === shift.shiftId;
    const isBegun = shift.providerId === providerId && isCurrentShift(shift);
    return {
      activeShift:
        activeShift && isSame(activeShift)
          ? shift
          : isBegun
            ? pickActiveShift(activeShift ? [activeShift, shift] : [shift])
            : activeShift,
      upcomingShifts: upcomingShifts.map((known) => (isSame(known) ? shift : known)),
      openShifts: shift.shiftId in openShifts ? { ...openShifts, [shift.shiftId]: shift } : openShifts,
    };
  }

  /** Shows what somebody has just done to a shift, and keeps it for the next start. */
  function updateShift(shiftId: string, changes: Partial<Shift>): void {
    const known = find(shiftId, knownShifts());
    const shift = known && normalizeShiftFlags({ ...known, ...changes });
    act(shift ? placed(shift) : {});
    lastActionOn[shiftId] = steps;
    if (!shift) return void refreshCurrentShift();
    const { activeShift } = current();
    if (activeShift?.shiftId === shiftId) void liveActivity.updateShiftActivity(activeShift);
    void cacheActiveShift(activeShift);
    void updateCachedShift(shift);
  }

  /**
   * Shows the shift as confirmed at once, and takes that back if it couldn't be confirmed. If the shift has been moved, the
   * provider sees its new times.
   */
  async function confirmShift(shiftId: string): Promise<boolean | 'moved'> {
    const userId = providerId;
    if (!userId) return false;
    change({ confirming: { ...current().confirming, [shiftId]: new Date().toISOString() } });
    const answer = await confirmShiftAttendance(shiftId, find(shiftId, knownShifts()));
    const isMoved = !answer.success && answer.errorCode === 'changed';
    if (isMoved) await Promise.all([refreshCurrentShift(), readShift(shiftId, false)]);
    const confirmedAt = answer.success
      ? answer.confirmedAt
      : isUnanswered(answer) && (await lookBeforeTelling(answer, () => confirmedSince(shiftId, userId)));
    const isTaken = Boolean(confirmedAt);
    if (providerId !== userId) return isTaken;
    if (confirmedAt) updateShift(shiftId, { confirmed: true, confirmedAt });
    const { [shiftId]: _, ...confirming } = current().confirming;
    change({ confirming });
    return isMoved ? 'moved' : isTaken;
  }

  function checkIn(shift: Shift): void {
    act({ activeShift: normalizeShiftFlags(shift), isLoadingShift: false });
  }

  function checkOut(): void {
    act({ activeShift: null, isLoadingShift: false });
  }

  /** Whether the shift of this row shows, or may do so soon: an answer that is on its way may name it. */
  function mayShow(rowId: unknown): boolean {
    return reads > 0 || knownShifts().some((shift) => !shift.rowId || shift.rowId === rowId);
  }

  function knownShifts(): Shift[] {
    const { activeShift, upcomingShifts, openShifts } = current();
    return [...(activeShift ? [activeShift] : []), ...upcomingShifts, ...Object.values(openShifts)];
  }

  return {
    current,
    subscribe,
    follow,
    mayShow,
    operations: { checkIn, checkOut, updateShift, refreshCurrentShift, readShift, confirmShift },
  };
}

async function confirmedSince(shiftId: string, userId: LegacyUserId): Promise<string | null> {
  const shift = await getShiftById(shiftId, userId);
  return (shift?.confirmed && shift.confirmedAt) || null;
}

/**
 * For a read that began before the user's last action: it neither takes back what was done since nor brings back what was
 * undone.
 */
function keepProgress(before: Shift | undefined, fresh: Shift): Shift {
  return before?.status === 'not_checked_in' ? before : mergeShiftForward(before, fresh);
}

function find(id: string, shifts: Shift[]): Shift | undefined {
  return shifts.find(({ shiftId }) => shiftId === id);
}

function byId(shifts: Shift[]): Record<string, Shift> {
  return Object.fromEntries(shifts.map((shift) => [shift.shiftId, shift]));
}

/**
 * Only this person's shifts. While an administrator sees the app as somebody else, the phone still keeps the administrator's
 * own.
 */
function shiftsOf(userId: LegacyUserId, shifts: Shift[] | null): Shift[] {
  return shifts?.filter(({ providerId }) => providerId === userId) ?? [];
}

/** The answer, or undefined if there was a failure. */
function unlessFailed<Answer>(question: Promise<Answer>): Promise<Answer | undefined> {
  return question.catch((error) => {
    console.warn('[ShiftContext] Failed to refresh shifts:', messageOf(error));
    return undefined;
  });
}
