/*
 * Reads timesheets together with the people, events and shifts around them. Rows pass through
 * `mapRow`, and the enriching functions then complete the entries in place, so these must be
 * awaited before an entry is copied or handed on. A person and a shift can each be referred to by
 * two ids, and the queries here match both, or hours would be overlooked. Discarded entries count
 * neither in the weekly chart nor as hours for a shift.
 */
import { allRows } from '@/services/data/allRows';
import { getDataClient } from '@/services/supabaseData';

import { findByIds } from './batches';
import { addQuestions, enrichTimesheets, findEvents } from './enrich';
import { getPairedContractorId, nameOf, resolveContractors, type ProviderSummary } from './providers';
import { mapRow, selectTimesheets, type Timesheet } from './timesheet';

export interface TimesheetWithProvider extends Timesheet {
  /**
   * Null if no person is found for the entry's `contractor`.
   */
  provider: ProviderSummary | null;
}

export interface WeekdayCount {
  /** 0 is Sunday. */
  dayOfWeek: number;
  count: number;
}

export interface TimesheetHistoryEntry {
  id: string;
  timesheetId: string;
  changedAt: string;
  changedByUsersId: string | null;
  changedByAuthUserId: string | null;
  changedByBubbleId: string | null;
  changedByName: string | null;
  changedByRole: string | null;
  source: string | null;
  field: string;
  oldValue: string | null;
  newValue: string | null;
  reason: string | null;
}

/** A shift whose hours nobody has entered yet. */
export interface LinkableShift {
  shiftId: string;
  start: string | null;
  end: string | null;
  role: string | null;
  eventBubbleId: string | null;
  eventName: string | null;
  eventTz: string | null;
}

/**
 * Applies before shifts with hours are taken out, so fewer may be offered even if older open ones
 * exist.
 */
const MAX_LINKABLE_SHIFTS = 100;

/** A provider's own entries, filed under any of their ids. */
export async function fetchTimesheetsForWeek(
  contractorIds: readonly string[],
  weekStart: Date,
  weekEnd: Date,
): Promise<Timesheet[]> {
  // Read in ranges. The order ends with the id because entries with equal dates and starts could
  // otherwise change places between two ranges and be repeated or skipped.
  const rows = await allRows((first, last) =>
    selectTimesheets()
      .gte('timesheet_date', weekStart.toISOString())
      .lte('timesheet_date', weekEnd.toISOString())
      .in('contractor', contractorIds)
      .order('timesheet_date')
      .order('time_start')
      .order('id')
      .range(first, last)
      .throwOnError(),
  );
  const entries = rows.map(mapRow);
  await enrichTimesheets(entries);
  return entries;
}

/** How many entries a provider has on each day of the week, under both ids. The other id is looked up unless it is known. */
export async function fetchProviderWeeklyChart(
  contractorId: string,
  weekStart: Date,
  weekEnd: Date,
  knownId?: string | null,
): Promise<WeekdayCount[]> {
  // Undefined means that nobody has looked yet. Null means that there is no other id, and saves
  // the lookup.
  const otherId = knownId === undefined ? await getPairedContractorId(contractorId) : knownId;
  const { data } = await getDataClient()
    .from('timesheets')
    .select('time_start')
    .in('contractor', otherId ? [contractorId, otherId] : [contractorId])
    .gte('timesheet_date', weekStart.toISOString())
    .lte('timesheet_date', weekEnd.toISOString())
    .neq('status', 'Discarded')
    .throwOnError();
  // The weekday follows the device's time zone. Entries without a start aren't counted.
  const weekdays = data.flatMap(({ time_start }) => (time_start ? new Date(time_start).getDay() : []));
  // Days without entries stay in the result with a count of 0, so there are seven items in any
  // case.
  return Array.from({ length: 7 }, (_, dayOfWeek) => ({
    dayOfWeek,
    count: weekdays.filter((day) => day === dayOfWeek).length,
  }));
}

export async function fetchTimesheetById(timesheetId: string): Promise<TimesheetWithProvider | null> {
  const { data } = await selectTimesheets().eq('id', timesheetId).maybeSingle().throwOnError();
  if (!data) return null;
  const entry = mapRow(data);
  // The last two write into `entry` itself and their results aren't needed. The copy below is made
  // only after all four are done, or it would lack what they add.
  const [providers, caller] = await Promise.all([
    resolveContractors([entry.contractor]),
    findCaller(entry),
    enrichTimesheets([entry]),
    addQuestions([entry]),
  ]);
  return { ...entry, ...caller, provider: providers.get(entry.contractor ?? '') ?? null };
}

