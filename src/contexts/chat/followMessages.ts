import type { AccountId } from '@/lib/ids';
import { followLive, type Follower, type LiveChange, type LiveOptions } from '@/services/data/live';
import { getDataClient } from '@/services/supabaseData';

/** The longest list that a filter takes. */
const MOST_THREADS = 100;

type Options = Pick<LiveOptions, 'reload' | 'isLoaded' | 'onLive'> & {
  userId: AccountId;
  onMessage: (change: LiveChange) => void;
  /** Somebody has begun a conversation, or has taken the user into one. */
  onJoined: (threadId: string) => void;
};

/** Follows what is written in the user's conversations. `watch` says which these are now. */
export function followMessages({ userId, onMessage, onJoined, reload, isLoaded, onLive }: Options) {
  let filter: string | undefined;
  let follower: Follower | null = null;
  /** Until the newest one is live, those before it go on: nothing may fall between two. */
  let older: Follower[] = [];
  const heard = new Set<string>();

  function hear(change: LiveChange): void {
    const { table, event, row } = change;
    if (table === 'thread_members') return onJoined(String(row?.thread_id));
    if (table === 'access_changes') return void reload?.(performance.now());
    const isNew = event === 'INSERT';
    // Two may tell the same.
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
        // Whoever moves to another state or is no longer staff leaves channels.
        { table: 'access_changes' },
      ],
      getClient: getDataClient,
      onEvent: hear,
      reload,
      isLoaded,
      onLive(isLive) {
        // What was written in a new conversation before now was told to nobody.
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
