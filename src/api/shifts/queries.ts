import type { LegacyUserId } from '@/lib/ids';
import { instantOf } from '@/lib/time/instants';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { normalizeShiftFlags } from './activeShift';
import { mapSupabaseShift, progressOf, toIso, type Shift, type ShiftRow, type ShiftStatus } from './shift';

export type ShiftFilter = 'all' | 'past' | 'upcoming' | 'current';

export interface ShiftClockStatus {
  clockIn?: string;
  clockOut?: string;
  status: ShiftStatus;
}

const DRAFTS = ['Unpublished', 'Pending'];
const ENDED = ['Cancelled', 'Completed'];
export const MAX_OWN_SHIFTS = 50;
const MAX_SHIFTS_OF_ALL = 200;
const WEEK_MS = 7 * 24 * 60 * 60 * 1000;

interface Answer<Data> {
  data: Data;
  error: { message: string } | null;
}

function dataOf<Data>({ data, error }: Answer<Data>, failure: string): Data {
  if (error) throw new Error(`Supabase ${failure}: ${error.message}`);
  return data;
}

/**
 * The provider's own shifts without drafts. Past shifts and "all" have the latest first, the others the earliest. A shift is
 * past once it has ended or its provider has checked out.
 */
export async function getUserShifts(
  providerId: LegacyUserId,
  filter: ShiftFilter = 'all',
  limit = MAX_OWN_SHIFTS,
): Promise<Shift[]> {
  const now = serverNow();
  let query = selectOwnShifts(providerId, DRAFTS);
  if (filter === 'past') query = query.or(`shift_end_date.lt.${now},clock_out.not.is.null`);
  if (filter === 'upcoming') query = query.gt('shift_start_date', now);
  if (filter === 'current') query = query.lte('shift_start_date', now).gte('shift_end_date', now);
  const ascending = filter === 'upcoming' || filter === 'current';
  if (ascending) query = query.is('clock_out', null);
  const answer = await query.order('shift_start_date', { ascending }).limit(limit);
  return shiftsOf(answer, 'shifts query failed');
}

/** The provider's shifts from last week on, the earliest first. */
export async function getMyShifts(providerId: LegacyUserId): Promise<Shift[]> {
  const weekAgo = new Date(Date.now() - WEEK_MS).toISOString();
  const answer = await selectOwnShifts(providerId, DRAFTS)
    .or(`shift_end_date.gt.${weekAgo},and(shift_end_date.is.null,shift_start_date.gt.${weekAgo})`)
    .order('shift_start_date')
    .limit(MAX_OWN_SHIFTS);
  return shiftsOf(answer, 'shifts query failed');
}

/** For how long shifts that were loaded ahead count as new. */
const AHEAD_FOR_MS = 5_000;
let ahead: { providerId: LegacyUserId; askedAt: number; shifts: Promise<Shift[]> } | null = null;

/** Loads the shifts while somebody is still signing in: on a bad signal every wait for an answer is long. */
export function askAheadForShifts(providerId: LegacyUserId): void {
  const shifts = getMyShifts(providerId);
  shifts.catch(() => {});
  ahead = { providerId, askedAt: Date.now(), shifts };
}

/** For the first read after a sign-in, which takes the shifts that were loaded ahead. */
export async function getFirstShifts(providerId: LegacyUserId): Promise<Shift[]> {
  const asked = ahead;
  ahead = null;
  const isFresh = asked?.providerId === providerId && Date.now() - asked.askedAt < AHEAD_FOR_MS;
  return (isFresh && (await asked.shifts.catch(() => null))) || getMyShifts(providerId);
}

const selectShifts = () => getDataClient().from('whole_shifts').select();

const shiftsOf = (answer: Answer<ShiftRow[] | null>, failure: string) =>
  (dataOf(answer, failure) ?? []).map(mapSupabaseShift);

function selectOwnShifts(providerId: LegacyUserId, leftOut: string[]) {
  return selectShifts().eq('provider', providerId).not('status', 'in', listOf(leftOut));
}

/** The shift the provider is engaged in, however old it is; else the one that runs now; else the next. */
export async function getCurrentShift(providerId: LegacyUserId): Promise<Shift | null> {
  const now = serverNow();
  const ownShifts = () => selectOwnShifts(providerId, [...DRAFTS, ...ENDED]);
  const [engaged, running, coming] = await Promise.all([
    ownShifts()
      .is('clock_out', null)
      .or('clock_in.not.is.null,enroute.not.is.null')
      .order('shift_start_date', { ascending: false })
      .limit(5),
    ownShifts()
      .lte('shift_start_date', now)
      .gte('shift_end_date', now)
      .order('shift_start_date', { ascending: false })
      .limit(20),
    ownShifts().gt('shift_start_date', now).order('shift_start_date').limit(1),
  ]);
  const row =
    pickBestActiveShiftRow(dataOf(engaged, 'live-active shift query failed') ?? []) ??
    pickBestActiveShiftRow(dataOf(running, 'active shift query failed') ?? []) ??
    dataOf(coming, 'upcoming shift query failed')?.[0];
  return row ? normalizeShiftFlags(mapSupabaseShift(row)) : null;
}

/** The latest clock-in wins, then the latest start; without any clock-in the first row. */
function pickBestActiveShiftRow(rows: ShiftRow[]): ShiftRow | null {
  const [best] = rows
    .filter(({ clock_in }) => clock_in)
    .sort(
      (a, b) =>
        instantOf(b.clock_in) - instantOf(a.clock_in) ||
        instantOf(b.shift_start_date) - instantOf(a.shift_start_date),
    );
  return best ?? rows[0] ?? null;
}

/** The latest shifts of everybody, as far as staff of this division and state may see them. */
export async function getAllShifts(homeDivision?: string, homeStateId?: string): Promise<Shift[]> {
  const answer = await selectShifts()
    .order('shift_start_date', { ascending: false })
    .limit(MAX_SHIFTS_OF_ALL);
  const visible = dataOf(answer, 'all-shifts query failed')?.filter(
    ({ division_visibility, state_visibility }) =>
      isListedOrOpen(division_visibility, homeDivision) && isListedOrOpen(state_visibility, homeStateId),
  );
  return (visible ?? []).map(mapSupabaseShift);
}

/** Null also when the shift is not the expected provider's. */
export async function getShiftById(shiftId: string, expectedProviderId: LegacyUserId): Promise<Shift | null> {
  const shift = await getShiftByIdAdmin(shiftId);
  if (!shift || shift.providerId === expectedProviderId) return shift;
  console.log(
    `[Shifts] Supabase ownership mismatch: shift.providerId=${shift.providerId}, userId=${expectedProviderId}`,
  );
  return null;
}

export async function getShiftByIdAdmin(shiftId: string): Promise<Shift | null> {
  const answer = await selectShifts().eq('bubble_id', shiftId).maybeSingle();
  const row = dataOf(answer, 'shift-by-id query failed');
  return row && mapSupabaseShift(row);
}

export async function fetchShiftClockStatus(shiftId: string): Promise<ShiftClockStatus | null> {
  const answer = await getDataClient()
    .from('shifts')
    .select('clock_in, clock_out, enroute')
    .eq('bubble_id', shiftId)
    .maybeSingle();
  const row = dataOf(answer, 'shift clock status failed');
  return row && { clockIn: toIso(row.clock_in), clockOut: toIso(row.clock_out), status: progressOf(row) };
}

/** An empty list is open to everybody. */
function isListedOrOpen(list: string[] | null | undefined, value?: string): boolean {
  return !value || !list?.length || list.includes(value);
}

function listOf(values: string[]): string {
  return `(${values.join(',')})`;
}
