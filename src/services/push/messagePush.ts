import { FunctionsHttpError } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { waitAfter } from '@/lib/state/waitAfter';
import { messageOf } from '@/lib/text/errorText';

import { isUnanswered } from '../unsent/lostAnswer';
import { invokeEdgeFunction, whoAsks } from '../supabaseData';
import { unsentStorage } from '../unsent/unsentStorage';

/** A message that is older than this needs no push any more. */
const AN_HOUR_MS = 3_600_000;

export interface MessagePush {
  messageId: string;
  threadId: string;
  senderId: string;
  senderName: string;
  messageText: string;
  replyToId?: string | null;
  notifyModerators?: boolean;
  mentionedUserIds?: string[];
  hasChannelMention?: boolean;
}

interface Announcement extends MessagePush {
  begunAt: number;
}

const announcementsOf = (writer: AccountId) => unsentStorage<Announcement>(writer, 'announcement');
const underWay = new Set<string>();
const deletions = new Map<string, Promise<unknown>>();

/** Has the server push a stored message to the thread's other members. Never throws: the message is there anyway. */
export const triggerMessagePushNotification = (message: MessagePush) =>
  announce({ ...message, begunAt: Date.now() });

/**
 * Holds back a message's push while its writer is deleting the message. Once it is deleted, the server announces it to
 * nobody.
 */
export function untoldWhile(messageId: string, takeBack: () => Promise<void>): Promise<void> {
  const deletion = takeBack().finally(() => deletions.delete(messageId));
  deletions.set(messageId, deletion);
  return deletion;
}

/** Asks for the pushes of messages that had arrived when the app ended, but weren't announced yet. */
export async function announceLeft(writer: AccountId): Promise<void> {
  const phone = announcementsOf(writer);
  for (const [messageId, announcement] of await phone.readAll()) {
    if (Date.now() - announcement.begunAt > AN_HOUR_MS) phone.drop(messageId);
    else if (!underWay.has(messageId)) void announce(announcement);
  }
}

async function announce(announcement: Announcement): Promise<void> {
  const { messageId, threadId, senderId, senderName, messageText } = announcement;
  const {
    replyToId = null,
    notifyModerators = false,
    mentionedUserIds = [],
    hasChannelMention = false,
  } = announcement;
  const phone = announcementsOf(senderId);
  underWay.add(messageId);
  phone.keep(messageId, announcement);
  await deletions.get(messageId)?.catch(() => {});
  const isHeard = await trigger('send_push_notification', 'Notifications sent:', 'Notification', {
    messageId,
    threadId,
    senderId,
    senderName,
    messageText,
    replyToId,
    notifyModerators,
    mentionedUserIds,
    hasChannelMention,
  });
  underWay.delete(messageId);
  if (isHeard) phone.drop(messageId);
}

export interface ReactionPush {
  messageId: string;
  messageAuthorId: string;
  reactorId: string;
  reactorName: string;
  emoji: string;
  threadId?: string | null;
}

/** Has the server push a stored reaction to the message's author. Never throws. */
export async function triggerReactionPushNotification(reaction: ReactionPush): Promise<void> {
  const { messageId, messageAuthorId, reactorId, reactorName, emoji, threadId = null } = reaction;
  await trigger('send_reaction_notification', 'Reaction notification sent:', 'Reaction notification', {
    messageId,
    messageAuthorId,
    reactorId,
    reactorName,
    emoji,
    threadId,
  });
}

/** Calls the server function that sends the pushes. Returns whether the server has answered. */
async function trigger(
  name: string,
  success: string,
  label: string,
  body: Record<string, unknown>,
): Promise<boolean> {
  try {
    const { data, error } = await untilHeard(() => invokeEdgeFunction<{ sent?: number }>(name, { body }));
    if (!error) console.log(`[Push] ${success}`, data?.sent);
    else if (error instanceof FunctionsHttpError) {
      console.error(`[Push] ${label} trigger failed:`, await (error.context as Response).text());
    } else throw error;
    return !isUnanswered(error);
  } catch (error) {
    console.error(`[Push] ${label} trigger error:`, messageOf(error));
    return !isUnanswered(error);
  }
}

/**
 * Repeats a request until the server answers, for an hour at most. The network may be lost right after the message was sent,
 * and the other members' phones should ring once it is back. However often the server is asked, it tells them once.
 */
async function untilHeard<Answer extends { error: unknown }>(ask: () => Promise<Answer>): Promise<Answer> {
  const asker = whoAsks();
  const begun = Date.now();
  for (let tries = 1; ; tries++) {
    const answer = await ask();
    if (!isUnanswered(answer.error) || Date.now() - begun > AN_HOUR_MS) return answer;
    await new Promise((resolve) => setTimeout(resolve, waitAfter(tries)));
    // Only the writer of a message may announce it.
    if (whoAsks() !== asker) return answer;
  }
}
