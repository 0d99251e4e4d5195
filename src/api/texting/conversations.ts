import type { PagedRead } from '@/services/data/reads';
import { getDataClient } from '@/services/supabaseData';

import { TEXT_FEEDS, TEXTS } from './channels';
import { toContact, type ContactRow, type SmsContact } from './contacts';

export type ConversationFilter = 'all' | 'unresolved' | 'snoozed';

/** The texts between a channel's team and one phone outside. */
export interface SmsConversation {
  phoneNumber: string;
  /** Null for a number that nobody knows. */
  contact: SmsContact | null;
  lastMessage: string;
  lastMessageAt: string;
  lastMessageHasMedia: boolean;
  direction: 'inbound' | 'outbound';
  messageCount: number;
  /** Whether the phone's owner waits for an answer. */
  hasUnreplied: boolean;
  /** How many texts the signed-in user hasn't read since the team's last answer. */
  unreadCount: number;
  resolvedAt: string | null;
  snoozedUntil: string | null;
}

const PAGE = 100;

/** Newest first. */
export const smsConversations = (
  tag: string,
  filter: ConversationFilter = 'all',
  search = '',
): PagedRead<SmsConversation> => ({
  name: [TEXTS, 'conversations', tag, filter, search],
  follows: TEXT_FEEDS,
  async loadPage(before) {
    const rows = await fetchConversations(tag, { filter, search, before });
    return { rows, next: rows.length === PAGE ? rows.at(-1)!.lastMessageAt : null };
  },
});

interface Wanted {
  filter?: ConversationFilter;
  search?: string;
  /** Only conversations whose last text came before this time. */
  before?: string | null;
}

export async function fetchConversations(tag: string, wanted: Wanted = {}): Promise<SmsConversation[]> {
  const { data } = await getDataClient()
    .rpc('get_sms_conversations', {
      p_channel_tag: tag,
      p_filter: wanted.filter,
      p_search: wanted.search,
      p_before: wanted.before ?? undefined,
      p_limit: PAGE,
    })
    .throwOnError();
  return data.map((row) => ({
    phoneNumber: row.phone_number,
    contact: row.contact ? toContact(row.contact as unknown as ContactRow) : null,
    lastMessage: row.last_message,
    lastMessageAt: row.last_message_at,
    lastMessageHasMedia: row.last_message_has_media,
    direction: row.direction as SmsConversation['direction'],
    messageCount: row.message_count,
    hasUnreplied: row.has_unreplied,
    unreadCount: row.unread_count,
    resolvedAt: row.resolved_at,
    snoozedUntil: row.snoozed_until,
  }));
}
