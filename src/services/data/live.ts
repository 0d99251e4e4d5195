import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js';
import { AppState } from 'react-native';

import { mergeCalls } from '@/lib/state/mergeCalls';

import { isConnected, watchConnection } from '../connection';
import { getDataClient, subscribeChannel, type DataClient } from '../supabaseData';

/** Changes of a live table. Without an event: all of them. The filter is the hosted service's, such as `event=eq.12`. */
export interface Feed {
  table: string;
  event?: 'INSERT' | 'UPDATE' | 'DELETE';
  filter?: string;
}

export interface LiveChange<Row extends object = Record<string, unknown>> {
  table: string;
  event: 'INSERT' | 'UPDATE' | 'DELETE';
  /** The row as it is now. Null if it was deleted. */
  row: Row | null;
  /** The row as it was before. Of a changed or deleted row at least the key is known. */
  old: Partial<Row>;
}

export interface LiveOptions {
  /** The channel's name. */
  name: string;
  feeds: readonly Feed[];
  /**
   * Takes single changes, in place of a load for each. Changes that happen while there is no connection are never reported.
   */
  onEvent?: (change: LiveChange) => void;
  /**
   * Loads everything again: after changes (unless `onEvent` takes them), and whenever a change may have been missed, as
   * after a lost connection. A load that began after `since`, a time of `performance.now()`, is new enough.
   */
  reload?: (since: number) => Promise<unknown> | unknown;
  /** When a change has caused a load, the next change waits this long for its own. */
  pauseMs?: number;
  /** If this returns false, the data is loaded again when the user comes back to the app. */
  isLoaded?: () => boolean;
  /** How often to ask while there is no live connection. */
  pollMs?: number;
  onLive?: (isLive: boolean) => void;
  /** For following with another data client than the current one. */
  getClient?: () => DataClient;
}

export interface Follower {
  reload(): void;
  stop(): void;
}

const POLL_MS = 30_000;
/**
 * How often to follow the tables anew, and to load, while the live connection stands. The service may have forgotten who
 * follows them, as after an update of its own, and tells nobody.
 */
const CALM_POLL_MS = 5 * 60_000;
/**
 * How long after the live connection is lost to load. Changes may have been missed before the loss was noticed. If the
 * connection comes back sooner, that causes a load anyway.
 */
const LOST_ASK_MS = 5_000;
const MERGED_MS = 400;
const REOPENED_AFTER_MS = 2_000;
const SLOW_START_MS = 1_000;
/** Once the network is back, the live connection mostly follows within this time, and then all is loaded anyway. */
const LIVE_AGAIN_MS = 3_000;
const ANSWERS_WITHIN_MS = 2_000;

let isRenewing = false;

/**
 * After a lost network the old live connection can look alive for a minute. The client opens a new one, with all its
 * channels, when a heartbeat is due and the last is still unanswered. So this sends two at once.
 */
function renewConnections(): void {
  if (isRenewing) return;
  isRenewing = true;
  watchConnection((isBack) => {
    const { realtime } = getDataClient();
    if (!isBack || !realtime.isConnected()) return;
    void realtime.sendHeartbeat();
    void realtime.sendHeartbeat();
  });
}

const asked = new Map<DataClient, Promise<boolean>>();

/**
 * Whether the live connection still stands. All who ask at the same time share one heartbeat. Changes that the server sent
 * before its answer have been reported by then.
 */
export function stillStands(client: DataClient = getDataClient()): Promise<boolean> {
  const answer = asked.get(client) ?? hearsHeartbeat(client).finally(() => asked.delete(client));
  asked.set(client, answer);
  return answer;
}

function hearsHeartbeat({ realtime }: DataClient): Promise<boolean> {
  return new Promise((resolve) => {
    const late = setTimeout(() => resolve(false), ANSWERS_WITHIN_MS);
    realtime.onHeartbeat((status) => {
      if (status === 'sent') return;
      clearTimeout(late);
      resolve(status === 'ok');
    });
    // A heartbeat that is under way will do. A second one beside it would end the connection, so the next regular one is put
    // off.
    if (realtime.pendingHeartbeatRef) return;
    clearTimeout(realtime.heartbeatTimer);
    void realtime.sendHeartbeat();
  });
}

