import { cacheThreads, getCachedThreads } from '@/api/chat/store/threads';
import { getSyncState, initChatOfflineStorage, setSyncState } from '@/api/chat/store/storage';
import { autoJoinVisibleChannels, getUnreadTotal, listThreads } from '@/api/chat/threads';
import {
  archiveThread,
  pinThread,
  starThread,
  unarchiveThread,
  unpinThread,
  unstarThread,
} from '@/api/chat/threadSettings';
import type { ChatThread, ThreadSection } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';
import { afterStart } from '@/lib/state/afterStart';
import { shareNextRun } from '@/lib/state/shareNextRun';
import { createStore } from '@/lib/state/store';
import { messageOf } from '@/lib/text/errorText';
import type { LiveChange } from '@/services/data/live';
import { changed } from '@/services/data/reads';

import { withPatients } from './careTeams';
import { followMessages } from './followMessages';
import { createMessageFeed, readMessage, type NewMessage } from './messageFeed';
import { keepMarks, pinned, withoutPin, type ThreadMarks } from './threadMarks';

export interface ChatState {
  unreadTotal: number;
  unreadByThread: Record<string, number>;
  threads: ChatThread[];
  threadsLoading: boolean;
  /** When the shown list was loaded, if it comes from the phone or the last request for a newer one failed. */
  threadsOldSince: Date | null;
  /** Neither the server nor this phone could tell of any thread. */
  couldNotLoadThreads: boolean;
}

const NO_CHATS: ChatState = {
  unreadTotal: 0,
  unreadByThread: {},
  threads: [],
  threadsLoading: false,
  threadsOldSince: null,
  couldNotLoadThreads: false,
};

const LOADED_AT = 'threads_loaded_at';

/** The time in which the app shows one person's conversations. */
interface Visit {
  userId: AccountId;
  /** False while an administrator sees the app as somebody else. Nothing is then kept on the phone. */
  ownsPhone: boolean;
  hasJoinedChannels: boolean;
  wasLive: boolean;
  hasAsked: boolean;
  loadedAt: Date | null;
  refresh(): Promise<void>;
  /** Threads that the list leaves out on purpose. A new message in one of them is no reason to load the list again. */
  unlisted: Set<string>;
}

