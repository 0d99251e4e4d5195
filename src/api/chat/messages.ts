import type { AccountId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';
import { followLive } from '@/services/data/live';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { triggerMessagePushNotification } from '@/services/push/messagePush';
import { getDataClient } from '@/services/supabaseData';

import { mapMessage, MESSAGE, selectMessages } from './messageRows';
import type { ChatMessage, SendOptions } from './types';

/** How many messages are loaded at once. */
export const PAGE = 50;

/** A thread's newest messages, the newest first. With `before`, only messages from before that time. */
export async function listMessages(threadId: string, before?: string): Promise<ChatMessage[]> {
  let query = selectMessages().eq('thread_id', threadId);
  if (before) query = query.lt('created_at', before);
  const { data } = await query.order('created_at', { ascending: false }).limit(PAGE).throwOnError();
  return data.map((row) => mapMessage(row));
}

/** All answers to a message, the oldest first. */
export async function listReplies(parentMessageId: string): Promise<ChatMessage[]> {
  const { data } = await selectMessages()
    .eq('reply_to_id', parentMessageId)
    .order('created_at')
    .throwOnError();
  return data.map((row) => mapMessage(row, 'Unknown'));
}

/** Null if the message was deleted, or the user may not see it. */
export async function fetchMessageById(messageId: string): Promise<ChatMessage | null> {
  const message = await findMessage(messageId);
  return message?.isDeleted ? null : message;
}

/** Gives a deleted message too, without what it said. */
export async function findMessage(messageId: string): Promise<ChatMessage | null> {
  const { data } = await selectMessages().eq('id', messageId).maybeSingle().throwOnError();
  return data && mapMessage(data);
}

/** Reports new messages of a thread until the returned function is called. */
export function subscribeToMessages(threadId: string, onMessage: (message: ChatMessage) => void): () => void {
  const follower = followLive({
    name: `thread-${threadId}`,
    feeds: [{ table: 'messages', event: 'INSERT', filter: `thread_id=eq.${threadId}` }],
    onEvent({ row }) {
      fetchMessageById(String(row?.id))
        .then((message) => message && onMessage(message))
        .catch((error) => console.warn('[Chat] Failed to fetch message in realtime:', messageOf(error)));
    },
  });
  return follower.stop;
}

/**
 * Sends a message under the id that the phone has made for it. If it is sent twice, it is stored and announced once, and
 * both calls return the stored message.
 */
export async function sendMessage(
  senderId: AccountId,
  threadId: string,
  text: string,
  { id, replyToId, ...audience }: SendOptions & { id: string },
): Promise<ChatMessage> {
  const row = {
    id,
    thread_id: threadId,
    sender_id: senderId,
    text,
    ...(replyToId && { reply_to_id: replyToId }),
  };
  const inserted = await getDataClient()
    .from('messages')
    .upsert(row, { onConflict: 'id', ignoreDuplicates: true })
    .select(MESSAGE)
    .maybeSingle()
    .throwOnError();
  const stored = inserted.data ?? (await selectMessages().eq('id', id).single().throwOnError()).data;
  const message = mapMessage(stored, 'Someone');
  void triggerMessagePushNotification({
    messageId: id,
    threadId,
    senderId,
    senderName: message.senderName,
    messageText: text,
    replyToId,
    ...audience,
  });
  return message;
}

/** What the message was before stays in its history. */
export async function updateMessage(messageId: string, text: string): Promise<void> {
  const edited_at = new Date().toISOString();
  await sendAgainIfLost(() => changeMessage(messageId, { text, edited_at }));
}

export async function deleteMessage(messageId: string): Promise<void> {
  await changeMessage(messageId, { is_deleted: true, deleted_at: new Date().toISOString() });
}

/** Fails for somebody else's message, since users can change only their own. */
async function changeMessage(messageId: string, changes: object): Promise<void> {
  await getDataClient()
    .from('messages')
    .update(changes)
    .eq('id', messageId)
    .select('id')
    .single()
    .throwOnError();
}
