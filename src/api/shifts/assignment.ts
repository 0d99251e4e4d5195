import type { LegacyUserId } from '../../lib/ids';
import { getDataClient } from '../../services/supabaseData';

/** What the forms that edit a shift need to know of it. */
export interface ShiftAssignment {
  eventId: string | null;
  assignedFacility: string | null;
  assignedUnit: string | null;
  facilityName: string | null;
  unitLabel: string | null;
  notes: string | null;
  stateVisibility: string[] | null;
  providerId: LegacyUserId | null;
  venueId: string | null;
  venueState: string | null;
  techBagRequired: boolean;
  requiresWrapUp: boolean;
  useCad: boolean;
  eventTimeZone: string | null;
  eventStartDate: string | null;
  eventEndDate: string | null;
}

/** Only the shift itself must be readable; the names around it are left out when they aren't. */
export async function getShiftAssignment(shiftId: string): Promise<ShiftAssignment | null> {
  const { data: shift, error } = await getDataClient()
    .from('shifts')
    .select(
      `event, assigned_facility, assigned_unit, shift_notes, state_visibility, provider, tech_bag_required,
      requires_wrap_up`,
    )
    .eq('bubble_id', shiftId)
    .maybeSingle();
  if (error) throw new Error(`Supabase shift assignment query failed: ${error.message}`);
  if (!shift) return null;

  const [facilityName, unitLabel, event] = await Promise.all([
    readFacilityName(shift.assigned_facility),
    readUnitLabel(shift.assigned_unit),
    readEvent(shift.event),
  ]);
  const states = shift.state_visibility?.filter(Boolean) ?? [];
  return {
    eventId: shift.event,
    assignedFacility: shift.assigned_facility || null,
    assignedUnit: shift.assigned_unit || null,
    facilityName,
    unitLabel,
    notes: shift.shift_notes || null,
    stateVisibility: states.length > 0 ? states : null,
    providerId: shift.provider,
    venueId: event?.venue ?? null,
    venueState: await readVenueState(event?.venue ?? null),
    techBagRequired: shift.tech_bag_required ?? false,
    requiresWrapUp: shift.requires_wrap_up ?? false,
    useCad: event?.use_cad ?? false,
    eventTimeZone: event?.time_zone ?? null,
    eventStartDate: event?.start_date ?? null,
    eventEndDate: event?.end_date ?? null,
  };
}

async function readFacilityName(id: string | null): Promise<string | null> {
  if (!id) return null;
  const facilities = getDataClient().from('medical_facilities');
  return (
    (await facilities.select('facility_name').eq('bubble_id', id).maybeSingle()).data?.facility_name ?? null
  );
}

async function readUnitLabel(id: string | null): Promise<string | null> {
  if (!id) return null;
  const units = getDataClient().from('cad_units');
  return (
    (await units.select('unit_id_searchable').eq('bubble_id', id).maybeSingle()).data?.unit_id_searchable ??
    null
  );
}

async function readEvent(id: string | null) {
  if (!id) return null;
  const events = getDataClient().from('events');
  return (
    await events.select('venue, use_cad, time_zone, start_date, end_date').eq('bubble_id', id).maybeSingle()
  ).data;
}

async function readVenueState(id: string | null): Promise<string | null> {
  if (!id) return null;
  const venues = getDataClient().from('venues');
  return (await venues.select('state').eq('bubble_id', id).maybeSingle()).data?.state ?? null;
}
