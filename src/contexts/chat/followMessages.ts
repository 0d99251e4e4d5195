import type { AccountId } from '@/lib/ids';
import { followLive, type Follower, type LiveChange, type LiveOptions } from '@/services/data/live';
import { getDataClient } from '@/services/supabaseData';

/** The hosted service refuses a filter that names 70 threads. */
const MOST_THREADS = 60;

type Options = Pick<LiveOptions, 'reload' | 'isLoaded' | 'onLive'> & {
  userId: AccountId;
  onMessage: (change: LiveChange) => void;
  /** Called when the user has become a member of a conversation. */
  onJoined: (threadId: string) => void;
};

/** Follows what is written in the user's conversations. `watch` says which these are now. */
export function followMessages({ userId, onMessage, onJoined, reload, isLoaded, onLive }: Options) {
  let filter: string | undefined;
  let follower: Follower | null = null;
  /** Earlier live connections. They go on until the newest one stands, so that no message gets lost in between. */
  let older: Follower[] = [];
  const heard = new Set<string>();

  function hear(change: LiveChange): void {
    const { table, event, row } = change;
    if (table === 'thread_members') return onJoined(String(row?.thread_id));
    if (table === 'access_changes') return void reload?.(performance.now());
    const isNew = event === 'INSERT';
    // Two connections may report the same message.
    if (isNew && heard.has(String(row?.id))) return;
    if (isNew) heard.add(String(row?.id));
    onMessage(change);
  }

  function stopOlder(): void {
    older.forEach(({ stop }) => stop());
    older = [];
  }

  function watch(threadIds: string[]): void {
    const isShort = threadIds.length > 0 && threadIds.length <= MOST_THREADS;
    const wanted = isShort ? `thread_id=in.(${[...threadIds].sort().join(',')})` : undefined;
    if (follower && wanted === filter) return;
    const isRenewed = filter !== undefined;
    filter = wanted;
    if (follower) older.push(follower);
    follower = followLive({
      name: 'global-messages',
      feeds: [
        { table: 'messages', ...(wanted && { filter: wanted }) },
        { table: 'thread_members', event: 'INSERT', filter: `user_id=eq.${userId}` },
        // Somebody who moves to another state or is no longer staff is removed from channels.
        { table: 'access_changes' },
      ],
      getClient: getDataClient,
      onEvent: hear,
      reload,
      isLoaded,
      onLive(isLive) {
        // The phone hasn't heard of messages that came in a new conversation before this connection stood.
        if (isLive && older.length > 0 && isRenewed) void reload?.(performance.now());
        if (isLive) stopOlder();
        onLive?.(isLive);
      },
    });
  }

  return {
    watch,
    stop(): void {
      stopOlder();
      follower?.stop();
    },
  };
}