/** A user's conversations, with what they haven't read. */
export function createChats() {
  const { current, change, subscribe } = createStore(NO_CHATS);
  const feed = createMessageFeed();
  const marks = keepMarks();
  let visit: Visit | null = null;
  let follower: ReturnType<typeof followMessages> | null = null;
  let sinceLoad: (() => void)[] = [];

  /** Shows this user's conversations from now on. Null shows none. */
  function follow(userId: AccountId | null, ownsPhone = true): void {
    follower?.stop();
    follower = null;
    marks.forget();
    sinceLoad = [];
    change({ ...NO_CHATS, threadsLoading: userId !== null });
    visit = null;
    if (!userId) return;
    const mine: Visit = {
      userId,
      ownsPhone,
      hasJoinedChannels: false,
      wasLive: false,
      hasAsked: false,
      loadedAt: null,
      refresh: shareNextRun(() => load(mine)),
      unlisted: new Set(),
    };
    visit = mine;
    follower = followMessages({
      userId,
      onMessage: hear,
      onJoined(threadId) {
        changed('threads', threadId);
        if (!isListed(threadId)) void findThread(threadId);
      },
      reload: () => Promise.all([feed.tellMissed(), refreshThreads()]),
      isLoaded: () => !current().threadsOldSince && !current().couldNotLoadThreads,
      // The phone hasn't heard of messages that came between the first list and the live connection.
      onLive: (isLive) => {
        if (isLive && !mine.wasLive && mine.hasAsked) {
          afterStart(() => visit === mine && void refreshThreads());
        }
        mine.wasLive ||= isLive;
      },
    });
    follower.watch([]);
    // The first screen shows only how much is unread, so the list of conversations can wait. It is loaded at once if the
    // user opens a conversation before.
    afterStart(() => visit === mine && !mine.hasAsked && void refreshThreads());
  }

  async function refreshThreads(): Promise<void> {
    await visit?.refresh();
  }

  async function load(mine: Visit): Promise<void> {
    if (visit !== mine) return;
    mine.hasAsked = true;
    change({ threadsLoading: true });
    sinceLoad = [];
    const startedAt = marks.now();
    try {
      if (mine.ownsPhone) mine.hasJoinedChannels ||= await autoJoinVisibleChannels(mine.userId);
      const listed = await listThreads(mine.userId);
      const threads = await withPatients(listed, current().threads);
      if (visit !== mine) return;
      const shown = new Set(threads.map(({ id }) => id));
      listed.forEach(({ id }) => !shown.has(id) && mine.unlisted.add(id));
      const gone = current().threads.filter(({ id }) => !shown.has(id));
      mine.loadedAt = new Date();
      change({ threadsOldSince: null, couldNotLoadThreads: false });
      setThreads(marks.putOn(threads, startedAt));
      // Screens that show a removed thread must learn that the user can no longer write there.
      gone.forEach(({ id }) => changed('threads', id));
      follower?.watch([...shown]);
      sinceLoad.forEach((repeat) => repeat());
      // The first screen needs the phone for itself.
      if (mine.ownsPhone) afterStart(() => visit === mine && void keep(mine, threads));
    } catch (error) {
      console.warn('[ChatContext] Failed to refresh threads:', messageOf(error));
      if (visit !== mine) return;
      await showKept();
      if (visit !== mine) return;
      change({ threadsOldSince: mine.loadedAt, couldNotLoadThreads: mine.loadedAt === null });
    } finally {
      if (visit === mine) change({ threadsLoading: false });
    }
  }

  async function keep({ userId, loadedAt }: Visit, threads: ChatThread[]): Promise<void> {
    try {
      await initChatOfflineStorage(userId);
      await cacheThreads(threads);
      await setSyncState(LOADED_AT, loadedAt!.toISOString());
    } catch (error) {
      console.warn('[ChatContext] Failed to keep the threads:', messageOf(error));
    }
  }

  /** Shows the list as this phone last knew it, unless one shows already. */
  async function showKept(): Promise<void> {
    const mine = visit;
    if (!mine?.ownsPhone || mine.loadedAt) return;
    try {
      await initChatOfflineStorage(mine.userId);
      const [threads, loadedAt] = await Promise.all([getCachedThreads(), getSyncState(LOADED_AT)]);
      if (visit !== mine || mine.loadedAt || !loadedAt) return;
      mine.loadedAt = new Date(loadedAt);
      change({ threadsOldSince: mine.loadedAt });
      setThreads(threads);
    } catch (error) {
      console.warn('[ChatContext] Failed to read the kept threads:', messageOf(error));
    }
  }

  function setThreads(threads: ChatThread[]): void {
    const unreadByThread = Object.fromEntries(threads.map(({ id, unreadCount }) => [id, unreadCount]));
    const unreadTotal = threads.reduce((total, { unreadCount }) => total + unreadCount, 0);
    change({ threads, unreadByThread, unreadTotal });
  }

  function updateThread(threadId: string, update: (thread: ChatThread) => Partial<ChatThread>): void {
    const { threads } = current();
    change({
      threads: threads.map((thread) => (thread.id === threadId ? { ...thread, ...update(thread) } : thread)),
    });
  }

  const isListed = (threadId: string) => current().threads.some(({ id }) => id === threadId);

  function hear({ event, row }: LiveChange): void {
    if (!visit || !row) return;
    const message = readMessage(row);
    if (event === 'INSERT') tellOthers(message.threadId);
    if (event === 'UPDATE') {
      feed.tellChanged(message);
      correctLast(message);
    } else if (!feed.tellNew(message)) {
      if (isListed(message.threadId)) count(message);
      else if (!visit.unlisted.has(message.threadId)) void findThread(message.threadId);
    }
  }

  /** Patients' cards and events show what is new in their conversations too. */
  function tellOthers(threadId: string): void {
    const thread = current().threads.find(({ id }) => id === threadId);
    if (thread?.chartId) changed('threads', visit!.userId, 'unread by chart');
    if (thread?.eventId) changed('threads', thread.eventId);
  }

  /** Loads the list again, to find a thread that isn't in it yet. */
  async function findThread(threadId: string): Promise<void> {
    const mine = visit;
    await refreshThreads();
    if (visit !== mine) return;
    if (mine?.loadedAt && !current().threadsOldSince && !isListed(threadId)) mine.unlisted.add(threadId);
    tellOthers(threadId);
  }

  function count(message: NewMessage): void {
    if (message.isSystem || message.senderId === visit?.userId) return;
    const { threadId, text, createdAt } = message;
    const at = Date.parse(createdAt);
    // The list may know of a message before its news comes.
    const raise = () => {
      const thread = current().threads.find(({ id }) => id === threadId);
      if (!thread || thread.lastMessageTimestamp >= at) return;
      addUnread(threadId, 1);
      updateThread(threadId, ({ unreadCount }) => ({
        lastMessage: text,
        lastMessageAt: createdAt,
        lastMessageTimestamp: at,
        // The sender's name comes with the next list.
        lastSenderName: undefined,
        lastSenderAvatarUrl: undefined,
        unreadCount: unreadCount + 1,
        // An archived conversation comes back with a new message.
        isArchived: false,
      }));
    };
    raise();
    repeatAfterLoad(raise);
  }

  /** Corrects a thread's last message in the lists after it was edited or deleted. */
  function correctLast({ threadId, text, createdAt }: NewMessage): void {
    const at = Date.parse(createdAt);
    const last = current().threads.find(({ id }) => id === threadId);
    if (last?.lastMessageTimestamp === at && last.lastMessage !== text)
      updateThreadLastMessage(threadId, text);
  }

  function addUnread(threadId: string, more: number): void {
    const { unreadByThread, unreadTotal } = current();
    change({
      unreadTotal: Math.max(0, unreadTotal + more),
      unreadByThread: { ...unreadByThread, [threadId]: (unreadByThread[threadId] ?? 0) + more },
    });
  }

  /** Marks a thread as read on this phone only. The thread's screen tells the server. */
  function markThreadRead(threadId: string): void {
    const clear = () => {
      const unread = current().unreadByThread[threadId] ?? 0;
      if (unread > 0) addUnread(threadId, -unread);
      if (current().threads.some((thread) => thread.id === threadId && thread.unreadCount > 0)) {
        updateThread(threadId, () => ({ unreadCount: 0 }));
      }
    };
    clear();
    repeatAfterLoad(clear);
  }

  /** Makes a change again once the list that is being loaded has arrived, since that list may not know of it. */
  function repeatAfterLoad(what: () => void): void {
    if (current().threadsLoading) sinceLoad.push(what);
  }

  function updateThreadLastMessage(threadId: string, lastMessage: string): void {
    updateThread(threadId, () => ({ lastMessage }));
  }

  async function refreshUnreadTotal(): Promise<void> {
    const mine = visit;
    if (!mine) return;
    try {
      const unreadTotal = await getUnreadTotal();
      if (visit === mine) change({ unreadTotal });
    } catch (error) {
      console.warn('[ChatContext] Failed to refresh unread total:', messageOf(error));
    }
  }

  /** Shows a thread's new marks at once, and takes them back if they can't be saved. */
  async function mark(
    threadId: string,
    what: string,
    set: ThreadMarks,
    save: (userId: AccountId) => Promise<void>,
  ): Promise<void> {
    const mine = visit;
    const thread = current().threads.find(({ id }) => id === threadId);
    if (!mine) return;
    const saved = marks.set(threadId, set);
    if (what === 'unpin') change({ threads: withoutPin(current().threads, threadId) });
    else updateThread(threadId, () => set);
    try {
      await save(mine.userId);
      saved.keep();
    } catch (error) {
      saved.drop();
      console.warn(`[ChatContext] Failed to ${what} thread:`, messageOf(error));
      if (visit === mine && thread) {
        const before = Object.keys(set).map((name) => [name, thread[name as keyof ThreadMarks]]);
        updateThread(threadId, () => Object.fromEntries(before));
      }
      throw error;
    }
  }

  return {
    current,
    subscribe,
    follow,
    operations: {
      refreshThreads(): Promise<void> {
        void showKept();
        return refreshThreads();
      },
      setThreads,
      setUnreadTotal: (unreadTotal: number) => change({ unreadTotal }),
      refreshUnreadTotal,
      markThreadRead,
      addRealtimeListener(...listener: Parameters<typeof feed.listen>) {
        // The phone hears only of listed conversations. The list leaves out patients who have left, and may still lack this
        // one if they are back in care.
        if (!isListed(listener[0])) void refreshThreads();
        return feed.listen(...listener);
      },
      updateThreadLastMessage,
      pinThreadOptimistic: (threadId: string) =>
        mark(threadId, 'pin', pinned(current().threads), (userId) => pinThread(userId, threadId)),
      unpinThreadOptimistic: (threadId: string) =>
        mark(threadId, 'unpin', { isPinned: false, pinOrder: undefined }, (userId) =>
          unpinThread(userId, threadId),
        ),
      archiveThreadOptimistic: (threadId: string, type: ThreadSection = 'dms') =>
        mark(threadId, 'archive', { isArchived: true }, (userId) => archiveThread(userId, threadId, type)),
      unarchiveThreadOptimistic: (threadId: string, type: ThreadSection = 'dms') =>
        mark(threadId, 'unarchive', { isArchived: false }, (userId) =>
          unarchiveThread(userId, threadId, type),
        ),
      starThreadOptimistic: (threadId: string) =>
        mark(threadId, 'star', { isStarred: true }, (userId) => starThread(userId, threadId)),
      unstarThreadOptimistic: (threadId: string) =>
        mark(threadId, 'unstar', { isStarred: false }, (userId) => unstarThread(userId, threadId)),
    },
  };
}
