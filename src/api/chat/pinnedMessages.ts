/*
 * Pins and unpins messages and lists a thread's pins, all through database functions called with
 * `rpc`. The two changes go through `sendAgainIfLost`, while the list is requested directly.
 */
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

import type { PinnedMessage } from './types';

export async function pinMessage(threadId: string, messageId: string): Promise<void> {
  const pin = { p_thread_id: threadId, p_message_id: messageId };
  // The request is built inside the callback, so each call of the callback makes a new one.
  await sendAgainIfLost(() => getDataClient().rpc('pin_message', pin).throwOnError());
}

export async function unpinMessage(threadId: string, messageId: string): Promise<void> {
  const pin = { p_thread_id: threadId, p_message_id: messageId };
  await sendAgainIfLost(() => getDataClient().rpc('unpin_message', pin).throwOnError());
}

/** A thread's pinned messages, the last pinned one first. */
export async function getPinnedMessages(threadId: string): Promise<PinnedMessage[]> {
  const { data } = await getDataClient().rpc('get_pinned_messages', { p_thread_id: threadId }).throwOnError();
  // `||` replaces an empty name as well as null, while `??` replaces only a missing value and
  // keeps an empty text.
  return data.map((row) => ({
    pinId: row.pin_id,
    messageId: row.message_id,
    messageText: row.message_text ?? '',
    senderName: row.sender_name || 'Unknown',
    pinnedByName: row.pinned_by_name || 'Unknown',
    pinnedAt: row.pinned_at ?? '',
    messageCreatedAt: row.message_created_at ?? '',
  }));
}
