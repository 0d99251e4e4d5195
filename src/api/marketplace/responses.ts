import { getDataClient } from '@/services/supabaseData';

export type ResponseState = 'interested' | 'not_interested' | 'not_available';

export type ResponseShiftStatus = 'pending' | 'filled' | 'past' | 'withdrawn' | 'canceled';

export type AdminOutcome = 'approved' | 'declined_by_scheduler' | 'auto_rejected_for_conflict';

/** What the provider answered to an open shift, or to several alike, and what became of it. */
export interface ShiftResponse {
  id: string;
  /** The shift's row id. */
  shiftId: string;
  shiftBubbleId: string;
  state: ResponseState;
  /** If the answer doesn't count for now: why. */
  reason: string | null;
  createdAt: string;
  updatedAt: string;
  eventBubbleId: string | null;
  eventName: string | null;
  venueName: string | null;
  startDate: string | null;
  endDate: string | null;
  eventTimeZone: string | null;
  shiftStatus: ResponseShiftStatus;
  filledByCurrentUser: boolean;
  adminOutcome: AdminOutcome | null;
  adminOutcomeAt: string | null;
  /** The row ids of all shifts that this answer stands for. */
  poolShiftIds: string[];
  poolSize: number;
}

const MAX_LINES = 100;

/** The last changed first. */
export async function fetchMyShiftInterests(limit = MAX_LINES): Promise<ShiftResponse[]> {
  const { data } = await getDataClient().rpc('my_shift_responses', { p_lim: limit }).throwOnError();
  return data.map((row) => ({
    id: row.id,
    shiftId: row.shift_id,
    shiftBubbleId: row.shift_bubble_id,
    state: row.state as ResponseState,
    reason: row.reason,
    createdAt: row.created_at,
    updatedAt: row.updated_at,
    eventBubbleId: row.event,
    eventName: row.event_name,
    venueName: row.venue_name,
    startDate: row.shift_start_date,
    endDate: row.shift_end_date,
    eventTimeZone: row.time_zone,
    shiftStatus: row.shift_status as ResponseShiftStatus,
    filledByCurrentUser: row.filled_by_me,
    adminOutcome: row.admin_outcome as AdminOutcome | null,
    adminOutcomeAt: row.admin_outcome_at,
    poolShiftIds: row.pool_shift_ids,
    poolSize: row.pool_size,
  }));
}

export type ResponseOutcome = 'cancelled' | 'selected' | 'not_selected' | 'waiting';

export function responseOutcome({
  shiftStatus,
  adminOutcome,
  filledByCurrentUser,
}: Pick<ShiftResponse, 'shiftStatus' | 'adminOutcome' | 'filledByCurrentUser'>): ResponseOutcome {
  if (shiftStatus === 'canceled') return 'cancelled';
  if (adminOutcome === 'approved' || filledByCurrentUser) return 'selected';
  if (adminOutcome || shiftStatus !== 'pending') return 'not_selected';
  return 'waiting';
}
