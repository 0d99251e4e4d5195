import type { AccountId } from '@/lib/ids';
import { randomUuid } from '@/lib/randomUuid';
import { messageOf } from '@/lib/text/errorText';
import type { Database } from '@/services/device/database';
import { draftPictures } from '@/services/pictures/draftPictures';
import { serverNow } from '@/services/serverClock';
import { mayChange } from '@/services/viewedPerson';

import { blankMessage } from '../blankMessage';
import { sendMessage } from '../messages';
import { toggleReaction } from '../reactions';
import type {
  ChatMessage,
  MessageQuote,
  PendingAttachment,
  SendOptions,
  ToggleReactionPayload,
} from '../types';

import { findMissing, uploadKeptFile } from './deliver';
import { tellDelivery } from './deliveries';
import { flushChatOutbox, SHELVED_AFTER_MS } from './delivery';
import { GONE, isEmptied, takeBackEmpty } from './emptied';
import {
  findHeld,
  findHeldMessage,
  hold,
  isLetGo,
  isMessage,
  letGo,
  type HeldMessage,
  type HeldReaction,
} from './held';
import { keepMessages, markMessage } from './messages';
import { enqueueOutboxOperation, keepOperation, reviveOperations } from './outbox';
import { getSessionOwner, initChatOfflineStorage, isStoreOf, openStore } from './storage';
import { isRefusal } from './refusal';
import { forgetFile, locateFile, waitingFiles } from './waitingFiles';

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

/**
 * Writes a message. It is returned at once, to be shown, and sent from the phone's outbox, now or when there is a network
 * again. `watchDeliveries` tells what becomes of it.
 */
export function postMessage(writer: Writer, draft: Draft): ChatMessage {
  const { threadId, text, replyTo = null, attachments = [], ...options } = draft;
  const writtenAt = serverNow();
  const message = blankMessage({
    id: randomUuid(),
    threadId,
    senderId: writer.id,
    senderName: writer.firstName || 'You',
    text,
    createdDate: writtenAt,
    replyTo,
    localDeliveryStatus: 'sending',
  });
  const payload = { ...options, localMessageId: message.id, text, replyToId: replyTo?.id, attachments };
  hold({ id: message.id, writer: writer.id, writtenAt, isOnlookers: !mayChange(), message, payload });
  void postHeld(writer.id).catch(() => {});
  return message;
}

/**
 * Writes a message from a place that shows no conversation. Fails if the message could neither be sent nor put into the
 * outbox. If the user then sends it again, it is still only one message.
 */
export async function postReply(writer: Writer, draft: Draft): Promise<void> {
  const failed = (await findHeld(writer.id))
    .filter(isMessage)
    .filter(isFailed)
    .find(({ message }) => message.threadId === draft.threadId && message.text === draft.text);
  const message = failed?.message ?? postMessage(writer, draft);
  if (failed) void sendAgain(message);
  await whenPosted();
  const held = await findHeldMessage(message);
  if (held && isFailed(held)) throw new Error('Failed to send message.');
}

/** Adds a reaction or takes it back, now or when there is a network again. */
export function postReaction(userId: AccountId, threadId: string, reaction: ToggleReactionPayload): void {
  const id = `outbox_reaction_${reaction.messageId}_${reaction.emoji}_${Date.now()}`;
  hold({ id, writer: userId, writtenAt: serverNow(), isOnlookers: !mayChange(), threadId, reaction });
  void postHeld(userId).catch(() => {});
}

/**
 * Sends what a user has written, also what the end of the app or a sign-out has left. Messages that have failed wait for
 * their writer.
 */
export function postHeld(userId: AccountId): Promise<void> {
  return inOrder(async () => {
    for (const held of await findHeld(userId)) {
      const isLate = Date.parse(serverNow()) - Date.parse(held.writtenAt) > SHELVED_AFTER_MS;
      if (!isMessage(held)) await (isLate ? refuseReaction(held) : keepReaction(held));
      else if (isFailed(held)) continue;
      else if (isLate) stop(held, 'failed');
      else await keepAndSend(held);
    }
  });
}

/** Tries once more to send what was given up of a message, with its files. */
export function sendAgain(message: ChatMessage): Promise<void> {
  const { id, senderId, threadId, text, replyTo } = message;
  const sending: ChatMessage = { ...message, localDeliveryStatus: 'sending' };
  tellDelivery({ kind: 'message', threadId, message: sending });
  return inOrder(async () => {
    const held = await findHeldMessage(message);
    if (held) return keepAndSend({ ...held, message: sending });
    const store = await openStore();
    const isKept = store && (await store.write(reviveOperations(id))) > 0;
    // A message without text needs its files, which are in an outbox that can't be read now.
    if (!isKept && !text) return tellDelivery({ kind: 'message', threadId, message });
    if (!isKept) {
      const payload = { localMessageId: id, text, replyToId: replyTo?.id, attachments: [] };
      const isOnlookers = !mayChange();
      const again = { id, writer: senderId, writtenAt: serverNow(), isOnlookers, message: sending, payload };
      hold(again);
      return keepAndSend(again);
    }
    await store.write(markMessage(id, 'sending'));
    void flushChatOutbox(senderId).catch(() => {});
  });
}

