import type { LegacyUserId } from '@/lib/ids';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import type { Read } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { addMemberToChartThread } from '../chat/chartThreads';

export interface CareTeamMember {
  bubbleUserId: LegacyUserId;
  /** "Unknown" for somebody without an account or a name. */
  fullName: string;
  role: string | null;
}

/** Puts somebody on the care team, and into its chat. The server logs it. */
export async function addToCareTeam(chartId: string, userId: LegacyUserId): Promise<true> {
  await sendAgainIfLost(() =>
    getDataClient().rpc('join_care_team', { p_chart_id: chartId, p_bubble_user_id: userId }).throwOnError(),
  );
  void addMemberToChartThread(chartId, userId);
  return true;
}

/** The members with these ids, in the same order. */
export async function fetchCareTeamMembers(userIds: LegacyUserId[]): Promise<CareTeamMember[]> {
  if (userIds.length === 0) return [];
  const { data } = await getDataClient()
    .from('chat_users')
    .select('bubble_user_id, full_name, role')
    .in('bubble_user_id', userIds)
    .throwOnError();
  const members = new Map(data.map((user) => [user.bubble_user_id, user]));
  return userIds.map((bubbleUserId) => {
    const user = members.get(bubbleUserId);
    return { bubbleUserId, fullName: user?.full_name ?? 'Unknown', role: user?.role ?? null };
  });
}

/** The people whose ids a chart lists as its care team. */
export const careTeam = (userIds: LegacyUserId[]): Read<CareTeamMember[]> => ({
  name: ['care-team', ...userIds],
  load: () => fetchCareTeamMembers(userIds),
  isKept: true,
});