/** Follows changes of tables, and reloads when needed, until it is stopped. The first load is up to the caller. */
export function followLive({
  name,
  feeds,
  onEvent,
  reload = () => {},
  pauseMs = MERGED_MS,
  isLoaded = () => true,
  pollMs = POLL_MS,
  onLive,
  getClient = getDataClient,
}: LiveOptions): Follower {
  const load = async (since: number) => {
    loadedAt = Date.now();
    try {
      await reload(since);
    } catch {
      // `reload` reports its own failures. After a failure the next return to the app loads again.
      loadedAt = 0;
    }
  };
  const reloads = mergeCalls(load, MERGED_MS);
  const changes = pauseMs === MERGED_MS ? reloads : mergeCalls(load, pauseMs);
  const startedAt = performance.now();
  let loadedAt = Date.now();
  let channel: { unsubscribe(): void } | null = null;
  let opened = 0;
  let isLive = false;
  let wasLive = false;
  let isStopped = false;
  let reopening: ReturnType<typeof setTimeout> | undefined;
  let polling: ReturnType<typeof setInterval> | undefined;
  let lost: ReturnType<typeof setTimeout> | undefined;

  function open(): void {
    const mine = ++opened;
    channel?.unsubscribe();
    const isOver = () => isStopped || mine !== opened;
    channel = subscribeChannel(
      getClient(),
      name,
      (channel) => {
        for (const { table, event = '*', filter } of feeds) {
          const wanted = { event: event as '*', schema: 'public', table, ...(filter && { filter }) };
          channel.on('postgres_changes', wanted, tell);
        }
        return channel.on('system', {}, ({ extension, status }) => {
          if (!isOver() && extension === 'postgres_changes') hearOfTables(status === 'ok');
        });
      },
      (status) => {
        if (isOver()) return;
        // A channel that is subscribed may take ten seconds more to follow its tables.
        if (status !== 'SUBSCRIBED') show(false);
        // A sign-out or an impersonation closes all channels. Screens that are still open need a new one.
        if (status === 'CLOSED') reopening = setTimeout(open, REOPENED_AFTER_MS);
      },
    );
  }

  function hearOfTables(areFollowed: boolean): void {
    // The server has begun anew to follow the tables, and may have missed changes before that.
    if (isLive && areFollowed) reloads.ask();
    show(areFollowed);
  }

  function tell(payload: RealtimePostgresChangesPayload<Record<string, unknown>>): void {
    if (isStopped) return;
    if (!onEvent) return changes.ask();
    const { table, eventType: event } = payload;
    onEvent({ table, event, row: event === 'DELETE' ? null : payload.new, old: payload.old ?? {} });
  }

  function show(nowLive: boolean): void {
    if (nowLive === isLive) return;
    isLive = nowLive;
    poll();
    clearTimeout(lost);
    if (!isLive) lost = setTimeout(ask, LOST_ASK_MS);
    onLive?.(isLive);
    // Changes between two connections, or before a slow first one, weren't reported.
    if (isLive && (wasLive || performance.now() - startedAt > SLOW_START_MS)) reloads.ask();
    wasLive ||= isLive;
  }

  function poll(): void {
    clearInterval(polling);
    const catchUp = () => {
      if (isLive) open();
      // The service may never confirm that it follows the tables, so the load doesn't wait for that.
      ask();
    };
    polling = setInterval(catchUp, isLive ? CALM_POLL_MS : pollMs);
  }

  function ask(): void {
    if (!isConnected()) return;
    if (AppState.currentState === 'active') reloads.ask();
    // The client doesn't reconnect while another browser tab is in front.
    else if (!isLive) getClient().realtime.connect();
  }

  async function comeBack(): Promise<void> {
    const isNew = isLive && isLoaded() && Date.now() - loadedAt < CALM_POLL_MS;
    // The connection may also turn out to be lost while it is asked.
    if (!isNew || !(await stillStands(getClient())) || !isLive) reloads.ask();
  }

  let wasAway = false;
  const returns = AppState.addEventListener('change', (state) => {
    if (state === 'active' && wasAway) void comeBack();
    wasAway = state !== 'active';
  });
  const stopWatching = watchConnection((isBack) => {
    if (!isBack) return show(false);
    clearTimeout(lost);
    lost = setTimeout(ask, LIVE_AGAIN_MS);
  });
  renewConnections();
  open();
  poll();

  return {
    reload: changes.ask,
    stop() {
      isStopped = true;
      reloads.stop();
      changes.stop();
      clearInterval(polling);
      clearTimeout(lost);
      clearTimeout(reopening);
      returns.remove();
      stopWatching();
      channel?.unsubscribe();
    },
  };
}