/** Waits for all that `inOrder` has taken on so far. */
export const whenPosted = () => lastPost;

/** Copying a photo takes a moment, and what was written after it must not overtake it. */
function inOrder<Result>(step: () => Promise<Result>): Promise<Result> {
  const result = lastPost.then(step);
  lastPost = result.catch((error) => console.warn('[ChatOffline] Failed to send:', messageOf(error)));
  return result;
}

async function keepAndSend(held: HeldMessage): Promise<void> {
  const { id, writer, message, payload } = held;
  const { threadId } = message;
  try {
    await openStoreOf(writer);
    const copied: PendingAttachment[] = [];
    for (const file of payload.attachments) {
      // A file that can't be copied may still be there when it is sent.
      await waitingFiles.keep(file.id, await locateFile(file)).then(
        () => copied.push(file),
        () => {},
      );
    }
    const store = await openStoreOf(writer);
    if (isLetGo(held)) return void (await Promise.all(payload.attachments.map(forgetFile)));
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
    if (isLetGo(held)) return;
    letGo(held);
    copied.forEach(draftPictures.forget);
  } catch {
    return sendUnkept(held);
  }
  void flushChatOutbox(writer).catch(() => {});
}

async function openStoreOf(writer: AccountId): Promise<Database> {
  await initChatOfflineStorage(writer);
  const store = await openStore();
  if (!store || !isStoreOf(writer)) throw new Error('There is no store');
  return store;
}

/** Whether the writer has signed out, or sees the app as somebody else. What they wrote then waits until they are back. */
const isAway = async (writer: AccountId) => ((await getSessionOwner()) === writer) !== mayChange();

/** Sends a message without an outbox. There is only one try, and the screen says whether the message has arrived. */
async function sendUnkept(held: HeldMessage): Promise<void> {
  const { threadId, senderId } = held.message;
  const { localMessageId: messageId, text, attachments, ...options } = held.payload;
  if (await isAway(senderId)) return stop(held, 'queued');
  if (isLetGo(held)) return;
  const lost: string[] = [];
  let stored: ChatMessage | null = null;
  try {
    const isGone = (await isEmptied(text, attachments)) && (await takeBackEmpty(messageId));
    if (!isGone) {
      stored = await sendMessage(senderId, threadId, text, { ...options, id: messageId });
      for (const file of findMissing(stored, attachments)) {
        const arrived = await uploadKeptFile(messageId, file).catch((error) => {
          if (!isRefusal(error)) throw error;
          lost.push(messageOf(error));
        });
        if (arrived) stored = { ...stored, attachments: [...stored.attachments, arrived] };
      }
    }
    const isEmpty = !text && lost.length > 0 && stored?.attachments.length === 0;
    if (isEmpty && (await takeBackEmpty(messageId))) stored = null;
  } catch (error) {
    console.warn('[Chat] Failed to send message:', messageOf(error));
    // If the text has arrived, the message doesn't count as failed: its files follow by themselves.
    return stop(held, stored ? 'queued' : 'failed');
  }
  letGo(held);
  for (const file of attachments) await forgetFile(file);
  if (!stored) return tellDelivery({ kind: 'lostMessage', threadId, messageId, reason: lost[0] ?? GONE });
  tellDelivery({ kind: 'message', threadId, message: { ...stored, localDeliveryStatus: 'synced' } });
  for (const reason of lost) tellDelivery({ kind: 'lostFile', threadId, messageId, reason });
}

/** Stops sending a message. It stays on the phone for a later try, or until its writer decides. */
function stop(held: HeldMessage, localDeliveryStatus: 'queued' | 'failed'): void {
  if (isLetGo(held)) return;
  const message = { ...held.message, localDeliveryStatus };
  hold({ ...held, message });
  tellDelivery({ kind: 'message', threadId: message.threadId, message });
}

const isFailed = ({ message }: HeldMessage) => message.localDeliveryStatus === 'failed';

async function keepReaction(held: HeldReaction): Promise<void> {
  const { id, writer, threadId, reaction } = held;
  const { messageId } = reaction;
  const operation = { id, opType: 'toggle_reaction', threadId, messageId, payload: reaction } as const;
  const isKept = await openStoreOf(writer)
    .then(() => enqueueOutboxOperation(operation))
    .catch(() => false);
  if (isKept) {
    letGo(held);
    void flushChatOutbox(writer).catch(() => {});
  } else if (!(await isAway(writer))) {
    await toggleReaction(writer, { ...reaction, threadId }).then(
      () => letGo(held),
      () => refuseReaction(held),
    );
  }
}

function refuseReaction(held: HeldReaction): void {
  letGo(held);
  tellDelivery({ kind: 'refusedReaction', threadId: held.threadId, reaction: held.reaction });
}