async function findCaller({ type, bubbleId }: Timesheet) {
  // For 'call:123' the call's id is '123'. Other entries get null, which adds no fields when it is
  // spread.
  if (type !== 'call' || !bubbleId?.startsWith('call:')) return null;
  const { data } = await getDataClient()
    .from('incoming_calls')
    .select('caller_name, from_number')
    .eq('id', bubbleId.slice('call:'.length))
    .maybeSingle();
  // If no call can be read, both fields are there but null.
  return { callerName: data?.caller_name ?? null, callerPhone: data?.from_number ?? null };
}

/** Who changed what, the latest first. */
export async function fetchTimesheetHistory(timesheetId: string): Promise<TimesheetHistoryEntry[]> {
  const { data: rows } = await getDataClient()
    .from('timesheet_history')
    .select(
      `id, timesheet_id, changed_at, changed_by_users_id, changed_by_auth_user_id, changed_by_bubble_id,
      changed_by_role, source, field, old_value, new_value, reason`,
    )
    .eq('timesheet_id', timesheetId)
    .order('changed_at', { ascending: false })
    .throwOnError();
  // The history holds only ids, so the names are fetched in a second step, through the same
  // batches as elsewhere.
  const people = await findByIds(
    rows.map(({ changed_by_users_id }) => changed_by_users_id),
    (ids) => getDataClient().from('chat_users').select('id, full_name, first_name, last_name').in('id', ids),
  );
  const names = new Map(people.map((person) => [person.id, nameOf(person)]));
  // A change whose author can't be found stays in the list with a null name.
  return rows.map((row) => ({
    id: row.id,
    timesheetId: row.timesheet_id,
    changedAt: row.changed_at,
    changedByUsersId: row.changed_by_users_id,
    changedByAuthUserId: row.changed_by_auth_user_id,
    changedByBubbleId: row.changed_by_bubble_id,
    changedByName: names.get(row.changed_by_users_id ?? '') ?? null,
    changedByRole: row.changed_by_role,
    source: row.source,
    field: row.field,
    oldValue: row.old_value,
    newValue: row.new_value,
    reason: row.reason,
  }));
}

/** The latest shifts without hours on record, for the provider with this `users` row. */
export async function fetchLinkableShiftsForContractor(userRowId: string): Promise<LinkableShift[]> {
  // Despite the parameter's name, an account id finds the person too.
  const { data: user } = await getDataClient()
    .from('users')
    .select('auth_user_id, bubble_user_id')
    .or(`id.eq.${userRowId},auth_user_id.eq.${userRowId}`)
    .maybeSingle()
    .throwOnError();
  // Drops ids that are null, and also undefined ones if no person was found.
  const providerIds = [user?.auth_user_id, user?.bubble_user_id].filter((id) => typeof id === 'string');
  if (providerIds.length === 0) return [];
  const { data: shifts } = await getDataClient()
    .from('shifts')
    .select('id, bubble_id, shift_start_date, shift_end_date, type, event')
    .in('provider', providerIds)
    .order('shift_start_date', { ascending: false })
    .limit(MAX_LINKABLE_SHIFTS)
    .throwOnError();
  // Hours may name a shift by either id, so both are looked up. Discarded hours don't count, which
  // leaves their shift open for linking.
  const [covering, events] = await Promise.all([
    findByIds(
      shifts.flatMap(({ id, bubble_id }) => [id, bubble_id]),
      (ids) =>
        getDataClient()
          .from('timesheets')
          .select('source_shift')
          .in('source_shift', ids)
          .neq('status', 'Discarded'),
    ),
    findEvents(shifts.map(({ event }) => event)),
  ]);
  const covered = new Set(covering.map(({ source_shift }) => source_shift));
  // One match is enough to remove a shift: hours filed under its `bubble_id` cover it even if none
  // carry its row id.
  return shifts
    .filter(({ id, bubble_id }) => !covered.has(id) && !covered.has(bubble_id))
    .map(({ id, shift_start_date, shift_end_date, type, event }) => ({
      shiftId: id,
      start: shift_start_date,
      end: shift_end_date,
      role: type,
      eventBubbleId: event,
      eventName: events.get(event)?.eventName ?? null,
      eventTz: events.get(event)?.timeZone ?? null,
    }));
}

/**
 * Null stands both for an unknown event and for one without a time zone.
 */
export async function fetchEventTz(eventId: string): Promise<string | null> {
  return (await findEvents([eventId])).get(eventId)?.timeZone ?? null;
}
