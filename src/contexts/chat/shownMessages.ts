import { DELETED_TEXT } from '@/api/chat/messageRows';
import { PAGE } from '@/api/chat/messages';
import { isUnsent, mergeMessages } from '@/api/chat/store/mergeMessages';
import type { ChatMessage } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';

export interface Listing {
  messages: ChatMessage[];
  /** Whether shown messages that are older than the listed ones had to go. */
  hasGap: boolean;
}

/** Puts the newest messages, as the server has just listed them, among those that were shown. */
export function takeListed(shown: ChatMessage[], listed: ChatMessage[]): Listing {
  const oldest = oldestOf(listed);
  const isWhole = listed.length < PAGE;
  const joins = shown.some(({ id }) => id === oldest?.id);
  if (joins && !isWhole) return { messages: mergeMessages(shown, listed), hasGap: false };
  const kept = shown.filter((message) => isUnsent(message) || !isBefore(message, oldest));
  return { messages: mergeMessages(kept, listed), hasGap: kept.length < shown.length };
}

/** Adds those of `more` that aren't shown yet. */
export function addMissing(shown: ChatMessage[], more: ChatMessage[]): ChatMessage[] {
  const known = new Set(shown.map(({ id }) => id));
  const missing = more.filter(({ id }) => !known.has(id));
  return missing.length > 0 ? [...shown, ...missing] : shown;
}

/** The oldest of the messages that the server has. */
export function oldestOf(messages: ChatMessage[]): ChatMessage | undefined {
  return messages
    .filter((message) => !isUnsent(message))
    .reduce<ChatMessage | undefined>(
      (oldest, message) => (isBefore(message, oldest) ? message : (oldest ?? message)),
      undefined,
    );
}

function isBefore({ createdDate }: ChatMessage, other: ChatMessage | undefined): boolean {
  return other !== undefined && Date.parse(createdDate) < Date.parse(other.createdDate);
}

/** Adds a message, or puts its new version in place of the old one, also where it is quoted. */
export function putMessage(shown: ChatMessage[], message: ChatMessage): ChatMessage[] {
  const { id, text } = message;
  const place = shown.findIndex((other) => other.id === id);
  if (place < 0) return [...shown, message];
  return shown.map((other, index) => {
    if (index === place) return message;
    const isQuoteOld = other.replyTo?.id === id && other.replyTo.text !== text;
    return isQuoteOld ? { ...other, replyTo: { ...other.replyTo!, text } } : other;
  });
}

/** A deleted message only shows that there was one. */
export function asDeleted(message: ChatMessage): ChatMessage {
  return { ...message, text: DELETED_TEXT, isDeleted: true, attachments: [], editHistory: [] };
}

export function hasReacted({ reactions }: ChatMessage, emoji: string, userId: AccountId): boolean {
  return reactions.some((reaction) => reaction.emoji === emoji && reaction.userIds.includes(userId));
}

export function withReaction(
  message: ChatMessage,
  emoji: string,
  userId: AccountId,
  isOn: boolean,
): ChatMessage {
  if (hasReacted(message, emoji, userId) === isOn) return message;
  const known = message.reactions.some((reaction) => reaction.emoji === emoji);
  const reactions = known ? message.reactions : [...message.reactions, { emoji, userIds: [] }];
  return {
    ...message,
    reactions: reactions
      .map((reaction) => {
        if (reaction.emoji !== emoji) return reaction;
        const others = reaction.userIds.filter((id) => id !== userId);
        return { emoji, userIds: isOn ? [...others, userId] : others };
      })
      .filter(({ userIds }) => userIds.length > 0),
  };
}
