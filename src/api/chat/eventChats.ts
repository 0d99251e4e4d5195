import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import { getDataClient } from '@/services/supabaseData';

import { newThread } from './channels';
import type { ChatThread, EventChatMode, EventChatSummary, EventChatSyncResult } from './types';

export interface NewEventChat {
  /** A UUID made once by the form, so that a repeated request makes one chat. */
  id?: string;
  name: string;
  /** The event's hosted id. */
  eventId: string;
  chatMode: EventChatMode;
  memberIds?: AccountId[];
}

/** Creates a chat for an event. If it is for all staff, the server adds them. */
export async function createEventChat(chat: NewEventChat): Promise<ChatThread> {
  const { id = randomUuid(), name, eventId, chatMode, memberIds = [] } = chat;
  await getDataClient()
    .rpc('create_thread', {
      p_thread_id: id,
      p_type: 'event',
      p_name: name,
      p_event_id: eventId,
      p_channel_type: chatMode,
      p_member_ids: memberIds,
    })
    .throwOnError();
  return newThread({ id, name, type: 'events', channelType: chatMode });
}

/**
 * Adds and removes members of an event's chats for all staff, to match who works there now. This follows a change of the
 * staff that has already been made, so a failure is only logged: the next change corrects the members, too.
 */
export async function syncEventChatMembers(eventId: string): Promise<EventChatSyncResult> {
  const nothing = { syncedThreads: 0, membersAdded: 0, membersRemoved: 0 };
  if (!eventId) return nothing;
  const { data, error } = await getDataClient().rpc('sync_event_chat_members', { p_event_id: eventId });
  if (error) console.warn('[Chat] Failed to sync event chat members:', messageOf(error));
  const result = data?.[0];
  if (!result) return nothing;
  return {
    syncedThreads: result.synced_threads ?? 0,
    membersAdded: result.members_added ?? 0,
    membersRemoved: result.members_removed ?? 0,
  };
}

/** The chats of an event in which the user is, the latest activity first. */
export async function fetchEventChats(eventId: string): Promise<EventChatSummary[]> {
  const { data } = await getDataClient()
    .from('event_chat_config')
    .select(
      `chat_mode, thread:threads!event_chat_config_thread_id_fkey!inner (id, name, updated_at,
        thread_members!thread_members_thread_id_fkey (count),
        messages!messages_thread_id_fkey (text, created_at))`,
    )
    .eq('event_id', eventId)
    .eq('thread.is_archived', false)
    .eq('thread.messages.is_deleted', false)
    .order('created_at', { referencedTable: 'thread.messages', ascending: false })
    .limit(1, { referencedTable: 'thread.messages' })
    .throwOnError();
  return data
    .map(({ chat_mode, thread }) => ({
      threadId: thread.id,
      name: thread.name || 'Event Chat',
      chatMode: chat_mode as EventChatMode,
      memberCount: thread.thread_members[0]?.count ?? 0,
      lastMessageText: thread.messages[0]?.text ?? '',
      lastMessageAt: thread.messages[0]?.created_at ?? thread.updated_at,
    }))
    .sort((one, other) => Date.parse(other.lastMessageAt) - Date.parse(one.lastMessageAt));
}
