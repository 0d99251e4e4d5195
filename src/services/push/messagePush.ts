import { FunctionsHttpError } from '@supabase/supabase-js';

import { messageOf } from '@/lib/text/errorText';

import { invokeEdgeFunction } from '../supabaseData';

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

/** Has the server push a stored message to the thread's other members. Never fails: the message is there anyway. */
export async function triggerMessagePushNotification(message: MessagePush): Promise<void> {
  const { messageId, threadId, senderId, senderName, messageText } = message;
  const {
    replyToId = null,
    notifyModerators = false,
    mentionedUserIds = [],
    hasChannelMention = false,
  } = message;
  await trigger('send_push_notification', 'Notifications sent:', 'Notification', {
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
}

export interface ReactionPush {
  messageId: string;
  messageAuthorId: string;
  reactorId: string;
  reactorName: string;
  emoji: string;
  threadId?: string | null;
}

/** Has the server push a stored reaction to the message's author. Never fails. */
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

async function trigger(
  name: string,
  success: string,
  label: string,
  body: Record<string, unknown>,
): Promise<void> {
  try {
    const { data, error } = await invokeEdgeFunction<{ sent?: number }>(name, { body });
    if (!error) console.log(`[Push] ${success}`, data?.sent);
    else if (error instanceof FunctionsHttpError) {
      console.error(`[Push] ${label} trigger failed:`, await (error.context as Response).text());
    } else throw error;
  } catch (error) {
    console.error(`[Push] ${label} trigger error:`, messageOf(error));
  }
}
