import { fetchMessageById, deleteMessage, listMessages, PAGE, updateMessage } from '@/api/chat/messages';
import { deleteForGood } from '@/api/chat/store/deletions';
import { watchDeliveries, type Delivery } from '@/api/chat/store/deliveries';
import { getHeldMessages } from '@/api/chat/store/held';
import { isUnsent } from '@/api/chat/store/mergeMessages';
import {
  cacheMessages,
  forgetMessagesBefore,
  getCachedMessages,
  reconcileThreadCache,
} from '@/api/chat/store/messages';
import { postMessage, postReaction, sendAgain, type Draft } from '@/api/chat/store/post';
import { initChatOfflineStorage, isStoreOf } from '@/api/chat/store/storage';
import { withdrawMessage } from '@/api/chat/store/withdraw';
import { markMessagesRead, markThreadRead } from '@/api/chat/threads';
import type { ChatMessage, ToggleReactionPayload } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';
import { shareNextRun } from '@/lib/state/shareNextRun';
import { createStore } from '@/lib/state/store';
import { messageOf } from '@/lib/text/errorText';
import { whenConnected } from '@/services/connection';
import { isUnanswered } from '@/services/unsent/lostAnswer';
import { untoldWhile } from '@/services/push/messagePush';
import { mayChange } from '@/services/viewedPerson';

import type { ChatContextValue } from './ChatProvider';
import type { RealtimeMessageEvent } from './messageFeed';
import {
  addMissing,
  asDeleted,
  hasReacted,
  oldestOf,
  putMessage,
  takeListed,
  withReaction,
} from './shownMessages';

const MAX_KEPT = 200;
const TRIED_AGAIN_AFTER_MS = 10_000;

export interface ThreadMessagesState {
  /** In no particular order. */
  messages: ChatMessage[];
  /** True until the phone has found messages, or the server has answered or failed. */
  isLoading: boolean;
  /** The server can't be asked for what is new. */
  isOffline: boolean;
  /** Whether the server has messages from before those shown. */
  older: 'unknown' | 'some' | 'loading' | 'failed' | 'none';
}

/** What may change while the conversation is open. */
export interface Surroundings {
  firstName?: string;
  photo?: string;
  chat: Pick<
    ChatContextValue,
    'addRealtimeListener' | 'markThreadRead' | 'updateThreadLastMessage' | 'threads'
  >;
}

export type ThreadMessages = ReturnType<typeof createThreadMessages>;

