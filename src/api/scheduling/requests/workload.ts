import { getDataClient } from '@/services/supabaseData';

/** What somebody works around a shift that they may get. */
export interface RequesterStats {
  /** In the week of the shift. The total also counts what they are meant for in drafts. */
  weeklyAssignedHours: number;
  weeklyTotalHours: number;
  weeklyShiftCount: number;
  /** Between their shift before and this one, and between this one and the next. */
  downtimeBeforeHours: number | null;
  downtimeAfterHours: number | null;
}

interface Span {
  startDate: string;
  endDate: string;
}

const HOUR_MS = 3_600_000;

/** By the legacy ids of the people, of whom unknown ones are missing. */
export async function fetchWorkload(
  userBubbleIds: string[],
  { startDate, endDate }: Span,
): Promise<Map<string, RequesterStats>> {
  if (userBubbleIds.length === 0) return new Map();
  const { data } = await getDataClient()
    .rpc('user_shift_stats_live', {
      p_bubble_user_ids: userBubbleIds,
      p_week_anchor: startDate || undefined,
      p_shift_end: endDate || undefined,
    })
    .throwOnError();
  return new Map(
    data.map((row) => [
      row.bubble_user_id,
      {
        weeklyAssignedHours: row.weekly_assigned_hours,
        weeklyTotalHours: row.weekly_total_hours,
        weeklyShiftCount: row.weekly_shift_count,
        downtimeBeforeHours: hoursBetween(row.last_shift_end, startDate),
        downtimeAfterHours: hoursBetween(endDate, row.next_shift_start),
      },
    ]),
  );
}

/** To a tenth of an hour. Null where one doesn't come after the other. */
export function hoursBetween(earlier: string | null, later: string | null): number | null {
  const length = Date.parse(later ?? '') - Date.parse(earlier ?? '');
  return length > 0 ? Math.round((length / HOUR_MS) * 10) / 10 : null;
}
