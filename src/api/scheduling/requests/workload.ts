import type { Database } from '@sentrova/api';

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

type Row = Database['public']['Functions']['workload_around']['Returns'][number];

const toStats = (row: Row, { startDate, endDate }: Span): RequesterStats => ({
  weeklyAssignedHours: row.weekly_assigned_hours,
  weeklyTotalHours: row.weekly_total_hours,
  weeklyShiftCount: row.weekly_shift_count,
  downtimeBeforeHours: hoursBetween(row.last_shift_end, startDate),
  downtimeAfterHours: hoursBetween(endDate, row.next_shift_start),
});

/** By the legacy ids of the people, of whom unknown ones are missing. */
export async function getRequesterStatsBatch(
  userBubbleIds: string[],
  span: Span,
): Promise<Map<string, RequesterStats>> {
  return (await workloadAround([{ key: 'one', userBubbleIds, ...span }])).get('one') ?? new Map();
}

export interface Decision extends Span {
  /** What the figures are found by. */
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

/** To a tenth of an hour. Null where one doesn't come after the other. */
export function hoursBetween(earlier: string | null, later: string | null): number | null {
  const length = Date.parse(later ?? '') - Date.parse(earlier ?? '');
  return length > 0 ? Math.round((length / HOUR_MS) * 10) / 10 : null;
}
