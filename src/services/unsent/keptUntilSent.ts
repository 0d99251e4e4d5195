import { createQueues } from '../../lib/state/createQueue';
import { createStore } from '../../lib/state/store';
import { messageOf } from '../../lib/text/errorText';

import { isRefused } from './unsentStorage';
import { retrySchedule } from './retrySchedule';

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
  const { writer, phone, begin, late, sendAgain, settle, sendAll, follow } = retrySchedule<Item>({
    kind,
    takeUp(unsent) {
      for (const [id, item] of unsent) if (!find(id)) items.change({ [id]: item });
    },
    findUnsent,
    send,
    putAway() {
      for (const id in items.current()) items.change({ [id]: undefined });
    },
  });

  const find = (id: string) => items.current()[id];

  function findUnsent(): string[] {
    return Object.keys(items.current()).filter(find);
  }

  function send(id: string): Promise<Outcome> {
    return inTurn(id, async () => {
      begin(id);
      try {
        const item = find(id);
        if (item) await deliver(item, id);
        settle(id);
        return 'sent';
      } catch (error) {
        console.warn(tag, 'not sent yet:', messageOf(error));
        if (find(id) && isRefused(error)) {
          settle(id);
          onRefused?.(id, error);
          return { refused: error };
        }
        if (find(id)) sendAgain(id);
        return 'kept';
      }
    });
  }

  return {
    items,
    late,
    find,
    findUnsent,
    writer,
    keep(id: string, item: Item): void {
      items.change({ [id]: item });
      phone()?.keep(id, item);
    },
    drop(id: string): void {
      items.change({ [id]: undefined });
      phone()?.drop(id);
    },
    send,
    sendAll,
    follow,
  };
}
