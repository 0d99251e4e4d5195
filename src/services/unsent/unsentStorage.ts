import type { AccountId } from '../../lib/ids';
import { messageOf } from '../../lib/text/errorText';

import { keepWritten, written } from '../phoneStore';
import { mayChange } from '../viewedPerson';

const PREFIX = 'sentrova_unsent_';

/**
 * What somebody has written and the server doesn't have yet. It outlives the end of the app and a sign-out, and nobody else
 * on this phone is shown it. An administrator who sees the app as somebody else leaves nothing here.
 */
export function unsentStorage<Item>(writer: AccountId, kind: string) {
  const prefix = `${PREFIX}${writer}_${kind}_`;
  const isKept = mayChange();
  const waiting = new Map<string, Item | null>();
  let isWriting = false;

  /** Writes one item at a time, so that an older state never replaces a newer one. */
  async function write(): Promise<void> {
    if (isWriting) return;
    isWriting = true;
    for (const [key, item] of waiting) {
      waiting.delete(key);
      const change =
        item === null ? written.removeItem(prefix + key) : keepWritten(prefix + key, JSON.stringify(item));
      await change.catch((error) => console.warn('[Unsent] The phone keeps nothing:', messageOf(error)));
    }
    isWriting = false;
  }

  return {
    /**
     * Whether this is still the account's storage. It isn't once somebody else has signed in, or when an administrator has
     * begun or ended seeing the app as somebody else.
     */
    isOf: (account: AccountId) => account === writer && isKept === mayChange(),
    keep(key: string, item: Item): void {
      if (!isKept) return;
      waiting.set(key, item);
      void write();
    },
    drop(key: string): void {
      if (!isKept) return;
      waiting.set(key, null);
      void write();
    },
    async readAll(): Promise<[key: string, item: Item][]> {
      if (!isKept) return [];
      const keys = (await written.getAllKeys()).filter((key) => key.startsWith(prefix));
      const stored = await written.multiGet(keys);
      return stored.flatMap(([key, text]) =>
        text ? [[key.slice(prefix.length), JSON.parse(text) as Item]] : [],
      );
    },
  };
}

/**
 * The kinds of unsent items that this writer has left on this phone. While an administrator sees the app as somebody else,
 * there are none.
 */
export async function findUnsentKinds(writer: AccountId): Promise<string[]> {
  const prefix = `${PREFIX}${writer}_`;
  const keys = mayChange() ? await written.getAllKeys() : [];
  return keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length).split('_')[0]!);
}

/** The database's error codes for a broken rule, a missing right and a missing record. */
const REFUSALS = /^(P0001|PGRST116|2[23]\w{3}|42\w{3})$/;

/** Whether the server has rejected what was sent. Any other failure may pass, and is worth another try. */
export function isRefused(error: unknown): boolean {
  return REFUSALS.test(String((error as { code?: unknown } | null)?.code));
}
