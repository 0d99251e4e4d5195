import { getDataClient } from '@/services/supabaseData';

/** One thing that happened to a shift, or to a bid on it. */
export interface ShiftActivityRow {
  /** "activity_events" for a scheduler's changes, "lifecycle" for the shift's progress and its bids. */
  source: string;
  action: string;
  details: Record<string, unknown> | null;
  summary: string | null;
  at: string;
  actorDisplayName: string | null;
  actorRole: string | null;
}

const MAX_ROWS = 200;

/** The newest first. */
export async function fetchShiftActivityLog(shiftBubbleId: string): Promise<ShiftActivityRow[]> {
  const { data } = await getDataClient()
    .rpc('rpc_shift_activity_log', { p_shift_bubble_id: shiftBubbleId, p_limit: MAX_ROWS })
    .throwOnError();
  return data.map((row) => ({
    source: row.source,
    action: row.action,
    details: row.details as Record<string, unknown> | null,
    summary: row.summary,
    at: row.at,
    actorDisplayName: row.actor_display_name,
    actorRole: row.actor_role,
  }));
}
