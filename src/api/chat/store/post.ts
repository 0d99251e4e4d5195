import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';

import { blankMessage } from '../blankMessage';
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

import { uploadKeptFile } from './deliver';
import { tellDelivery } from './deliveries';
import { flushChatOutbox } from './delivery';
import { keepMessages, markMessage } from './messages';
import { enqueueOutboxOperation, keepOperation, reviveOperations } from './outbox';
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

let lastPost: Promise<unknown> = Promise.resolve();
/** What could neither be sent nor kept, as long as the app runs. */
const unkept = new Map<string, SendMessagePayload>();

/**
 * Writes a message: gives it at once, to be shown, and sends it from the phone's outbox, now or when there is a network
 * again. `watchDeliveries` tells what becomes of it.
 */
export function postMessage(writer: Writer, draft: Draft): ChatMessage {
  return post(writer, draft).message;
}

/** For a place that shows no conversation. Fails when the message could neither be sent nor kept. */
export async function postReply(writer: Writer, draft: Draft): Promise<void> {
  if (!(await post(writer, draft).isSafe)) throw new Error('Failed to send message.');
}

function post(writer: Writer, draft: Draft): { message: ChatMessage; isSafe: Promise<boolean> } {
  const { threadId, text, replyTo = null, attachments = [], ...options } = draft;
  const message = blankMessage({
    id: randomUuid(),
    threadId,
    senderId: writer.id,
    senderName: writer.firstName || 'You',
    text,
    replyTo,
    localDeliveryStatus: 'sending',
  });
  const payload = { ...options, localMessageId: message.id, text, replyToId: replyTo?.id, attachments };
  return { message, isSafe: inOrder(() => keepAndSend(writer.id, message, payload)) };
}

/** Tries once more to send what was given up of a message, with its files. */
export function sendAgain(message: ChatMessage): Promise<void> {
  const { id, senderId, threadId, text, replyTo } = message;
  tellDelivery({ kind: 'message', threadId, message: { ...message, localDeliveryStatus: 'sending' } });
  return inOrder(async () => {
    const payload = unkept.get(id);
    if (payload) return void (await sendUnkept(senderId, message, payload));
    const store = await openStore();
    const isKept = store && (await store.write(reviveOperations(id))) > 0;
    if (!isKept) {
      const words = { localMessageId: id, text, replyToId: replyTo?.id, attachments: [] };
      return void (await keepAndSend(senderId, message, words));
    }
    await store.write(markMessage(id, 'sending'));
    void flushChatOutbox(senderId).catch(() => {});
  });
}

/** For one that is taken back. False when it isn't such a one. */
export const forgetUnkept = ({ id }: ChatMessage): boolean => unkept.delete(id);

/** Adds a reaction or takes it back, now or when there is a network again. */
export function postReaction(userId: AccountId, threadId: string, reaction: ToggleReactionPayload): void {
  void inOrder(async () => {
    if (await keepReaction(userId, threadId, reaction).catch(() => false)) {
      void flushChatOutbox(userId).catch(() => {});
      return;
    }
    await toggleReaction(userId, { ...reaction, threadId }).catch(() =>
      tellDelivery({ kind: 'refusedReaction', threadId, reaction }),
    );
  });
}

async function keepReaction(
  userId: AccountId,
  threadId: string,
  payload: ToggleReactionPayload,
): Promise<boolean> {
  const { messageId, emoji } = payload;
  await initChatOfflineStorage(userId);
  const id = `outbox_reaction_${messageId}_${emoji}_${Date.now()}`;
  return (
    isStoreOf(userId) &&
    enqueueOutboxOperation({ id, opType: 'toggle_reaction', threadId, messageId, payload })
  );
}

/** Until all that was written so far is on the phone. */
export const whenPosted = () => lastPost;

/** Copying a photo takes a moment, and what was written after it must not overtake it. */
function inOrder<Result>(step: () => Promise<Result>): Promise<Result> {
  const result = lastPost.then(step);
  lastPost = result.catch((error) => console.warn('[ChatOffline] Failed to send:', messageOf(error)));
  return result;
}

/** Tells whether it is on the phone or at the server. */
async function keepAndSend(
  userId: AccountId,
  message: ChatMessage,
  payload: SendMessagePayload,
): Promise<boolean> {
  const { id, threadId } = message;
  try {
    await initChatOfflineStorage(userId);
    if (!isStoreOf(userId)) throw new Error('There is no store');
    // A file that can't be copied may still be there when its turn comes.
    for (const file of payload.attachments) await waitingFiles.keep(file.id, file.uri).catch(() => {});
    const store = await openStore();
    if (!store) throw new Error('There is no store');
    await store.write(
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
  return true;
}

/** Where the phone can't keep it, it is sent just once, and the screen says whether it arrived. */
async function sendUnkept(
  userId: AccountId,
  message: ChatMessage,
  { localMessageId, text, attachments, ...options }: SendMessagePayload,
): Promise<boolean> {
  const { threadId } = message;
  const tell = (now: ChatMessage) => tellDelivery({ kind: 'message', threadId, message: now });
  let stored: ChatMessage;
  try {
    stored = await sendMessage(userId, threadId, text, { ...options, id: localMessageId });
    unkept.delete(localMessageId);
  } catch (error) {
    console.warn('[Chat] Failed to send message:', messageOf(error));
    unkept.set(localMessageId, { ...options, localMessageId, text, attachments });
    tell({ ...message, localDeliveryStatus: 'failed' });
    return false;
  }
  for (const file of attachments) {
    try {
      stored = { ...stored, attachments: [...stored.attachments, await uploadKeptFile(stored.id, file)] };
    } catch (error) {
      tellDelivery({ kind: 'lostFile', threadId, messageId: stored.id, reason: messageOf(error) });
    }
  }
  tell({ ...stored, localDeliveryStatus: 'synced' });
  return true;
}
