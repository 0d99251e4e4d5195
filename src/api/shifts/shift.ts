import type { Database } from '@sentrova/api';

import type { LegacyUserId } from '@/lib/ids';
import { instantOf } from '@/lib/time/instants';
import { resolveVenueLocation } from '@/lib/places/venueAddress';
import { serverTime } from '@/services/serverClock';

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
  /** The unit's call sign. */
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
  /** `isActive` and `isUpcoming` as they were when the shift was read. */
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
  /** The expected arrival, known only on the phone that announced it. */
  eta?: string;
  etaMinutes?: number;
}

export const needsWrapUp = (shift: Shift) => shift.requiresWrapUp && !shift.wrapUpCompleted;

export type ShiftRow = Database['public']['Views']['whole_shifts']['Row'];

export function mapSupabaseShift(row: ShiftRow): Shift {
  const now = serverTime();
  const start = instantOf(row.shift_start_date);
  const end = instantOf(row.shift_end_date);
  const { address, latitude, longitude } = resolveVenueLocation(row);
  return {
    shiftId: row.bubble_id ?? '',
    rowId: row.id ?? undefined,
    eventId: row.event ?? undefined,
    eventName: row.event_name ?? 'Unknown Event',
    facilityId: row.assigned_facility ?? undefined,
    facilityName: row.facility_name ?? '',
    unitId: row.assigned_unit || undefined,
    unitName: row.unit_name ?? undefined,
    shiftType: row.type ?? '',
    startDate: toIso(row.shift_start_date) ?? '',
    endDate: toIso(row.shift_end_date) ?? '',
    locationHint: address || row.venue_name || null,
    notes: row.shift_notes || undefined,
    eventReportingInstructions: row.event_instructions,
    eventNotes: row.event_notes,
    bubbleStatus: row.status ?? undefined,
    providerId: row.provider ?? undefined,
    status: progressOf(row),
    clockInTime: toIso(row.clock_in),
    clockOutTime: toIso(row.clock_out),
    enrouteTime: toIso(row.enroute),
    inRoute: row.enroute !== null,
    lastExtendedAt: toIso(row.last_extended_at),
    isActive: start <= now && now <= end,
    isUpcoming: now < start,
    venueName: row.venue_name || undefined,
    venueId: row.venue ?? undefined,
    latitude,
    longitude,
    address: address || undefined,
    venueNotes: trimmed(row.venue_notes),
    venuePocName: trimmed(row.main_poc_name),
    venuePocPhone: trimmed(row.main_poc_phone),
    eventPocName: trimmed(row.event_poc_name),
    eventPocPhone: trimmed(row.event_poc_phone),
    timesheetId: row.timesheet_id ?? undefined,
    confirmed: row.confirmation !== null || row.status === 'Confirmed',
    confirmedAt: toIso(row.confirmation),
    techBagRequired: row.tech_bag_required ?? false,
    requiresWrapUp: row.requires_wrap_up ?? false,
    wrapUpCompleted: row.wrap_up_completed ?? false,
    wrapUpNotes: row.wrap_up_notes,
    wrapUpReleasedBy: row.wrap_up_released_by,
    wrapUpSubmittedAt: toIso(row.wrap_up_submitted_at) ?? null,
    tradeRequested: row.trade_requested ?? false,
    timeZone: row.time_zone,
    eventConfirmationWindowHours: row.confirmation_window_hours ?? undefined,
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

function trimmed(value: string | null): string | null {
  return value?.trim() || null;
}
