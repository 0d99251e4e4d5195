import type { LegacyUserId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { instantOf } from '@/lib/time/instants';
import type { MaybeId } from '@/services/data/inBatches';
import { serverNow } from '@/services/serverClock';
import { getDataClient } from '@/services/supabaseData';

import { resolveEvents } from '../events/instructions';

import { normalizeShiftFlags } from './activeShift';
import {
  resolveFacilities,
  resolveUnits,
  resolveOpsPocs,
  resolveShiftTimesheetIds,
  selectShifts,
  type ContactPerson,
  type ShiftRow,
} from './rows';
import { mapSupabaseShift, progressOf, renewShift, toIso, type Shift, type ShiftStatus } from './shift';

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

/** The provider's own shifts but for drafts: the past ones and all from the latest on, the others from the earliest. */
export async function getUserShifts(
  providerId: LegacyUserId,
  filter: ShiftFilter = 'all',
  limit = MAX_OWN_SHIFTS,
): Promise<Shift[]> {
  const now = serverNow();
  let query = selectOwnShifts(providerId, DRAFTS);
  if (filter === 'past') query = query.lt('shift_end_date', now);
  if (filter === 'upcoming') query = query.gt('shift_start_date', now);
  if (filter === 'current') query = query.lte('shift_start_date', now).gte('shift_end_date', now);
  const ascending = filter === 'upcoming' || filter === 'current';
  const answer = await query.order('shift_start_date', { ascending }).limit(limit);
  return enrichShiftRows(dataOf(answer, 'shifts query failed') ?? []);
}

/** The provider's shifts from last week on, the earliest first. */
export async function getMyShifts(providerId: LegacyUserId): Promise<Shift[]> {
  return enrichShiftRows(await getMyShiftRows(providerId));
}

/** The same in one request, without what other tables know. */
export async function getMyShiftRows(providerId: LegacyUserId): Promise<ShiftRow[]> {
  const weekAgo = new Date(Date.now() - WEEK_MS).toISOString();
  const answer = await selectOwnShifts(providerId, DRAFTS)
    .or(`shift_end_date.gt.${weekAgo},and(shift_end_date.is.null,shift_start_date.gt.${weekAgo})`)
    .order('shift_start_date')
    .limit(MAX_OWN_SHIFTS);
  return dataOf(answer, 'shifts query failed') ?? [];
}

/** For so long, what was asked for ahead passes for new. */
const AHEAD_FOR_MS = 5_000;
let ahead: { providerId: LegacyUserId; askedAt: number; rows: Promise<ShiftRow[]> } | null = null;

/** While somebody is still signing in: on a bad signal every wait for an answer is long. */
export function askAheadForShifts(providerId: LegacyUserId): void {
  const rows = getMyShiftRows(providerId);
  rows.catch(() => {});
  ahead = { providerId, askedAt: Date.now(), rows };
}

/** For the first read after a sign-in, which takes what was asked for ahead. */
export async function getFirstShiftRows(providerId: LegacyUserId): Promise<ShiftRow[]> {
  const asked = ahead;
  ahead = null;
  const isFresh = asked?.providerId === providerId && Date.now() - asked.askedAt < AHEAD_FOR_MS;
  return (isFresh && (await asked.rows.catch(() => null))) || getMyShiftRows(providerId);
}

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
  return row ? normalizeShiftFlags(await enrichOne(row)) : null;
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
  return enrichShiftRows(dataOf(answer, 'all-shifts query failed') ?? [], { homeDivision, homeStateId });
}

/** Null also when the shift is not the expected provider's. */
export async function getShiftById(
  shiftId: string,
  expectedProviderId: LegacyUserId,
  known?: Shift[],
): Promise<Shift | null> {
  const shift = await getShiftByIdAdmin(shiftId, known);
  if (!shift || shift.providerId === expectedProviderId) return shift;
  console.log(
    `[Shifts] Supabase ownership mismatch: shift.providerId=${shift.providerId}, userId=${expectedProviderId}`,
  );
  return null;
}

export async function getShiftByIdAdmin(shiftId: string, known?: Shift[]): Promise<Shift | null> {
  const answer = await selectShifts().eq('bubble_id', shiftId).maybeSingle();
  const row = dataOf(answer, 'shift-by-id query failed');
  return row && enrichOne(row, known);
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

async function enrichOne(row: ShiftRow, known?: Shift[]): Promise<Shift> {
  const isKnown = known?.some((shift) => isAbout(shift, row));
  const [shift] = await enrichShiftRows([row], isKnown ? { known } : {});
  return shift!;
}

interface Enrichment {
  /** Whoever knows the shifts already gets their new times even if other tables can't be read. */
  known?: Shift[];
  homeDivision?: string;
  homeStateId?: string;
  /** Gets the shifts while only the events' contacts are still being asked for. */
  onNearlyKnown?: (shifts: Shift[]) => void;
}

/** Adds what other tables know, in a handful of requests however many shifts there are. */
export async function enrichShiftRows(
  rows: ShiftRow[],
  { known, homeDivision, homeStateId, onNearlyKnown }: Enrichment = {},
): Promise<Shift[]> {
  let hasGaps = false;
  const orNone = <Value>(reading: Promise<Map<MaybeId, Value>>, isNeeded = false) =>
    reading.catch((error) => {
      if (isNeeded && !known) throw error;
      console.warn('[Shifts] Incomplete shifts:', messageOf(error));
      hasGaps = true;
      return new Map<MaybeId, Value>();
    });
  const [events, facilities, units, timesheetIds] = await Promise.all([
    orNone(resolveEvents(rows.map(({ event }) => event)), true),
    orNone(resolveFacilities(rows.map(({ assigned_facility }) => assigned_facility)), true),
    orNone(resolveUnits(rows.map(({ assigned_unit }) => assigned_unit))),
    orNone<string>(resolveShiftTimesheetIds(rows)),
  ]);
  const visible = rows.filter(
    ({ event, state_visibility }) =>
      isListedOrOpen(events.get(event)?.division_visibility, homeDivision) &&
      isListedOrOpen(state_visibility, homeStateId),
  );
  const shiftsWith = (contacts?: Map<MaybeId, ContactPerson>) =>
    visible.map((row) => {
      const before = hasGaps ? known?.find((shift) => isAbout(shift, row)) : undefined;
      if (before) return { ...renewShift(before, row), isIncomplete: true };
      const event = events.get(row.event);
      return mapSupabaseShift(row, {
        event,
        facility: facilities.get(row.assigned_facility),
        unit: units.get(row.assigned_unit),
        timesheetId: timesheetIds.get(row.id),
        eventContact: contacts?.get(event?.ops_poc),
        isIncomplete: hasGaps,
      });
    });
  const contactIds = [...events.values()].map(({ ops_poc }) => ops_poc);
  if (contactIds.some(Boolean)) onNearlyKnown?.(shiftsWith());
  return shiftsWith(await orNone(resolveOpsPocs(contactIds)));
}

/** The shift at the same event: what is known of it still holds. */
export function isAbout({ shiftId, eventId }: Shift, row: ShiftRow): boolean {
  return shiftId === row.bubble_id && eventId === (row.event ?? undefined);
}

/** An empty list is open to everybody. */
function isListedOrOpen(list: string[] | null | undefined, value?: string): boolean {
  return !value || !list?.length || list.includes(value);
}

function listOf(values: string[]): string {
  return `(${values.join(',')})`;
}
