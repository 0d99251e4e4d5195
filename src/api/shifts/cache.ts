import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '@/lib/text/errorText';
import { instantOf } from '@/lib/time/instants';
import { serverTime } from '@/services/serverClock';

import { isPastGrace } from './phase';
import { MAX_OWN_SHIFTS } from './queries';
import type { Shift } from './shift';

const KEYS = {
  SHIFTS_LIST: 'sentrova_shifts_list',
  ACTIVE_SHIFT: 'sentrova_active_shift',
  CACHED_AT: 'sentrova_shifts_cached_at',
};

const HOUR_MS = 60 * 60 * 1000;
const LIST_EXPIRY_MS = 24 * HOUR_MS;
const LIST_RETENTION_MS = 90 * 24 * HOUR_MS;

let lastStep: Promise<unknown> = Promise.resolve();

/**
 * The app also works without the shifts on this phone, so those that can't be read or written count as missing. One step
 * follows the other, so that none puts back what another has just changed or cleared.
 */
function attempt<Result>(work: () => Promise<Result>, failure: string, fallback: Result): Promise<Result> {
  const result = lastStep.then(work).catch((error) => {
    console.warn(`[ShiftCache] ${failure}:`, messageOf(error));
    return fallback;
  });
  lastStep = result;
  return result;
}

async function read<Value>(key: string): Promise<Value | null> {
  const text = await AsyncStorage.getItem(key);
  try {
    return text === null ? null : (JSON.parse(text) as Value);
  } catch {
    // The next write replaces the unreadable text.
    console.warn('[ShiftCache] Unreadable:', key);
    return null;
  }
}

const write = (key: string, value: unknown) => AsyncStorage.setItem(key, JSON.stringify(value));

/**
 * Adds the provider's shifts from the server to the stored ones, and drops those that are old or were withdrawn. Returns
 * what is known then, the latest start first.
 */
export function mergeShiftsIntoCache(fresh: Shift[]): Promise<Shift[]> {
  const merge = async () => {
    const stored = (await read<Shift[]>(KEYS.SHIFTS_LIST)) ?? [];
    const isWithdrawn = withdrawnBy(fresh);
    const byId = new Map(
      stored.filter((shift) => !isWithdrawn(shift)).map((shift) => [shift.shiftId, shift]),
    );
    // What only this phone knows, such as the announced arrival, stays.
    for (const shift of fresh) byId.set(shift.shiftId, { ...byId.get(shift.shiftId), ...shift });
    byId.delete('');
    const oldestEnd = Date.now() - LIST_RETENTION_MS;
    const kept = [...byId.values()]
      .filter(({ endDate }) => !(Date.parse(endDate) <= oldestEnd))
      .sort((a, b) => instantOf(b.startDate) - instantOf(a.startDate));
    await storeList(kept);
    console.log(
      `[ShiftCache] Merged shifts: existing=${stored.length}, fresh=${fresh.length}, result=${kept.length}`,
    );
    return kept;
  };
  return attempt(merge, 'Failed to merge shifts into cache', fresh);
}

/** Finds shifts that the provider has lost: those that aren't over, but missing among the nearest ones from the server. */
function withdrawnBy(fresh: Shift[]): (known: Shift) => boolean {
  const ids = new Set(fresh.map(({ shiftId }) => shiftId));
  const isWhole = fresh.length < MAX_OWN_SHIFTS;
  const until = isWhole ? Infinity : Math.max(...fresh.map(({ startDate }) => Date.parse(startDate)));
  return ({ shiftId, startDate, endDate }) =>
    !ids.has(shiftId) && Date.parse(endDate) > serverTime() && Date.parse(startDate) < until;
}

async function storeList(shifts: Shift[]): Promise<void> {
  await AsyncStorage.multiSet([
    [KEYS.SHIFTS_LIST, JSON.stringify(shifts)],
    [KEYS.CACHED_AT, new Date().toISOString()],
  ]);
}

/** Null if there is no list, or it is older than a day or another limit. */
export function loadCachedShiftsList(oldestMs = LIST_EXPIRY_MS): Promise<Shift[] | null> {
  const load = async () => {
    const [shifts, cachedAt] = await Promise.all([
      read<Shift[]>(KEYS.SHIFTS_LIST),
      AsyncStorage.getItem(KEYS.CACHED_AT),
    ]);
    if (!shifts || !cachedAt) return null;
    const age = Date.now() - Date.parse(cachedAt);
    if (age > oldestMs) {
      console.log('[ShiftCache] Cache expired, age:', Math.round(age / HOUR_MS), 'hours');
      return null;
    }
    console.log('[ShiftCache] Loaded', shifts.length, 'cached shifts');
    return shifts;
  };
  return attempt(load, 'Failed to load cached shifts', null);
}

/** When the server last told of the shifts, in epoch milliseconds. */
export function getShiftsCachedAt(): Promise<number | null> {
  const load = async () => Date.parse((await AsyncStorage.getItem(KEYS.CACHED_AT)) ?? '') || null;
  return attempt(load, 'Failed to load the age of cached shifts', null);
}

/** Keeps what was done to a shift on this phone while the server can't be asked. */
export function updateCachedShift(changed: Shift): Promise<void> {
  const update = async () => {
    const shifts = await read<Shift[]>(KEYS.SHIFTS_LIST);
    const replaced = shifts?.map((shift) => (shift.shiftId === changed.shiftId ? changed : shift));
    if (replaced) await write(KEYS.SHIFTS_LIST, replaced);
  };
  return attempt(update, 'Failed to update a cached shift', undefined);
}

export function cacheActiveShift(shift: Shift | null): Promise<void> {
  const store = async () => {
    if (shift) await write(KEYS.ACTIVE_SHIFT, shift);
    else await AsyncStorage.removeItem(KEYS.ACTIVE_SHIFT);
    console.log(
      shift
        ? `[ShiftCache] Cached active shift: ${shift.shiftId}`
        : '[ShiftCache] Cleared active shift cache',
    );
  };
  return attempt(store, 'Failed to cache active shift', undefined);
}

export function loadCachedActiveShift(): Promise<Shift | null> {
  const load = async () => {
    const shift = await read<Shift>(KEYS.ACTIVE_SHIFT);
    const staleness = shift && stalenessOf(shift);
    if (staleness) {
      console.log(`[ShiftCache] Cached ${staleness}, clearing`);
      await AsyncStorage.removeItem(KEYS.ACTIVE_SHIFT);
      return null;
    }
    if (shift) console.log('[ShiftCache] Loaded cached active shift:', shift.shiftId);
    return shift;
  };
  return attempt(load, 'Failed to load cached active shift', null);
}

/** Why the shift is no longer the active one, or null while it may be. */
function stalenessOf(shift: Shift): string | null {
  const { status, clockInTime, clockOutTime, enrouteTime, endDate } = shift;
  if (clockOutTime || status === 'checked_out') return 'shift is clocked out';
  const isEngaged = status === 'checked_in' || status === 'in_route' || clockInTime || enrouteTime;
  if (!isEngaged) return Date.parse(endDate) < serverTime() ? 'shift ended with no engagement' : null;
  return isPastGrace(shift) ? 'engaged shift ended >4h ago' : null;
}

export function clearAllShiftCache(): Promise<void> {
  const clear = async () => {
    await AsyncStorage.multiRemove(Object.values(KEYS));
    console.log('[ShiftCache] Cleared all shift cache');
  };
  return attempt(clear, 'Failed to clear cache', undefined);
}
