import type { AccountId } from '../lib/ids';
import { createQueues } from '../lib/state/createQueue';
import { createStore } from '../lib/state/store';
import { messageOf } from '../lib/text/errorText';

import { isRefused, unsentWork } from './unsentWork';

const TRIED_AGAIN_MS = 30_000;

interface Options<Item> {
  /** Names them on the phone. */
  kind: string;
  /** Begins the log's line about a failure. */
  tag: string;
  /** Sends it, and drops it once the server has all of it. It may have arrived before. */
  deliver(item: Item, id: string): Promise<void>;
  /** The server doesn't take it as it is. Unless it is dropped here, it is tried again with the rest. */
  onRefused?(id: string, error: unknown): void;
}

export type Outcome = 'sent' | 'kept' | { refused: unknown };

/**
 * What the server gets by itself, at once or when it can be reached again. Until then it stays on the phone, also after the
 * end of the app, and waits for its writer: nobody else is shown it or sends it.
 */
export function keptUntilSent<Item extends object>({ kind, tag, deliver, onRefused }: Options<Item>) {
  const items = createStore<Record<string, Item | undefined>>({});
  /** An older state never lands on a newer one. */
  const inTurn = createQueues();
  let writer: AccountId | null = null;
  let phone: ReturnType<typeof unsentWork<Item>> | null = null;
  let retry: ReturnType<typeof setTimeout> | undefined;

  const find = (id: string) => items.current()[id];

  function send(id: string): Promise<Outcome> {
    return inTurn(id, async () => {
      try {
        const item = find(id);
        if (item) await deliver(item, id);
        return 'sent';
      } catch (error) {
        console.warn(tag, 'not sent yet:', messageOf(error));
        if (find(id) && isRefused(error)) {
          onRefused?.(id, error);
          return { refused: error };
        }
        clearTimeout(retry);
        retry = setTimeout(sendAll, TRIED_AGAIN_MS);
        return 'kept';
      }
    });
  }

  /** What was refused is tried again too: somebody may have opened the chart. */
  function sendAll(): void {
    for (const id in items.current()) if (find(id)) void send(id);
  }

  return {
    items,
    find,
    /** In whose name it is sent now. It changes while something is on its way. */
    writer: () => writer,
    keep(id: string, item: Item): void {
      items.change({ [id]: item });
      phone?.keep(id, item);
    },
    drop(id: string): void {
      items.change({ [id]: undefined });
      phone?.drop(id);
    },
    send,
    sendAll,
    /**
     * Begins with what this writer has left unsent on this phone. Call what it returns once they are gone. Of whoever only
     * looks on, which is null, nothing stays.
     */
    follow(account: AccountId | null): () => void {
      const own = (phone = account ? unsentWork<Item>(account, kind) : null);
      writer = account;
      void own?.readAll().then((unsent) => {
        if (phone !== own) return;
        for (const [id, item] of unsent) if (!find(id)) items.change({ [id]: item });
        sendAll();
      });
      return () => {
        phone = writer = null;
        clearTimeout(retry);
        for (const id in items.current()) items.change({ [id]: undefined });
      };
    },
  };
}
