import { instantOf } from '../../lib/instants';
import { getDataClient } from '../../services/supabaseData';

import {
  resolveEvents,
  resolveFacilities,
  resolveOpsPocs,
  resolveShiftTimesheetIds,
  resolveVenues,
  selectShifts,
  type ShiftRow,
} from './rows';
import { mapSupabaseShift, progressOf, toIso, type Shift, type ShiftStatus } from './shift';

export type ShiftFilter = 'all' | 'past' | 'upcoming' | 'current';

export interface ShiftClockStatus {
  clockIn?: string;
  clockOut?: string;
  status: ShiftStatus;
}

const DRAFTS = ['Unpublished', 'Pending'];
const ENDED = ['Cancelled', 'Completed'];
export const MOST_OWN_SHIFTS = 50;
const MOST_SHIFTS_OF_ALL = 200;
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
  providerId: string,
  filter: ShiftFilter = 'all',
  limit = MOST_OWN_SHIFTS,
): Promise<Shift[]> {
  const now = new Date().toISOString();
  let query = selectOwnShifts(providerId, DRAFTS);
  if (filter === 'past') query = query.lt('shift_end_date', now);
  if (filter === 'upcoming') query = query.gt('shift_start_date', now);
  if (filter === 'current') query = query.lte('shift_start_date', now).gte('shift_end_date', now);
  const ascending = filter === 'upcoming' || filter === 'current';
  const answer = await query.order('shift_start_date', { ascending }).limit(limit);
  return enrichShiftRows(dataOf(answer, 'shifts query failed') ?? []);
}

/** The provider's shifts from last week on, the earliest first. */
export async function getMyShifts(providerId: string): Promise<Shift[]> {
  const answer = await selectOwnShifts(providerId, DRAFTS)
    .gt('shift_end_date', new Date(Date.now() - WEEK_MS).toISOString())
    .order('shift_start_date')
    .limit(MOST_OWN_SHIFTS);
  return enrichShiftRows(dataOf(answer, 'shifts query failed') ?? []);
}

function selectOwnShifts(providerId: string, leftOut: string[]) {
  return selectShifts().eq('provider', providerId).not('status', 'in', listOf(leftOut));
}

/**
 * The shift the provider is engaged in, however old it is; else the one that runs now; else the next. Who reads the
 * provider's shifts at the same time passes them on: what stands there isn't asked for again.
 */
export async function getCurrentShift(
  providerId: string,
  listed?: Promise<Shift[] | undefined>,
): Promise<Shift | null> {
  const now = new Date().toISOString();
  const ownShifts = (ascending: boolean) =>
    selectOwnShifts(providerId, [...DRAFTS, ...ENDED]).order('shift_start_date', { ascending });
  const complete = async (row: ShiftRow) => {
    const isSame = ({ shiftId, status }: Shift) => shiftId === row.bubble_id && status === progressOf(row);
    return (await listed)?.find(isSame) ?? (await enrichOne(row));
  };

  const live = await ownShifts(false)
    .is('clock_out', null)
    .or('clock_in.not.is.null,enroute.not.is.null')
    .limit(5);
  const engaged = pickBestActiveShiftRow(dataOf(live, 'live-active shift query failed') ?? []);
  if (engaged) return { ...(await complete(engaged)), isActive: true, isUpcoming: false };

  const running = await ownShifts(false).lte('shift_start_date', now).gte('shift_end_date', now).limit(20);
  const current = pickBestActiveShiftRow(dataOf(running, 'active shift query failed') ?? []);
  if (current) return { ...(await complete(current)), isActive: true, isUpcoming: false };

  const coming = await ownShifts(true).gt('shift_start_date', now).limit(1);
  const next = dataOf(coming, 'upcoming shift query failed')?.[0];
  return next ? { ...(await complete(next)), isActive: false, isUpcoming: true } : null;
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
    .limit(MOST_SHIFTS_OF_ALL);
  return enrichShiftRows(dataOf(answer, 'all-shifts query failed') ?? [], homeDivision, homeStateId);
}

/** Null also when the shift is not the expected provider's. */
export async function getShiftById(shiftId: string, expectedProviderId: string): Promise<Shift | null> {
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
  return row && enrichOne(row);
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

async function enrichOne(row: ShiftRow): Promise<Shift> {
  const [shift] = await enrichShiftRows([row]);
  return shift!;
}

/** Adds what other tables know, in a handful of requests however many shifts there are. */
async function enrichShiftRows(
  rows: ShiftRow[],
  homeDivision?: string,
  homeStateId?: string,
): Promise<Shift[]> {
  const [events, facilities] = await Promise.all([
    resolveEvents(rows.map(({ event }) => event)),
    resolveFacilities(rows.map(({ assigned_facility }) => assigned_facility)),
  ]);
  const [venues, contacts] = await Promise.all([
    resolveVenues([...events.values()].map(({ venue }) => venue)),
    resolveOpsPocs([...events.values()].map(({ ops_poc }) => ops_poc)),
  ]);
  const visible = rows.filter(
    ({ event, state_visibility }) =>
      isListedOrOpen(events.get(event)?.division_visibility, homeDivision) &&
      isListedOrOpen(state_visibility, homeStateId),
  );
  const timesheetIds = await resolveShiftTimesheetIds(visible);
  return visible.map((row) => {
    const event = events.get(row.event);
    return mapSupabaseShift(row, {
      event,
      venue: venues.get(event?.venue),
      facility: facilities.get(row.assigned_facility),
      timesheetId: timesheetIds.get(row.id),
      eventContact: contacts.get(event?.ops_poc),
    });
  });
}

/** An empty list is open to everybody. */
function isListedOrOpen(list: string[] | null | undefined, value?: string): boolean {
  return !value || !list?.length || list.includes(value);
}

function listOf(values: string[]): string {
  return `(${values.join(',')})`;
}
