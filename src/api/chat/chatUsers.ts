import type { Database } from '@sentrova/api';

import type { AccountId, LegacyUserId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import type { ChatUserSummary } from './types';

export type { ChatUserSummary };

export async function searchChatUsers(query = '', limit = 20, minLevel = 1): Promise<ChatUserSummary[]> {
  const { data, error } = await getDataClient().rpc('search_chat_users', {
    p_query: query,
    p_limit: limit,
    p_min_level: minLevel,
  });
  if (error) throw error;
  return data.map((row) => ({
    id: row.id,
    bubbleUserId: row.bubble_user_id ?? '',
    displayName: row.display_name || 'Unknown',
    avatarUrl: row.avatar_url ?? undefined,
    userLevel: row.user_level ?? 1,
  }));
}

export async function getChatUserByBubbleId(
  legacyUserId: LegacyUserId,
): Promise<{ id: AccountId; displayName: string } | null> {
  const { data } = await getDataClient()
    .from('chat_users')
    .select('id, display_name')
    .eq('bubble_user_id', legacyUserId)
    .maybeSingle()
    .throwOnError();
  return data && { id: data.id, displayName: data.display_name || 'Unknown' };
}

export async function resolveDisplayNames(legacyUserIds: LegacyUserId[]): Promise<Map<LegacyUserId, string>> {
  if (legacyUserIds.length === 0) return new Map();
  const { data } = await getDataClient()
    .from('chat_users')
    .select('bubble_user_id, display_name')
    .in('bubble_user_id', legacyUserIds)
    .throwOnError();
  return new Map(data.map((row) => [row.bubble_user_id!, row.display_name || 'Unknown']));
}

/** People without a name are missing. */
export async function fetchChatUserNames(userIds: AccountId[]): Promise<Map<AccountId, string>> {
  if (userIds.length === 0) return new Map();
  const { data } = await getDataClient()
    .from('chat_users')
    .select('id, display_name')
    .in('id', userIds)
    .throwOnError();
  return new Map(data.flatMap(({ id, display_name }) => (display_name ? [[id, display_name]] : [])));
}

/** The user's level, which decides what they may do in the chat. */
export async function getCurrentUserLevel(userId: AccountId): Promise<number> {
  const { data } = await getDataClient()
    .from('chat_users')
    .select('user_level')
    .eq('id', userId)
    .maybeSingle()
    .throwOnError();
  return data?.user_level ?? 1;
}

type ChatUserRow = Database['public']['Tables']['chat_users']['Row'];

export interface ChatUserAttributes {
  displayName?: string;
  avatarUrl?: string;
  role?: string;
  homeStateId?: string;
  venueFavorites?: ChatUserRow['venue_favorites'];
  userLevel?: number;
}

/** Updates a person's entry in the chat's directory, as far as the server allows it. A failure is only logged. */
export async function syncChatUserAttributes(userId: string, attributes: ChatUserAttributes): Promise<void> {
  const updates = {
    display_name: attributes.displayName,
    avatar_url: attributes.avatarUrl,
    role: attributes.role,
    home_state_id: attributes.homeStateId,
    venue_favorites: attributes.venueFavorites,
    user_level: attributes.userLevel,
  };
  const given = Object.entries(updates).flatMap(([column, value]) => (value === undefined ? [] : [column]));
  if (given.length === 0) return;
  const { error } = await getDataClient().from('chat_users').update(updates).eq('id', userId);
  if (error) console.error('[ChatAuth] Failed to sync user attributes:', error.message);
  else console.log('[ChatAuth] Synced chat user attributes:', given.join(', '));
}
