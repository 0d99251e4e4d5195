import type { AccountId } from '../../../lib/ids';
import { randomUuid } from '../../../lib/randomUuid';
import { messageOf } from '../../../lib/text/errorText';
import { inTurn } from '../../../services/device/turns';
import { sendMessage } from '../messages';
import { toggleReaction } from '../reactions';
import type {
  ChatMessage,
  MessageQuote,
  PendingAttachment,
  SendMessagePayload,
  SendOptions,
  ToggleReactionPayload,
} from '../types';

import { forgetFile, uploadKeptFile } from './deliver';
import { tellDelivery } from './deliveries';
import { flushChatOutbox } from './delivery';
import { keepMessages } from './messages';
import { enqueueOutboxOperation, forgetOperation, keepOperation } from './outbox';
import { initChatOfflineStorage, isStoreOf, openStore, waitingFiles } from './storage';

/** Who writes. Without a name their messages are shown as "You". */
export interface Writer {
  id: AccountId;
  firstName?: string;
}

export interface Draft extends Omit<SendOptions, 'replyToId'> {
  threadId: string;
  text: string;
  replyTo?: MessageQuote | null;
  attachments?: PendingAttachment[];
}

let lastPost: Promise<void> = Promise.resolve();

/**
 * Writes a message: gives it at once, to be shown, and sends it from the phone's outbox, now or when there is a network
 * again. `watchDeliveries` tells what becomes of it.
 */
export function postMessage(writer: Writer, draft: Draft): ChatMessage {
  const { threadId, text, replyTo = null, attachments = [], ...options } = draft;
  const message: ChatMessage = {
    id: randomUuid(),
    threadId,
    senderId: writer.id,
    senderName: writer.firstName || 'You',
    senderRole: null,
    senderAvatarUrl: null,
    senderLastSeenAt: null,
    text,
    createdDate: new Date().toISOString(),
    reactions: [],
    isEdited: false,
    isSystem: false,
    isDeleted: false,
    savedByUserIds: [],
    readByUserIds: [],
    editHistory: [],
    attachments: [],
    replyTo,
    replyCount: 0,
    localDeliveryStatus: 'sending',
  };
  const payload = { ...options, localMessageId: message.id, text, replyToId: replyTo?.id, attachments };
  inOrder(() => keepAndSend(writer.id, message, payload));
  return message;
}

/** Adds a reaction or takes it back, now or when there is a network again. */
export function postReaction(userId: AccountId, threadId: string, reaction: ToggleReactionPayload): void {
  const { messageId, emoji } = reaction;
  inOrder(async () => {
    await initChatOfflineStorage(userId);
    const isKept =
      isStoreOf(userId) &&
      (await enqueueOutboxOperation({
        id: `outbox_reaction_${messageId}_${emoji}_${Date.now()}`,
        opType: 'toggle_reaction',
        threadId,
        messageId,
        payload: reaction,
      }));
    if (isKept) void flushChatOutbox(userId).catch(() => {});
    else
      await toggleReaction(userId, { ...reaction, threadId }).catch(() =>
        tellDelivery({ kind: 'refusedReaction', threadId, reaction }),
      );
  });
}

/**
 * Takes back a message that is still only on this phone. False when the server has it already: then it must be deleted
 * there.
 */
export async function withdrawMessage({ id, threadId }: ChatMessage): Promise<boolean> {
  await lastPost;
  // Not while it is being sent.
  return inTurn('sentrova-chat-messages', async () => {
    const store = await openStore();
    const [waiting] =
      (await store?.read<{ id: string; payload: string }>(
        "SELECT id, payload FROM outbox_ops WHERE message_id = ? AND op_type = 'send_message'",
        id,
      )) ?? [];
    const [kept] =
      (await store?.read(
        "SELECT id FROM messages_local WHERE id = ? AND thread_id = ? AND local_status IN ('queued', 'failed')",
        ...[id, threadId],
      )) ?? [];
    if (!waiting && !kept) return false;
    await store?.write(forgetOperation(waiting?.id ?? ''), ['DELETE FROM messages_local WHERE id = ?', id]);
    const { attachments } = JSON.parse(waiting?.payload ?? '{}') as Partial<SendMessagePayload>;
    for (const file of attachments ?? []) await forgetFile(file);
    return true;
  });
}

/** Copying a photo takes a moment, and what was written after it must not overtake it. */
function inOrder(post: () => Promise<void>): void {
  lastPost = lastPost
    .then(post)
    .catch((error) => console.warn('[ChatOffline] Failed to send:', messageOf(error)));
}

async function keepAndSend(
  userId: AccountId,
  message: ChatMessage,
  payload: SendMessagePayload,
): Promise<void> {
  const { id, threadId } = message;
  try {
    await initChatOfflineStorage(userId);
    if (!isStoreOf(userId)) throw new Error('There is no store');
    // A file that can't be copied may still be there when its turn comes.
    for (const file of payload.attachments) await waitingFiles.keep(file.id, file.uri).catch(() => {});
    await (
      await openStore()
    )?.write(
      keepMessages(threadId, [message], 'sending'),
      keepOperation({
        id: `outbox_send_${id}`,
        opType: 'send_message',
        threadId,
        messageId: id,
        payload,
      }),
    );
  } catch {
    return sendUnkept(userId, message, payload);
  }
  void flushChatOutbox(userId).catch(() => {});
}

/** Where the phone can't keep it, it is sent just once, and the screen says whether it arrived. */
async function sendUnkept(
  userId: AccountId,
  message: ChatMessage,
  { localMessageId, text, attachments, ...options }: SendMessagePayload,
): Promise<void> {
  const { threadId } = message;
  const tell = (now: ChatMessage) => tellDelivery({ kind: 'message', threadId, message: now });
  let stored: ChatMessage;
  try {
    stored = await sendMessage(userId, threadId, text, { ...options, id: localMessageId });
  } catch (error) {
    console.warn('[Chat] Failed to send message:', messageOf(error));
    tell({ ...message, localDeliveryStatus: 'failed' });
    return;
  }
  for (const file of attachments) {
    try {
      stored = { ...stored, attachments: [...stored.attachments, await uploadKeptFile(stored.id, file)] };
    } catch (error) {
      tellDelivery({ kind: 'lostFile', threadId, messageId: stored.id, reason: messageOf(error) });
    }
  }
  tell({ ...stored, localDeliveryStatus: 'synced' });
}
