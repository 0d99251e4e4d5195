import type { AccountId } from '../../lib/ids';
import { createStore } from '../../lib/state/store';
import { waitAfter } from '../../lib/state/waitAfter';

import { unsentStorage } from './unsentStorage';

interface Options<Item> {
  /** Names it on the phone. */
  kind: string;
  /** Takes up what this writer has left unsent on this phone. */
  takeUp(unsent: [key: string, item: Item][]): void;
  /** The keys of all that waits to be sent. */
  findUnsent(): string[];
  send(key: string): Promise<unknown>;
  /** Shows none of it any more. */
  putAway(): void;
}

/**
 * What somebody writes while they use this phone. It is sent in their name only, and tried again by itself, since often just
 * the answer was lost.
 */
export function retrySchedule<Item>({ kind, takeUp, findUnsent, send, putAway }: Options<Item>) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  const late = createStore<Record<string, boolean>>({});
  /** One after the other, by key. */
  const failures = new Map<string, number>();
  /** When each was tried last. */
  const begun = new Map<string, number>();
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

  /** Also what was refused: somebody may have opened the chart. */
  function sendAll(): void {
    failures.clear();
    for (const key of findUnsent()) void send(key);
  }

  /** A try begins now. */
  function begin(key: string): void {
    callOff(key);
    begun.set(key, performance.now());
  }

  return {
    /** In whose name it is sent now. It changes while something is on its way. */
    writer: () => writer,
    /** Where their work is kept. Of whoever only looks on, nothing is. */
    phone: () => phone,
    isWaiting: (key: string) => timers.has(key),
    begin,
    callOff,
    sendLater,
    /** Of which a try got no answer, also while they are tried again. The others are on their way. */
    late,
    /** Soon, and then ever more slowly: the server may be down. A request that hung has used up some of the wait. */
    sendAgain(key: string): void {
      const count = (failures.get(key) ?? 0) + 1;
      failures.set(key, count);
      late.change({ [key]: true });
      const tookMs = performance.now() - (begun.get(key) ?? 0);
      sendLater(key, Math.max(waitAfter(1), waitAfter(count) - tookMs));
    },
    /** The server has answered. What is changed under the same key later is on its way anew. */
    settle(key: string): void {
      failures.delete(key);
      if (late.current()[key]) late.change({ [key]: false });
    },
    sendAll,
    /**
     * Begins with what this writer has left unsent on this phone. Call what it returns once they are gone. Of whoever only
     * looks on, which is null, nothing stays.
     */
    follow(account: AccountId | null): () => void {
      const own = (phone = account ? unsentStorage<Item>(account, kind) : null);
      writer = account;
      void own?.readAll().then((unsent) => {
        if (phone !== own) return;
        takeUp(unsent);
        sendAll();
      });
      return () => {
        phone = writer = null;
        [...timers.keys()].forEach(callOff);
        putAway();
      };
    },
  };
}
