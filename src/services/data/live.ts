import type { RealtimePostgresChangesPayload } from '@supabase/supabase-js';
import { AppState } from 'react-native';

import { mergeCalls } from '@/lib/state/mergeCalls';

import { isConnected, watchConnection, whenConnected } from '../connection';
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

let isRenewing = false;

/**
 * After a lost network the old connection can look alive for a minute. A heartbeat that is still unanswered when the next
 * one is due makes the client open another, with all its channels.
 */
function renewConnections(): void {
  if (isRenewing) return;
  isRenewing = true;
  whenConnected(() => {
    const { realtime } = getDataClient();
    if (!realtime.isConnected()) return;
    void realtime.sendHeartbeat();
    void realtime.sendHeartbeat();
  });
}

/** Keeps something up to date for as long as it is followed. It doesn't load by itself at the start. */
export function followLive({
  name,
  feeds,
  onEvent,
  reload = () => {},
  pollMs = POLL_MS,
  onLive,
  getClient = getDataClient,
}: LiveOptions): Follower {
  const reloads = mergeCalls(reload, MERGED_MS);
  const startedAt = performance.now();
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
    if (!onEvent) return reloads.ask();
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

  let wasAway = false;
  const returns = AppState.addEventListener('change', (state) => {
    if (state === 'active' && wasAway) reloads.ask();
    wasAway = state !== 'active';
  });
  const stopWatching = watchConnection((isBack) => {
    if (isBack) reloads.ask();
    else show(false);
  });
  renewConnections();
  open();
  poll();

  return {
    reload: reloads.ask,
    stop() {
      isStopped = true;
      reloads.stop();
      clearInterval(polling);
      clearTimeout(lost);
      clearTimeout(reopening);
      returns.remove();
      stopWatching();
      channel?.unsubscribe();
    },
  };
}
