import type { Database } from '@sentrova/api';

import { allRows } from '@/services/data/allRows';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { changed, type Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';
import type { UserProfile } from '@/api/userProfile';
import { countOf } from '@/lib/text/countOf';

export type StateDateStatus = Database['public']['Functions']['get_all_state_statuses']['Returns'][number];

export interface DateCapacity {
  blockedStates: string[];
  fillingUpStates: string[];
}

/** As stored, with the names of who blocked and who removed it. */
export interface DateBlock {
  id: string;
  date: string;
  /** Two letters; null for all states. */
  state: string | null;
  closure_type: string;
  reason: string | null;
  blocked_by: string | null;
  created_at: string;
  removed_at: string | null;
  removed_by: string | null;
  blocked_by_name: string | null;
  removed_by_name: string | null;
}

/** Whether the user may see how full the states are, and close them. */
export function mayPlanCapacity(
  profile: Pick<UserProfile, 'homeDivision' | 'scheduling' | 'levelNumber'> | null,
): boolean {
  return profile?.homeDivision === 'Halvoric' && (profile.scheduling || profile.levelNumber >= 4);
}

/** How full the states are, by days such as "2026-07-04". Days without restrictions are missing. */
export const stateCapacity = (from: string, to: string): Read<Record<string, DateCapacity>> => ({
  name: ['date-blocks', 'capacity', from, to],
  load: async () => groupStatusesByDate(await fetchAllStateStatuses(from, to)),
  follows: [{ table: 'blocked_dates' }],
});

export function fetchAllStateStatuses(from: string, to: string): Promise<StateDateStatus[]> {
  return allRows((first, last) =>
    getDataClient()
      .rpc('get_all_state_statuses', { p_from: from, p_to: to })
      .range(first, last)
      .throwOnError(),
  );
}

export function groupStatusesByDate(statuses: readonly StateDateStatus[]): Record<string, DateCapacity> {
  const days: Record<string, DateCapacity> = {};
  for (const { date, state_abbr, status } of statuses) {
    const day = (days[date] ??= { blockedStates: [], fillingUpStates: [] });
    (status === 'blocked' ? day.blockedStates : day.fillingUpStates).push(state_abbr);
  }
  return days;
}

/** The newest first, removed ones too. */
export const dateBlocks = (date: string): Read<DateBlock[]> => ({
  name: ['date-blocks', 'day', date],
  load: () => fetchBlocksForDate(date),
  follows: [{ table: 'blocked_dates', filter: `date=eq.${date}` }],
});

export async function fetchBlocksForDate(date: string): Promise<DateBlock[]> {
  const { data: blocks } = await getDataClient()
    .from('blocked_dates')
    .select('id, date, state, closure_type, reason, blocked_by, created_at, removed_at, removed_by')
    .eq('date', date)
    .order('created_at', { ascending: false })
    .throwOnError();
  const people = [...new Set(blocks.flatMap((block) => [block.blocked_by, block.removed_by]))];
  const names = await namesOf(people.filter((id) => id !== null));
  return blocks.map((block) => ({
    ...block,
    blocked_by_name: names.get(block.blocked_by) ?? null,
    removed_by_name: names.get(block.removed_by) ?? null,
  }));
}

/** The names of these accounts. Blocks are shown without names if these can't be read. */
async function namesOf(accountIds: string[]): Promise<Map<string | null, string>> {
  if (accountIds.length === 0) return new Map();
  const { data } = await getDataClient()
    .from('users')
    .select('auth_user_id, first_name, last_name')
    .in('auth_user_id', accountIds);
  return new Map(
    (data ?? []).flatMap(({ auth_user_id, first_name, last_name }) => {
      const name = [first_name, last_name].filter(Boolean).join(' ');
      return name ? [[auth_user_id, name]] : [];
    }),
  );
}

/** Closes all of these states or none. Fails with the code "23505" if another request has closed one of them already. */
export async function blockDateStates({
  date,
  stateAbbrs,
  reason,
}: {
  date: string;
  stateAbbrs: readonly string[];
  reason: string | null;
}): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .from('blocked_dates')
      .insert(stateAbbrs.map((state) => ({ date, state, closure_type: 'hard', reason })))
      .throwOnError(),
  );
  changed('date-blocks');
}

/** Opens the day again. The block stays in the history. */
export async function unblockDateById(id: string): Promise<void> {
  await sendAgainIfLost(() =>
    getDataClient()
      .from('blocked_dates')
      .update({ removed_at: new Date().toISOString() })
      .eq('id', id)
      .throwOnError(),
  );
  changed('date-blocks');
}

/** How many states are named, or get a dot, at most. */
export const SHOWN_STATES = 3;

export function buildCapacitySummary(capacity: DateCapacity | undefined): string {
  const { blockedStates = [], fillingUpStates = [] } = capacity ?? {};
  const some = (states: string[]) =>
    states.slice(0, SHOWN_STATES).join(', ') + (states.length > SHOWN_STATES ? '…' : '');
  const parts = [
    blockedStates.length > 0 && `${countOf(blockedStates.length, 'state')} blocked (${some(blockedStates)})`,
    fillingUpStates.length > 0 && `Filling up: ${some(fillingUpStates)}`,
  ];
  return parts.filter(Boolean).join(' · ') || 'No restrictions on this date';
}

/** In the order of the states' full names. */
export const BLOCKABLE_STATES =
  'AL AK AZ AR CA CO CT DE DC FL GA HI ID IL IN IA KS KY LA ME MD MA MI MN MS MO MT NE NV NH NJ NM NY NC ND OH OK OR PA RI SC SD TN TX UT VT VA WA WV WI WY'.split(
    ' ',
  );
