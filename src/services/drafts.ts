import AsyncStorage from '@react-native-async-storage/async-storage';

import type { AccountId } from '../lib/ids';

import { keyAt, placeOf } from './device/draftPlaces';
import { keptFiles } from './device/keptFiles';
import { keepWritten } from './phoneStore';

const PREFIX = 'sentrova_draft_';
const SENT_PREFIX = 'sentrova_sent_';
const ASIDE_PREFIX = 'sentrova_aside_';
const asideOf = (writer: AccountId) => `${ASIDE_PREFIX}${writer}_`;

async function keysOf(beginning: string, prefix = PREFIX): Promise<string[]> {
  const keys = await AsyncStorage.getAllKeys();
  return keys.filter((key) => key.startsWith(prefix + beginning));
}

/** Begins the keys of drafts that outlive a sign-out. */
const OWNED = 'of ';

/** For what must not get lost, such as a patient's vital signs: it waits for its writer, and nobody else finds it. */
export const ownedKey = (writer: AccountId | null | undefined, key: string) =>
  writer ? `${OWNED}${writer} ${key}` : key;

const isOwned = (key: string) => key.startsWith(PREFIX + OWNED) || key.startsWith(SENT_PREFIX + OWNED);

const watchers = new Set<() => void>();
const tell = () => watchers.forEach((watcher) => watcher());

async function listKept(): Promise<string[]> {
  const keys = await AsyncStorage.getAllKeys();
  return [PREFIX, SENT_PREFIX].flatMap((prefix) =>
    keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length)),
  );
}

const placeIn = async (prefix: string, key: string) => prefix + (await placeOf(key, listKept));

/** Long texts that somebody is writing. The key says to what one belongs. */
export const drafts = {
  read: (key: string): Promise<string | null> =>
    placeIn(PREFIX, key)
      .then((place) => AsyncStorage.getItem(place))
      .catch(() => null),
  /** How many there are whose key begins so. Those that outlive a sign-out don't count. */
  count: (beginning = ''): Promise<number> =>
    keysOf(beginning).then(
      (keys) => keys.filter((key) => !isOwned(key)).length,
      () => 0,
    ),
  /** By their keys. */
  async findAll<Value>(beginning: string): Promise<Map<string, Value>> {
    try {
      const found = new Map<string, Value>();
      for (const [place, text] of await AsyncStorage.multiGet(await keysOf(beginning))) {
        const key = keyAt(place.slice(PREFIX.length));
        const isOthers = found.has(key) && place !== (await placeIn(PREFIX, key));
        if (text && !isOthers) found.set(key, JSON.parse(text) as Value);
      }
      return found;
    } catch {
      return new Map();
    }
  },
  keep: (key: string, text: string): Promise<unknown> =>
    placeIn(PREFIX, key)
      .then((place) => keepWritten(place, text))
      .finally(tell),
  drop: (key: string): Promise<void> =>
    placeIn(PREFIX, key)
      .then((place) => AsyncStorage.removeItem(place))
      .catch(() => {})
      .finally(tell),
  /** Calls after each change, until the returned function is called. */
  watch(watcher: () => void): () => void {
    watchers.add(watcher);
    return () => void watchers.delete(watcher);
  },
};

export interface SentId {
  id: string;
  /** What makes it this record: with another one it gets another id. */
  identity?: string;
}

/**
 * The ids of new records that were sent and of which nobody knows yet whether they have arrived. The next try takes the same
 * one, also after the end of the app: the draft is still there then.
 */
export const sentIds = {
  async find(key: string): Promise<SentId | null> {
    const last = await AsyncStorage.getItem(await placeIn(SENT_PREFIX, key)).catch(() => null);
    return last ? (JSON.parse(last) as SentId) : null;
  },
  async take(key: string, makeId: () => string, identity?: string): Promise<string> {
    const last = await sentIds.find(key);
    if (last && last.identity === identity) return last.id;
    const sent: SentId = { id: makeId(), identity };
    await AsyncStorage.setItem(await placeIn(SENT_PREFIX, key), JSON.stringify(sent)).catch(() => {});
    return sent.id;
  },
  hasArrived: (key: string): Promise<void> =>
    placeIn(SENT_PREFIX, key)
      .then((place) => AsyncStorage.removeItem(place))
      .catch(() => {}),
};

/** Photos and films that were picked for what is being written. */
export const draftFiles = keptFiles('drafts');
/** Those of drafts that outlive a sign-out. */
export const ownedFiles = keptFiles('owned');

async function keysOfSession(): Promise<string[]> {
  const keys = [...(await keysOf('')), ...(await keysOf('', SENT_PREFIX))];
  return keys.filter((key) => !isOwned(key));
}

/** The next person on this phone sees none. */
export async function forgetDrafts(): Promise<void> {
  // Those that were set aside may need theirs.
  if ((await keysOf('', ASIDE_PREFIX)).length === 0) await draftFiles.forgetAll().catch(() => {});
  await AsyncStorage.multiRemove(await keysOfSession());
}

/** For a session that ends without its person's doing: what they were writing waits until they are back. */
export async function setDraftsAside(writer: AccountId): Promise<void> {
  const begun = await AsyncStorage.multiGet(await keysOfSession());
  const aside = begun.map(([key, text]): [string, string] => [asideOf(writer) + key, text ?? '']);
  if (aside.length > 0) await AsyncStorage.multiSet(aside);
}

export async function takeDraftsBack(writer: AccountId): Promise<void> {
  const aside = asideOf(writer);
  const kept = await AsyncStorage.multiGet(await keysOf('', aside));
  if (kept.length === 0) return;
  await AsyncStorage.multiSet(kept.map(([key, text]) => [key.slice(aside.length), text ?? '']));
  await AsyncStorage.multiRemove(kept.map(([key]) => key));
}
