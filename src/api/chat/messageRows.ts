/*
 * Turns rows of the `messages` table into the `ChatMessage` objects that the app shows. One select
 * string names the columns and joined tables, `selectMessages` builds a request around it, and the
 * row type is derived from that request, so a column dropped from the string fails the type check
 * where `mapMessage` reads it. Callers add their own filters and limits, then map each row.
 * Whether a message counts as deleted depends on its row and on the shared `deletedHere` set.
 */
import type { QueryData } from '@supabase/supabase-js';

import type { AccountId } from '@/lib/ids';
import { getDataClient } from '@/services/supabaseData';

import type { ChatAttachment, ChatMessage, MessageQuote, MessageReaction } from './types';

export const DELETED_TEXT = 'Message deleted';

/**
 * The messages that were deleted on this phone since the app started. An answer from before the deletion may still come in.
 */
export const deletedHere = new Set<string>();

/**
 * Asks for two fields only, so it fits both a full row and the shorter row of an answered message.
 */
export const isDeletedMessage = ({ id, is_deleted }: { id: string; is_deleted: boolean }) =>
  is_deleted || deletedHere.has(id);

/**
 * The part after `!` names the foreign key to follow, which PostgREST needs when two tables are
 * linked in more than one way.
 */
const SENDER = 'sender:chat_users!messages_sender_id_fkey (display_name, role, avatar_url, last_seen_at)';

/** A message with all that hangs on it, in one request. */
export const MESSAGE = `
  id, thread_id, sender_id, sender_name, text, created_at, is_deleted, edited_at, is_system, ${SENDER},
  message_reads (user_id), message_edits (previous_text, edited_at), message_reactions (emoji, user_id),
  attachments (id, url, mime_type, file_name, file_size),
  answered:reply_to_id (id, sender_name, text, is_deleted, ${SENDER}), replies:messages!reply_to_id (count)
` as const;

/**
 * The three orders sort only the lists inside each message, so edits run from the oldest to the
 * newest. The messages themselves are left unordered for the caller to sort.
 */
export function selectMessages() {
  return getDataClient()
    .from('messages')
    .select(MESSAGE)
    .order('created_at', { referencedTable: 'message_reactions' })
    .order('edited_at', { referencedTable: 'message_edits' })
    .order('created_at', { referencedTable: 'attachments' });
}

type MessageRow = QueryData<ReturnType<typeof selectMessages>>[number];

/** A deleted message shows neither its text nor its files. */
export function mapMessage(row: MessageRow, unknownSender = ''): ChatMessage {
  // The profile's name comes first, then the name stored in the row, then `unknownSender`. `||`
  // also passes over an empty name, which `??` would keep.
  const { sender } = row;
  const isDeleted = isDeletedMessage(row);
  return {
    id: row.id,
    threadId: row.thread_id,
    senderId: row.sender_id ?? '',
    senderName: sender?.display_name || row.sender_name || unknownSender,
    senderRole: sender?.role ?? null,
    senderAvatarUrl: sender?.avatar_url ?? null,
    senderLastSeenAt: sender?.last_seen_at ?? null,
    text: isDeleted ? DELETED_TEXT : row.text,
    createdDate: row.created_at,
    reactions: groupReactions(row.message_reactions),
    isEdited: row.edited_at !== null,
    isSystem: row.is_system,
    isDeleted,
    savedByUserIds: [],
    readByUserIds: row.message_reads.map(({ user_id }) => user_id),
    editHistory: row.message_edits.map((edit) => ({
      previousText: edit.previous_text,
      editedAt: edit.edited_at,
    })),
    attachments: isDeleted ? [] : row.attachments.map(mapAttachment),
    replyTo: row.answered && mapQuote(row.answered, unknownSender || 'Unknown'),
    // The client's types mistake this count for the answered message, since both use the same column.
    replyCount: (row.replies as unknown as { count: number }[])[0]?.count ?? 0,
  };
}

/**
 * The answered message is checked under its own id, so an answer doesn't repeat the text of a
 * deleted message.
 */
function mapQuote(answered: NonNullable<MessageRow['answered']>, unknownSender: string): MessageQuote {
  const { id, text, sender, sender_name } = answered;
  return {
    id,
    text: isDeletedMessage(answered) ? DELETED_TEXT : text,
    senderName: sender?.display_name || sender_name || unknownSender,
  };
}

/**
 * A Map keeps insertion order, so emojis stay in the order of their first use. Rows 👍 owen, 👀
 * maya, 👍 maya give 👍 [owen, maya], then 👀 [maya].
 */
function groupReactions(rows: { emoji: string; user_id: AccountId }[]): MessageReaction[] {
  const usersOf = new Map<string, AccountId[]>();
  for (const { emoji, user_id } of rows) usersOf.set(emoji, [...(usersOf.get(emoji) ?? []), user_id]);
  return [...usersOf].map(([emoji, userIds]) => ({ emoji, userIds }));
}

function mapAttachment(row: MessageRow['attachments'][number]): ChatAttachment {
  return {
    id: row.id,
    url: row.url,
    mimeType: row.mime_type,
    fileName: row.file_name,
    fileSize: row.file_size,
  };
}
