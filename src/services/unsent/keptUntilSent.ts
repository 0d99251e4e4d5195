import { createQueues } from '../../lib/state/createQueue';
import { createStore } from '../../lib/state/store';
import { messageOf } from '../../lib/text/errorText';

import { isRefused } from './unsentStorage';
import { retrySchedule } from './retrySchedule';

interface Options<Item> {
  /** The items' name in the phone's storage. */
  kind: string;
  /** Begins the log's line about a failure. */
  tag: string;
  /** Sends an item, and drops it once the server has all of it. An earlier try may have arrived already. */
  deliver(item: Item, id: string): Promise<void>;
  /** The server has rejected the item. Unless it is dropped here, it is sent again with the others at the next `sendAll`. */
  onRefused?(id: string, error: unknown): void;
}

export type Outcome = 'sent' | 'kept' | { refused: unknown };

/**
 * Items that are sent by themselves, at once or when the server can be reached again. Until then they stay on the phone,
 * also when the app is closed, and wait for their writer: nobody else sees or sends them.
 */
export function keptUntilSent<Item extends object>({ kind, tag, deliver, onRefused }: Options<Item>) {
  const items = createStore<Record<string, Item | undefined>>({});
  /** Sends each item one try after another: an older state must not replace a newer one on the server. */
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
