/*
 * Adds or removes one user's emoji on a message, going by the list of users that the caller passes
 * instead of asking the server. An added reaction also starts a push notification, which isn't
 * awaited; a removal starts none.
 */
import type { AccountId } from '@/lib/ids';
import { triggerReactionPushNotification } from '@/services/push/messagePush';
import { getDataClient } from '@/services/supabaseData';

import type { ToggleReactionPayload } from './types';

interface Reaction extends ToggleReactionPayload {
  threadId?: string;
}

/** Adds the reaction, or takes it back when `currentUserIds` holds the user. This can be repeated. */
export async function toggleReaction(userId: AccountId, reaction: Reaction): Promise<'added' | 'removed'> {
  if (reaction.currentUserIds.includes(userId)) {
    await removeReaction(userId, reaction);
    return 'removed';
  }
  await addReaction(userId, reaction);
  return 'added';
}

async function addReaction(userId: AccountId, reaction: Reaction): Promise<void> {
  const { messageId, emoji, messageAuthorId, reactorName, threadId } = reaction;
  const row = { message_id: messageId, user_id: userId, emoji };
  // The three columns together identify a reaction, so adding it again leaves the stored row alone
  // and raises no error, even if `currentUserIds` was out of date.
  await getDataClient()
    .from('message_reactions')
    .upsert(row, { onConflict: 'message_id,user_id,emoji', ignoreDuplicates: true })
    .throwOnError();
  // Users get no notification about reactions to their own messages.
  if (messageAuthorId === userId) return;
  void triggerReactionPushNotification({
    messageId,
    messageAuthorId,
    reactorId: userId,
    reactorName,
    emoji,
    threadId,
  });
}

/**
 * Removing a reaction that is already gone matches no row and is no error.
 */
async function removeReaction(userId: AccountId, { messageId, emoji }: Reaction): Promise<void> {
  await getDataClient()
    .from('message_reactions')
    .delete()
    .match({ message_id: messageId, user_id: userId, emoji })
    .throwOnError();
}