/** The messages of one conversation for the screen that shows it. */
export function createThreadMessages(threadId: string, userId: AccountId) {
  const { current, change, subscribe } = createStore<ThreadMessagesState>({
    messages: [],
    isLoading: true,
    isOffline: false,
    older: 'unknown',
  });
  /** The reader's own reactions, until the server tells of them too. */
  const taps = new Map<string, { messageId: string; emoji: string; isOn: boolean }>();
  const lastAsked = new Map<string, number>();
  /** Replies that the shown numbers already include, since the same reply may be reported several times. */
  let countedReplies = new Set<string>();
  let now: Surroundings;
  let asked = 0;
  let hasListed = false;
  let isInFront = false;
  /** One of the user's own messages that has changed while it showed, for example because a colleague has reacted to it. */
  let changedOwnMessage: ChatMessage | undefined;
  let nextTry: ReturnType<typeof setTimeout> | undefined;
  let opening = Promise.resolve();
  /** Settles once all corrections and deletions by the reader have been answered. */
  let correcting: Promise<unknown> = Promise.resolve();

  const find = (id: string) => current().messages.find((message) => message.id === id);
  const put = (message: ChatMessage) => change({ messages: putMessage(current().messages, message) });
  const drop = (id: string) =>
    change({ messages: current().messages.filter((message) => message.id !== id) });

  /**
   * Changes the messages that the phone keeps for use without a network. This waits until the phone's store is open, and
   * does nothing if somebody else has signed in by then.
   */
  const inStore = (write: () => Promise<unknown>) =>
    void opening.then(() => (isStoreOf(userId) ? write() : undefined)).catch(() => {});
  const keep = (message: ChatMessage) => inStore(() => cacheMessages(threadId, [message]));

  function asShown(told: ChatMessage): ChatMessage {
    const { savedByUserIds } = find(told.id) ?? told;
    const message = { ...told, savedByUserIds };
    const isOwn = message.senderId === userId;
    const named = isOwn
      ? {
          ...message,
          senderName: now.firstName || 'You',
          senderAvatarUrl: message.senderAvatarUrl ?? now.photo ?? null,
        }
      : message;
    return [...taps.entries()].reduce((shown, [key, { messageId, emoji, isOn }]) => {
      if (messageId !== message.id) return shown;
      if (hasReacted(message, emoji, userId) === isOn) taps.delete(key);
      return withReaction(shown, emoji, userId, isOn);
    }, named);
  }

  const load = shareNextRun(async () => {
    clearTimeout(nextTry);
    // Without a sign-in to the chat, the server would answer that there are no messages.
    if (!userId) return change({ isOffline: true, isLoading: false });
    void showKept();
    try {
      const listed = await listCorrected();
      showListed(listed.map(asShown));
      markRead(listed);
    } catch (error) {
      console.warn('[Chat] Failed to load messages:', messageOf(error));
      change({ isOffline: true, isLoading: false });
      if (isInFront) nextTry = setTimeout(load, TRIED_AGAIN_AFTER_MS);
    }
  });

  /** A list that was asked for before the reader's own correction was answered may still have the old text. */
  async function listCorrected(): Promise<ChatMessage[]> {
    const known = correcting;
    await known;
    const listed = await listMessages(threadId);
    return known === correcting ? listed : listCorrected();
  }

  function correct(answer: Promise<void>): Promise<void> {
    correcting = Promise.allSettled([correcting, answer]);
    return answer;
  }

  async function showKept(): Promise<void> {
    try {
      const held = await getHeldMessages(userId, threadId);
      change({ messages: addMissing(current().messages, held.map(asShown)) });
      opening = initChatOfflineStorage(userId);
      await opening;
      if (!isStoreOf(userId)) return;
      const kept = await getCachedMessages(threadId, MAX_KEPT);
      const missing = hasListed ? kept.filter(isUnsent) : kept;
      change({ messages: addMissing(current().messages, missing.map(asShown)) });
      if (kept.length > 0) change({ isLoading: false });
    } catch (error) {
      console.warn('[Chat] Failed to read the kept messages:', messageOf(error));
    }
  }

  function showListed(listed: ChatMessage[]): void {
    const { messages, hasGap } = takeListed(current().messages, listed);
    const isWhole = listed.length < PAGE;
    const { older } = current();
    hasListed = true;
    change({
      messages,
      isLoading: false,
      isOffline: false,
      older: isWhole ? 'none' : hasGap || older === 'unknown' ? 'some' : older,
    });
    countedReplies = new Set(listed.map(({ id }) => id));
    messages.filter(isUnsent).forEach(countAnswer);
    const oldest = oldestOf(listed);
    inStore(async () => {
      await reconcileThreadCache(threadId, listed);
      if (hasGap && oldest) await forgetMessagesBefore(threadId, oldest);
      // The server may already list the text of a message whose files still wait on the phone.
      const unsent = (await getCachedMessages(threadId, MAX_KEPT)).filter(isUnsent);
      unsent.forEach((message) => find(message.id) && put(asShown(message)));
    });
  }

  async function loadOlder(): Promise<void> {
    const oldest = oldestOf(current().messages);
    if (!oldest || !['some', 'failed'].includes(current().older)) return;
    change({ older: 'loading' });
    try {
      const page = await listMessages(threadId, oldest.createdDate);
      // The message before which this page belongs may have been removed meanwhile.
      if (!find(oldest.id)) return change({ older: 'some' });
      change({
        messages: addMissing(current().messages, page.map(asShown)),
        older: page.length < PAGE ? 'none' : 'some',
      });
    } catch (error) {
      console.warn('[Chat] Failed to load older messages:', messageOf(error));
      change({ older: 'failed' });
    }
  }

  function markRead(messages: ChatMessage[]): void {
    if (!isInFront || !mayChange()) return;
    const newest = messages.reduce(
      (latest, { createdDate }) => (createdDate > latest ? createdDate : latest),
      '',
    );
    const unread = messages.filter(
      ({ isSystem, senderId, readByUserIds }) =>
        !isSystem && senderId !== userId && !readByUserIds.includes(userId),
    );
    now.chat.markThreadRead(threadId);
    if (!newest) return;
    void markMessagesRead(
      userId,
      unread.map(({ id }) => id),
    )
      .then(() => markThreadRead(userId, threadId, newest))
      .catch(() => {});
  }

  async function hearNew({ id }: RealtimeMessageEvent): Promise<void> {
    if (find(id)) return;
    const message = await fetchLatest(id);
    if (!message || find(id)) return;
    put(asShown(message));
    countAnswer(message);
    keep(message);
    markRead([message]);
  }

  /**
   * Adds a new reply to the count of the message that it answers. The counts in a list already include the replies that the
   * server had.
   */
  function countAnswer({ id, replyTo }: ChatMessage): void {
    if (countedReplies.has(id)) return;
    countedReplies.add(id);
    const answered = replyTo && find(replyTo.id);
    if (answered) put({ ...answered, replyCount: answered.replyCount + 1 });
  }

  async function hearChanged({ id }: RealtimeMessageEvent): Promise<void> {
    if (!find(id)) return;
    const message = await fetchLatest(id);
    const shown = find(id);
    if (message === undefined || !shown) return;
    const { localDeliveryStatus } = shown;
    if (message?.senderId === userId) changedOwnMessage = message;
    put(message ? { ...asShown(message), localDeliveryStatus } : asDeleted(shown));
    keep(message ?? asDeleted(shown));
  }

  /**
   * The message as the server has it. Null if it was deleted, undefined if that isn't known or a later request is under way.
   */
  async function fetchLatest(id: string): Promise<ChatMessage | null | undefined> {
    const question = ++asked;
    lastAsked.set(id, question);
    try {
      const message = await fetchMessageById(id);
      return lastAsked.get(id) === question ? message : undefined;
    } catch {
      void load();
      return undefined;
    }
  }

  function hearDelivery(delivery: Delivery): void {
    if (delivery.threadId !== threadId) return;
    if (delivery.kind === 'message') put(asShown(delivery.message));
    else if (delivery.kind === 'lostMessage') drop(delivery.messageId);
    else if (delivery.kind === 'refusedReaction') undoReaction(delivery.reaction);
  }

  /**
   * Removes a message here and on the server, where it may have arrived although the answer got lost. Without its files, an
   * empty message would say nothing.
   */
  async function dropEverywhere(id: string): Promise<void> {
    drop(id);
    await deleteForGood(id);
  }

  function undoReaction({ messageId, emoji, currentUserIds }: ToggleReactionPayload): void {
    taps.delete(`${messageId} ${emoji}`);
    const message = find(messageId);
    if (message) put(withReaction(message, emoji, userId, currentUserIds.includes(userId)));
  }

  async function remove(message: ChatMessage): Promise<void> {
    const { id, text } = message;
    if (isUnsent(message)) {
      drop(id);
      const isGone = await withdrawMessage(message).catch((error) => {
        put(message);
        throw error;
      });
      if (isGone) return dropEverywhere(id);
    }
    const stored: ChatMessage = { ...message, localDeliveryStatus: 'synced' };
    const deleted = asDeleted(stored);
    put(deleted);
    try {
      // The message's unsent part has been thrown away, so it can't be restored if the deletion fails.
      await correct(isUnsent(message) ? deleteForGood(id) : deleteMessage(id));
    } catch (error) {
      if (!isUnanswered(error)) {
        if (find(id) === deleted) put(stored);
        throw error;
      }
      void deleteForGood(id);
    }
    // One of the message's files may have arrived meanwhile, which shows the message again.
    put(deleted);
    keep(deleted);
    const listed = now.chat.threads.find((thread) => thread.id === threadId);
    if (listed?.lastMessage === text) now.chat.updateThreadLastMessage(threadId, deleted.text);
  }

  return {
    current,
    subscribe,
    load,
    loadOlder,
    /** Call this before everything else, and again after each change of the surroundings. */
    meet: (surroundings: Surroundings) => void (now = surroundings),

    /** Hears what becomes of sent messages until the returned function is called, also while another screen lies above. */
    open: () => watchDeliveries(hearDelivery),

    /** Call this when the conversation comes to the front, and the returned function when it leaves. */
    show(): () => void {
      isInFront = true;
      const endings = [
        now.chat.addRealtimeListener(threadId, hearNew, hearChanged, load),
        whenConnected(() => void load()),
      ];
      void load();
      return () => {
        // The notice about a reaction comes after the reaction itself, so it is marked as read only now.
        if (changedOwnMessage) markRead([changedOwnMessage]);
        changedOwnMessage = undefined;
        isInFront = false;
        clearTimeout(nextTry);
        endings.forEach((end) => end());
      };
    },

    send(draft: Omit<Draft, 'threadId'>): void {
      const writer = { id: userId, firstName: now.firstName };
      const message = postMessage(writer, { ...draft, threadId });
      put(asShown(message));
      countAnswer(message);
    },

    toggleReaction(message: ChatMessage, emoji: string): void {
      const { id: messageId, senderId: messageAuthorId, reactions } = message;
      const isOn = !hasReacted(message, emoji, userId);
      const currentUserIds = reactions.find((reaction) => reaction.emoji === emoji)?.userIds ?? [];
      taps.set(`${messageId} ${emoji}`, { messageId, emoji, isOn });
      put(withReaction(find(messageId) ?? message, emoji, userId, isOn));
      const reactorName = now.firstName || 'Someone';
      postReaction(userId, threadId, { messageId, emoji, currentUserIds, messageAuthorId, reactorName });
    },

    /** Marks a message as saved, on this screen only. */
    toggleSaved(message: ChatMessage): void {
      const { savedByUserIds } = message;
      const others = savedByUserIds.filter((id) => id !== userId);
      const isSaved = others.length < savedByUserIds.length;
      put({ ...message, savedByUserIds: isSaved ? others : [...others, userId] });
    },

    setReplyCount(messageId: string, replyCount: number, replyId: string): void {
      countedReplies.add(replyId);
      const message = find(messageId);
      if (message) put({ ...message, replyCount });
    },

    /** Shows the new text at once. If it can't be saved, this fails and the old text shows again. */
    async edit(message: ChatMessage, text: string): Promise<void> {
      const edit = { previousText: message.text, editedAt: new Date().toISOString() };
      const edited = { ...message, text, isEdited: true, editHistory: [...message.editHistory, edit] };
      put(edited);
      try {
        await correct(updateMessage(message.id, text));
      } catch (error) {
        if (find(message.id) === edited) put(message);
        throw error;
      }
      keep(edited);
    },

    sendAgain: (message: ChatMessage) => void sendAgain(message),

    /** Gives up what the server hasn't got of a message that failed. */
    async discard(message: ChatMessage): Promise<void> {
      const isOnlyHere = await withdrawMessage(message);
      if (!isOnlyHere && (message.text || message.attachments.length > 0)) return;
      await dropEverywhere(message.id);
    },

    /**
     * Deletes a message at once. If the server refuses, this fails and the message shows again. A message that is only on
     * this phone goes without a trace.
     */
    remove: (message: ChatMessage) => untoldWhile(message.id, () => remove(message)),
  };
}
