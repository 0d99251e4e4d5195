import type { Database } from '@sentrova/api';

import { getDataClient } from '@/services/supabaseData';

import { toIso } from '../shifts/shift';

/** Identical openings that providers answer as one. */
export interface OpenShift {
  /** The pool's key, the same as `groupKey`. Lists identify the pool by it. */
  shiftId: string;
  groupKey: string;
  /** The row id and the legacy id of the shift that stands for the pool. */
  shiftUuid: string;
  shiftBubbleId: string;
  /** The row ids of all its shifts. */
  poolShiftIds: string[];
  openingsTotal: number;
  interestedCount: number;
  requestCount: number;
  eventId: string;
  eventName: string;
  facilityName: string;
  venueName?: string;
  venueAddress: string | null;
  venueState?: string;
  timeZone: string | null;
  shiftType: string;
  startDate: string;
  endDate: string;
  requiredRoles: string[];
  locationHint?: string;
  notes?: string;
  techBagRequired: boolean;
  unitIdentifier?: string;
  userHasRequested: boolean;
  userRequestId?: string;
}

/** The next page begins after this pool. */
export interface OpenShiftsCursor {
  shiftStartDate: string;
  groupKey: string;
}

const PAGE_SIZE = 100;

/** The open shifts that the provider may answer, the earliest first. */
export async function fetchOpenShiftsPage(
  cursor: OpenShiftsCursor | null = null,
  limit = PAGE_SIZE,
): Promise<{ shifts: OpenShift[]; nextCursor: OpenShiftsCursor | null }> {
  const { data } = await getDataClient()
    .rpc('open_shifts_for_user', {
      p_lim: limit,
      p_after_start_date: cursor?.shiftStartDate,
      p_after_group_key: cursor?.groupKey,
    })
    .throwOnError();
  const last = data.length === limit ? data.at(-1) : undefined;
  return {
    shifts: data.flatMap((row) => mapOpenShiftRow(row) ?? []),
    nextCursor: last ? { shiftStartDate: last.shift_start_date, groupKey: last.group_key } : null,
  };
}

type OpenShiftRow = Database['public']['Functions']['open_shifts_for_user']['Returns'][number];

/** Null for a pool without times. */
export function mapOpenShiftRow(row: OpenShiftRow): OpenShift | null {
  const startDate = toIso(row.shift_start_date);
  const endDate = toIso(row.shift_end_date);
  if (!startDate || !endDate) {
    console.warn('[ShiftTrades] Skipping group with invalid dates:', row.group_key);
    return null;
  }
  const interestedCount = row.interested_count ?? 0;
  return {
    shiftId: row.group_key,
    groupKey: row.group_key,
    shiftUuid: row.representative_id,
    shiftBubbleId: row.representative_bubble_id,
    poolShiftIds: row.pool_shift_ids ?? [row.representative_id],
    openingsTotal: row.openings_total ?? 1,
    interestedCount,
    requestCount: interestedCount,
    eventId: row.event ?? '',
    eventName: row.event_name ?? 'Unknown Event',
    facilityName: row.facility_name ?? '',
    venueName: row.venue_name ?? undefined,
    venueAddress: row.venue_address ?? null,
    venueState: row.venue_state ?? undefined,
    timeZone: row.event_time_zone ?? null,
    shiftType: row.type ?? '',
    startDate,
    endDate,
    requiredRoles: row.type_requirements ?? [],
    locationHint: row.location_hint ?? undefined,
    notes: row.notes ?? undefined,
    techBagRequired: row.tech_bag_required === true,
    unitIdentifier: row.unit_identifier ?? undefined,
    userHasRequested: false,
  };
}
