import type { Database } from '@sentrova/api';

import { getDataClient } from '@/services/supabaseData';

/** What somebody works around a shift that they may get. */
export interface RequesterStats {
  /** Hours in the week of the shift. The total also counts drafts that are meant for this person. */
  weeklyAssignedHours: number;
  weeklyTotalHours: number;
  weeklyShiftCount: number;
  /** The hours between this person's last shift and this one, and between this one and their next. */
  downtimeBeforeHours: number | null;
  downtimeAfterHours: number | null;
}

interface Span {
  startDate: string;
  endDate: string;
}

const HOUR_MS = 3_600_000;

type Row = Database['public']['Functions']['workload_around']['Returns'][number];

const toStats = (row: Row, { startDate, endDate }: Span): RequesterStats => ({
  weeklyAssignedHours: row.weekly_assigned_hours,
  weeklyTotalHours: row.weekly_total_hours,
  weeklyShiftCount: row.weekly_shift_count,
  downtimeBeforeHours: hoursBetween(row.last_shift_end, startDate),
  downtimeAfterHours: hoursBetween(endDate, row.next_shift_start),
});

/** The figures by people's legacy ids. Unknown people are missing. */
export async function getRequesterStatsBatch(
  userBubbleIds: string[],
  span: Span,
): Promise<Map<string, RequesterStats>> {
  return (await workloadAround([{ key: 'one', userBubbleIds, ...span }])).get('one') ?? new Map();
}

export interface Decision extends Span {
  /** The key under which `workloadAround` returns the figures. */
  key: string;
  userBubbleIds: string[];
}

/** What people work around each of these times, in one request. */
export async function workloadAround(
  decisions: readonly Decision[],
): Promise<Map<string, Map<string, RequesterStats>>> {
  const asked = decisions.filter(({ userBubbleIds }) => userBubbleIds.some(Boolean));
  if (asked.length === 0) return new Map();
  const { data } = await getDataClient()
    .rpc('workload_around', {
      p_times: asked.map(({ key, userBubbleIds, startDate, endDate }) => ({
        key,
        users: userBubbleIds.filter(Boolean),
        starts: startDate || null,
        ends: endDate || null,
      })),
    })
    .throwOnError();
  return new Map(
    asked.map((span) => [
      span.key,
      new Map(
        data.flatMap((row) => (row.key === span.key ? [[row.bubble_user_id, toStats(row, span)]] : [])),
      ),
    ]),
  );
}

/** To a tenth of an hour. Null if `later` doesn't come after `earlier`. */
export function hoursBetween(earlier: string | null, later: string | null): number | null {
  const length = Date.parse(later ?? '') - Date.parse(earlier ?? '');
  return length > 0 ? Math.round((length / HOUR_MS) * 10) / 10 : null;
}
