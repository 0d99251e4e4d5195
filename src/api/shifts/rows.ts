import type { QueryData } from '@supabase/supabase-js';

import { byLegacyId, type MaybeId } from '@/services/data/inBatches';
import { sendAgainIfLost } from '@/services/data/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

export const selectShifts = () =>
  getDataClient()
    .from('shifts')
    .select(
      `id, bubble_id, provider, event, assigned_facility, assigned_unit, shift_start_date, shift_end_date, type, status,
      clock_in, clock_out, enroute, timesheets, state_visibility, shift_notes, confirmation, tech_bag_required, requires_wrap_up,
      wrap_up_completed, wrap_up_notes, wrap_up_released_by, wrap_up_submitted_at, last_extended_at, trade_requested`,
    );

const selectFacilities = () => getDataClient().from('medical_facilities').select('bubble_id, facility_name');

const selectUnits = () => getDataClient().from('cad_units').select('bubble_id, unit_id_searchable');

export type ShiftRow = QueryData<ReturnType<typeof selectShifts>>[number];
export type FacilityRow = QueryData<ReturnType<typeof selectFacilities>>[number];
export type UnitRow = QueryData<ReturnType<typeof selectUnits>>[number];

export interface ContactPerson {
  name: string | null;
  phone: string | null;
}

export const resolveFacilities = (ids: MaybeId[]) =>
  byLegacyId(ids, 'Facility', (distinct) => selectFacilities().in('bubble_id', distinct));

export const resolveUnits = (ids: MaybeId[]) =>
  byLegacyId(ids, 'Unit', (distinct) => selectUnits().in('bubble_id', distinct));

export async function resolveOpsPocs(ids: MaybeId[]): Promise<Map<MaybeId, ContactPerson>> {
  const distinct = distinctIds(ids);
  if (distinct.length === 0) return new Map();
  // The client itself asks again only for tables.
  const { data } = await sendAgainIfLost(() =>
    getDataClient().rpc('resolve_event_poc_contacts', { p_bubble_ids: distinct }).throwOnError(),
  );
  return new Map(
    data.map((person) => {
      const parts = [person.first_name?.trim(), person.last_name?.trim()].filter(Boolean).join(' ');
      const name = person.full_name?.trim() || parts || null;
      return [person.bubble_user_id, { name, phone: person.phone?.trim() || null }];
    }),
  );
}

/**
 * The newest timesheet of each shift, by the shift's row id. Older timesheets don't name their shift: it lists their
 * legacy ids.
 */
export async function resolveShiftTimesheetIds(shifts: ShiftRow[]): Promise<Map<MaybeId, string>> {
  const found = new Map<MaybeId, string>();
  if (shifts.length === 0) return found;
  const legacyIds = distinctIds(shifts.flatMap(({ timesheets }) => timesheets ?? []));
  const [naming, listed] = await Promise.all([
    selectTimesheets().in(
      'source_shift',
      shifts.map(({ id }) => id),
    ),
    legacyIds.length > 0 ? selectTimesheets().in('bubble_id', legacyIds) : { data: [] },
  ]);
  for (const { id, source_shift } of naming.data) {
    if (source_shift && !found.has(source_shift)) found.set(source_shift, id);
  }
  const hostedIds = new Map(listed.data.map(({ bubble_id, id }) => [bubble_id, id]));
  for (const { id, timesheets } of shifts) {
    const newest = timesheets?.findLast((legacyId) => hostedIds.has(legacyId));
    if (newest && !found.has(id)) found.set(id, hostedIds.get(newest)!);
  }
  return found;
}

/** Without those of check-ins that were taken back. */
function selectTimesheets() {
  return getDataClient()
    .from('timesheets')
    .select('id, bubble_id, source_shift')
    .neq('status', 'Discarded')
    .order('time_start', { ascending: false })
    .throwOnError();
}

function distinctIds(ids: MaybeId[]): string[] {
  return [...new Set(ids.filter((id): id is string => Boolean(id)))];
}
