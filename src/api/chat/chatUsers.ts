import type { Database } from '@sentrova/api';

import { getDataClient } from '../../services/supabaseData';

/** A colleague as search lists show them. */
export interface ChatUserSummary {
  /** The hosted auth user id. */
  id: string;
  /** The legacy user id; empty for somebody who has none. */
  bubbleUserId: string;
  displayName: string;
  avatarUrl?: string;
  userLevel: number;
}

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

type ChatUserRow = Database['public']['Tables']['chat_users']['Row'];

export interface ChatUserAttributes {
  displayName?: string;
  avatarUrl?: string;
  role?: string;
  homeStateId?: string;
  venueFavorites?: ChatUserRow['venue_favorites'];
  userLevel?: number;
}

/** Copies what is known of a person into their entry in the chat's directory. Never fails for a refusal. */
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
