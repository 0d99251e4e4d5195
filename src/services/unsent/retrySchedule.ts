import { AppState } from 'react-native';

import type { AccountId } from '../../lib/ids';
import { createStore } from '../../lib/state/store';
import { waitAfter } from '../../lib/state/waitAfter';

import { unsentStorage } from './unsentStorage';

interface Options<Item> {
  /** The items' name in the phone's storage. */
  kind: string;
  /** Takes up what this writer has left unsent on this phone. */
  takeUp(unsent: [key: string, item: Item][]): void;
  /** The keys of all that waits to be sent. */
  findUnsent(): string[];
  send(key: string): Promise<unknown>;
  /** Removes all items from the screens, because their writer has gone. */
  putAway(): void;
}

/**
 * Decides when to send what somebody has written, and when to try again, since often just the answer was lost. Everything is
 * sent in its writer's name only.
 */
export function retrySchedule<Item>({ kind, takeUp, findUnsent, send, putAway }: Options<Item>) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  const late = createStore<Record<string, boolean>>({});
  /** By key, how many tries in a row have failed. */
  const failures = new Map<string, number>();
  /** By key, when the last try began. */
  const lastTryAt = new Map<string, number>();
  let writer: AccountId | null = null;
  let phone: ReturnType<typeof unsentStorage<Item>> | null = null;

  function callOff(key: string): void {
    clearTimeout(timers.get(key));
    timers.delete(key);
  }

  function sendLater(key: string, ms: number): void {
    callOff(key);
    timers.set(
      key,
      setTimeout(() => void send(key), ms),
    );
  }

  /** Sends all that waits, also what the server has refused: the reason may be gone, such as a closed chart. */
  function sendAll(): void {
    failures.clear();
    for (const key of findUnsent()) void send(key);
  }

  function begin(key: string): void {
    callOff(key);
    lastTryAt.set(key, performance.now());
  }

  return {
    /** In whose name items are sent now. It may change while one is being sent. */
    writer: () => writer,
    /**
     * The phone's storage for the writer's items. Null while nothing is kept: when nobody is signed in, or an administrator
     * sees the app as somebody else.
     */
    phone: () => phone,
    isWaiting: (key: string) => timers.has(key),
    begin,
    callOff,
    sendLater,
    /**
     * By key, whether a try has failed and the server hasn't answered since. It stays true while the item is being sent
     * again.
     */
    late,
    /**
     * Tries again soon, and then ever more slowly, since the server may be down. The time that a hanging request took counts
     * as waiting.
     */
    sendAgain(key: string): void {
      const count = (failures.get(key) ?? 0) + 1;
      failures.set(key, count);
      late.change({ [key]: true });
      const tookMs = performance.now() - (lastTryAt.get(key) ?? 0);
      sendLater(key, Math.max(waitAfter(1), waitAfter(count) - tookMs));
    },
    /** Call this when the server has answered: earlier failures no longer count. */
    settle(key: string): void {
      failures.delete(key);
      if (late.current()[key]) late.change({ [key]: false });
    },
    sendAll,
    /**
     * Begins to send in this account's name, first what it has left unsent on this phone. Call the returned function when
     * its user has gone. While an administrator sees the app as somebody else, the account is null, and nothing is kept.
     */
    follow(account: AccountId | null): () => void {
      const own = (phone = account ? unsentStorage<Item>(account, kind) : null);
      writer = account;
      void own?.readAll().then((unsent) => {
        if (phone !== own) return;
        takeUp(unsent);
        sendAll();
      });
      // Timers rest while the app is in the background, and somebody may not open it again for hours.
      const listener = AppState.addEventListener('change', (state) => {
        if (state === 'background') for (const key of [...timers.keys()]) void send(key);
      });
      return () => {
        listener.remove();
        phone = writer = null;
        [...timers.keys()].forEach(callOff);
        putAway();
      };
    },
  };
}
