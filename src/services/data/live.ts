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
  /** As it is now; of a deleted one nothing. */
  row: Row | null;
  /** Of a changed or deleted row at least its key. */
  old: Partial<Row>;
}

export interface LiveOptions {
  /** The channel's name. */
  name: string;
  feeds: readonly Feed[];
  /** For those who apply single changes. They still need `reload`: what happens without a connection is told to nobody. */
  onEvent?: (change: LiveChange) => void;
  /**
   * Loads all anew: after changes (unless `onEvent` takes them), after a lost connection and when the app comes back. A
   * load that began after the time that it is given will do: that is of `performance.now()`.
   */
  reload?: (since: number) => Promise<unknown> | unknown;
  /** After a load for a change, the next change waits for so long. */
  pauseMs?: number;
  /** Whether the last load came to an end. If not, whoever comes back to the app needs another. */
  isLoaded?: () => boolean;
  /** How often to ask while there is no live connection. */
  pollMs?: number;
  onLive?: (isLive: boolean) => void;
  /** Who follows, if not the signed-in user. */
  getClient?: () => DataClient;
}

export interface Follower {
  reload(): void;
  stop(): void;
}

const POLL_MS = 30_000;
/** While the live connection tells of changes, asking is only for what it may have missed. */
const CALM_POLL_MS = 5 * 60_000;
/** Nothing may have been told for a while before a broken connection shows. One that comes back at once loads by itself. */
const LOST_ASK_MS = 5_000;
const MERGED_MS = 400;
const REOPENED_AFTER_MS = 2_000;
const SLOW_START_MS = 1_000;
/** Once the network is back, the live connection mostly follows within this time, and then all is loaded anyway. */
const LIVE_AGAIN_MS = 3_000;
const ANSWERS_WITHIN_MS = 2_000;

let isRenewing = false;

/**
 * After a lost network the old connection can look alive for a minute. A heartbeat that is still unanswered when the next
 * one is due makes the client open another, with all its channels.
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

/** Whether the live connection still stands: asked once for all who follow. Whatever it told meanwhile comes before. */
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
    // One that is under way will do. Another beside it would end the connection, as would the next one that is due.
    if (realtime.pendingHeartbeatRef) return;
    clearTimeout(realtime.heartbeatTimer);
    void realtime.sendHeartbeat();
  });
}

/** Keeps something up to date for as long as it is followed. It doesn't load by itself at the start. */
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
      // Whoever loads tells of failures. Who comes back to the app needs another.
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
    channel = subscribeChannel(
      getClient(),
      name,
      (channel) =>
        feeds.reduce((built, { table, event = '*', filter }) => {
          const wanted = { event: event as '*', schema: 'public', table, ...(filter && { filter }) };
          return built.on('postgres_changes', wanted, tell);
        }, channel),
      (status) => {
        if (isStopped || mine !== opened) return;
        show(status === 'SUBSCRIBED');
        // A sign-out or an impersonation closes all channels; whoever still follows wants another one.
        if (status === 'CLOSED') reopening = setTimeout(open, REOPENED_AFTER_MS);
      },
    );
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
    // Between two connections, and before a slow first one, changes went by untold.
    if (isLive && (wasLive || performance.now() - startedAt > SLOW_START_MS)) reloads.ask();
    wasLive ||= isLive;
  }

  function poll(): void {
    clearInterval(polling);
    polling = setInterval(ask, isLive ? CALM_POLL_MS : pollMs);
  }

  function ask(): void {
    if (AppState.currentState === 'active' && isConnected()) reloads.ask();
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
