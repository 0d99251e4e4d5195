import type { LegacyUserId } from '@/lib/ids';
import { instantOf } from '@/lib/time/instants';
import { resolveVenueLocation } from '@/lib/places/venueAddress';
import { serverTime } from '@/services/serverClock';

import { zoneOfEvent } from '../events/facts';
import type { EventRow } from '../events/instructions';

import type { ContactPerson, FacilityRow, ShiftRow, UnitRow } from './rows';

export type ShiftStatus = 'not_checked_in' | 'in_route' | 'checked_in' | 'checked_out';

/** One shift as the whole app knows it. Instants are ISO texts. */
export interface Shift {
  /** The legacy id, by which routes, caches and server functions name the shift. */
  shiftId: string;
  /** The hosted row's id, by which the live service tells of a deleted shift. A phone may still keep shifts without it. */
  rowId?: string;
  eventId?: string;
  eventName: string;
  facilityId?: string;
  facilityName: string;
  unitId?: string;
  /** Its call sign. */
  unitName?: string;
  shiftType: string;
  startDate: string;
  endDate: string;
  locationHint: string | null;
  notes?: string;
  eventReportingInstructions: string | null;
  eventNotes: string | null;
  /** The stored status, such as "Confirmed" or "Cancelled". */
  bubbleStatus?: string;
  providerId?: LegacyUserId;
  /** How far the provider has come, whatever is stored as the shift's status. */
  status: ShiftStatus;
  clockInTime?: string;
  clockOutTime?: string;
  enrouteTime?: string;
  inRoute: boolean;
  /** When the provider last said that they work on past the end. */
  lastExtendedAt?: string;
  /** Both as they were when the shift was read. */
  isActive: boolean;
  isUpcoming: boolean;
  venueName?: string;
  venueId?: string;
  latitude?: number;
  longitude?: number;
  address?: string;
  venueNotes: string | null;
  venuePocName: string | null;
  venuePocPhone: string | null;
  eventPocName: string | null;
  eventPocPhone: string | null;
  timesheetId?: string;
  confirmed: boolean;
  confirmedAt?: string;
  techBagRequired: boolean;
  requiresWrapUp: boolean;
  wrapUpCompleted: boolean;
  wrapUpNotes: string | null;
  wrapUpReleasedBy: string | null;
  wrapUpSubmittedAt: string | null;
  /** Offered to colleagues. */
  tradeRequested?: boolean;
  timeZone: string | null;
  eventConfirmationWindowHours?: number;
  /** Its event, its place or who to call couldn't be read yet. */
  isIncomplete?: boolean;
  /** The expected arrival, known only on the phone that announced it. */
  eta?: string;
  etaMinutes?: number;
}

export const needsWrapUp = (shift: Shift) => shift.requiresWrapUp && !shift.wrapUpCompleted;

interface ShiftContext {
  event?: EventRow;
  facility?: FacilityRow;
  unit?: UnitRow;
  timesheetId?: string;
  eventContact?: ContactPerson;
  isIncomplete?: boolean;
}

export function mapSupabaseShift(row: ShiftRow, context: ShiftContext = {}): Shift {
  return { ...fieldsOfRow(row), ...fieldsOfContext(context, row) };
}

/** The shift as its row tells now, with all that other tables told before. */
export function renewShift(known: Shift, row: ShiftRow): Shift {
  const fields = fieldsOfRow(row);
  return {
    ...known,
    ...fields,
    facilityName: fields.facilityId === known.facilityId ? known.facilityName : '',
    unitName: fields.unitId === known.unitId ? known.unitName : undefined,
    timesheetId: fields.clockInTime ? known.timesheetId : undefined,
  };
}

function fieldsOfRow(row: ShiftRow) {
  const now = serverTime();
  const start = instantOf(row.shift_start_date);
  const end = instantOf(row.shift_end_date);
  return {
    shiftId: row.bubble_id,
    rowId: row.id,
    eventId: row.event ?? undefined,
    facilityId: row.assigned_facility ?? undefined,
    unitId: row.assigned_unit || undefined,
    shiftType: row.type ?? '',
    startDate: toIso(row.shift_start_date) ?? '',
    endDate: toIso(row.shift_end_date) ?? '',
    notes: row.shift_notes || undefined,
    bubbleStatus: row.status,
    providerId: row.provider ?? undefined,
    status: progressOf(row),
    clockInTime: toIso(row.clock_in),
    clockOutTime: toIso(row.clock_out),
    enrouteTime: toIso(row.enroute),
    inRoute: row.enroute !== null,
    lastExtendedAt: toIso(row.last_extended_at),
    isActive: start <= now && now <= end,
    isUpcoming: now < start,
    confirmed: row.confirmation !== null || row.status === 'Confirmed',
    confirmedAt: toIso(row.confirmation),
    techBagRequired: row.tech_bag_required ?? false,
    requiresWrapUp: row.requires_wrap_up ?? false,
    wrapUpCompleted: row.wrap_up_completed ?? false,
    wrapUpNotes: row.wrap_up_notes,
    wrapUpReleasedBy: row.wrap_up_released_by,
    wrapUpSubmittedAt: toIso(row.wrap_up_submitted_at) ?? null,
    tradeRequested: row.trade_requested ?? false,
  };
}

function fieldsOfContext(
  { event, facility, unit, timesheetId, eventContact, isIncomplete }: ShiftContext,
  { timesheets }: ShiftRow,
) {
  const venue = event?.venues;
  const { address, latitude, longitude } = resolveVenueLocation(venue);
  return {
    eventName: event?.event_name ?? 'Unknown Event',
    facilityName: facility?.facility_name ?? '',
    unitName: unit?.unit_id_searchable ?? undefined,
    locationHint: address || venue?.name || null,
    eventReportingInstructions: event?.notes ?? null,
    eventNotes: event?.event_notes ?? null,
    venueName: venue?.name || undefined,
    venueId: event?.venue ?? undefined,
    latitude,
    longitude,
    address: address || undefined,
    venueNotes: trimmed(venue?.notes),
    venuePocName: trimmed(venue?.main_poc_name),
    venuePocPhone: trimmed(venue?.main_poc_phone),
    eventPocName: eventContact?.name ?? null,
    eventPocPhone: eventContact?.phone ?? null,
    timesheetId: timesheetId ?? timesheets?.at(-1),
    timeZone: zoneOfEvent(event, venue),
    eventConfirmationWindowHours: event?.confirmation_window_hours ?? undefined,
    isIncomplete,
  };
}

export function progressOf(row: Partial<Pick<ShiftRow, 'clock_in' | 'clock_out' | 'enroute'>>): ShiftStatus {
  if (row.clock_out) return 'checked_out';
  if (row.clock_in) return 'checked_in';
  return row.enroute ? 'in_route' : 'not_checked_in';
}

export function toIso(value: string | null): string | undefined {
  return value ? new Date(value).toISOString() : undefined;
}

function trimmed(value: string | null | undefined): string | null {
  return value?.trim() || null;
}
