/*
 * Finds what became of shifts' hours from a mixed list of hosted and legacy ids. The list is split
 * by the form of the id, each part is looked up in its own column at the same time, and the rows
 * are mapped into one map. Ids that match no row are missing from it, and if either query fails,
 * the whole call does.
 */
import type { QueryData } from '@supabase/supabase-js';

import { isAuthUuid } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

/** What became of the hours of a shift. */
export interface ShiftTimesheetSummary {
  /**
   * The legacy id where the row has one, even if it was asked for by its hosted id. Match by the
   * map's key instead.
   */
  timesheetId: string;
  shiftId: string;
  providerId: string;
  /**
   * The start of 1970 if the row has no readable start.
   */
  clockInTime: string;
  clockOutTime?: string;
  eventId: string;
  status: string;
  notes?: string;
  /** Never set: the table has no such column. */
  approvedHours?: number;
  reviewerId?: string;
  reviewDate?: string;
}

const selectSummaries = () =>
  getDataClient()
    .from('timesheets')
    .select(
      `id, bubble_id, source_shift, contractor, time_start, time_end, linked_event, status, notes, approver,
      approval_date_time`,
    );

type SummaryRow = QueryData<ReturnType<typeof selectSummaries>>[number];

/** Summaries by the id under which a shift names its timesheet: the hosted one, or in older shifts the legacy one. */
export async function getTimesheetSummaries(ids: string[]): Promise<Map<string, ShiftTimesheetSummary>> {
  const hosted = ids.filter((id) => isAuthUuid(id));
  // Empty ids are dropped here, as no row should be sought under them.
  const legacy = ids.filter((id) => id && !isAuthUuid(id));
  // A part without ids costs no request.
  const [byId, byLegacyId] = await Promise.all([
    hosted.length > 0 ? selectSummaries().in('id', hosted).throwOnError() : { data: [] },
    legacy.length > 0 ? selectSummaries().in('bubble_id', legacy).throwOnError() : { data: [] },
  ]);
  return new Map([
    ...byId.data.map((row) => [row.id, mapSummary(row)] as const),
    ...byLegacyId.data.map((row) => [row.bubble_id!, mapSummary(row)] as const),
  ]);
}

function mapSummary(row: SummaryRow): ShiftTimesheetSummary {
  return {
    timesheetId: row.bubble_id || row.id,
    shiftId: row.source_shift ?? '',
    providerId: row.contractor ?? '',
    clockInTime: toIso(row.time_start) ?? new Date(0).toISOString(),
    clockOutTime: toIso(row.time_end),
    eventId: row.linked_event ?? '',
    status: row.status || 'Pending',
    notes: row.notes ?? undefined,
    reviewerId: row.approver ?? undefined,
    reviewDate: toIso(row.approval_date_time),
  };
}

/**
 * `Date.parse` gives NaN for an empty text, so null and unreadable times both become undefined
 * instead of making `toISOString` throw.
 */
function toIso(text: string | null): string | undefined {
  const instant = Date.parse(text ?? '');
  return Number.isNaN(instant) ? undefined : new Date(instant).toISOString();
}
