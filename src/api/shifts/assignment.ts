/*
 * Gathers into one flat object what a form needs to edit a shift. The shift's row is read first,
 * by its `bubble_id`, since it holds the ids of facility, unit and event; what these refer to is
 * then read side by side. The event's part comes from `eventFacts` through `fetchShiftEvent`,
 * which can also be called by itself, and falls back to blank values.
 */
import type { LegacyUserId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import { eventFacts } from '../events/facts';

/** What a shift takes over from its event. */
export interface ShiftEvent {
  venueId: string | null;
  venueState: string | null;
  eventState: string | null;
  useCad: boolean;
  /** Drafts go to their provider as soon as they have one. */
  autoPublishOnAssign: boolean;
  /** The venue's, else the event's own. */
  eventTimeZone: string | null;
  eventStartDate: string | null;
  eventEndDate: string | null;
}

/** What the forms that edit a shift need to know of it. */
export interface ShiftAssignment extends ShiftEvent {
  eventId: string | null;
  assignedFacility: string | null;
  assignedUnit: string | null;
  facilityName: string | null;
  unitLabel: string | null;
  notes: string | null;
  stateVisibility: string[] | null;
  providerId: LegacyUserId | null;
  techBagRequired: boolean;
  requiresWrapUp: boolean;
}

/** Fails if the shift or its event can't be read. Names of tent and unit are left out if they can't. */
export async function getShiftAssignment(shiftId: string): Promise<ShiftAssignment | null> {
  const { data: shift, error } = await getDataClient()
    .from('shifts')
    .select(
      `event, assigned_facility, assigned_unit, shift_notes, state_visibility, provider, tech_bag_required,
      requires_wrap_up`,
    )
    .eq('bubble_id', shiftId)
    .maybeSingle();
  // With `maybeSingle`, a shift that doesn't exist is no error but null data, so callers get null
  // for it and an exception for a failed query.
  if (error) throw new Error(`Supabase shift assignment query failed: ${error.message}`);
  if (!shift) return null;

  // If `fetchShiftEvent` rejects, the whole call does, while the two name readers turn a query's
  // error into null.
  const [facilityName, unitLabel, event] = await Promise.all([
    readFacilityName(shift.assigned_facility),
    readUnitLabel(shift.assigned_unit),
    shift.event ? fetchShiftEvent(shift.event) : null,
  ]);
  // Blank entries don't count: ['', 'TX'] becomes ['TX'], and [''] or a missing list ends as null,
  // never as an empty list.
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
    techBagRequired: shift.tech_bag_required ?? false,
    requiresWrapUp: shift.requires_wrap_up ?? false,
    ...(event ?? NO_EVENT),
  };
}

/**
 * Stands in both for a shift without an event and for an event that `eventFacts` doesn't return.
 * In the second case `eventId` is still set beside these blanks.
 */
const NO_EVENT: ShiftEvent = {
  venueId: null,
  venueState: null,
  eventState: null,
  useCad: false,
  autoPublishOnAssign: false,
  eventTimeZone: null,
  eventStartDate: null,
  eventEndDate: null,
};

/** Null when the event is gone. */
export async function fetchShiftEvent(eventId: string): Promise<ShiftEvent | null> {
  const event = (await eventFacts([eventId])).get(eventId);
  if (!event) return null;
  return {
    venueId: event.venueId,
    venueState: event.venueState,
    eventState: event.state,
    useCad: event.usesCad,
    autoPublishOnAssign: event.autoPublishOnAssign,
    eventTimeZone: event.timeZone,
    eventStartDate: event.startDate,
    eventEndDate: event.endDate,
  };
}

/**
 * Only `data` is read, so a failed query looks the same as a facility that doesn't exist.
 */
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
