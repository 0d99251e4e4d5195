import AsyncStorage from '@react-native-async-storage/async-storage';

import type { AccountId } from '../../lib/ids';
import { randomUuid } from '../../lib/randomUuid';
import { createQueue } from '../../lib/state/createQueue';

import { keyAt, placeOf } from '../device/draftPlaces';
import { keptFiles } from '../device/keptFiles';
import { keepWritten, readWritten } from '../phoneStore';
import { mayChange } from '../viewedPerson';

const PREFIX = 'sentrova_draft_';
const SENT_PREFIX = 'sentrova_sent_';

let writer: AccountId | null = null;

/**
 * Whose drafts are read and kept from now on. They wait for their writer, also over a sign-out, and nobody else who uses this
 * phone finds them. It holds until the next one signs in: screens keep their last words as they close.
 */
export function writeAs(account: AccountId): void {
  writer = account;
}

/** For what ends later: by then somebody else may have signed in. */
export const whoWrites = () => writer;

const own = (key: string, of = writer) => (of ? `of ${of} ${key}` : key);

const watchers = new Set<() => void>();
const tell = () => watchers.forEach((watcher) => watcher());

/** Hears what has arrived, and says whether its writer goes on with what the phone keeps. */
type GoesOn = (arrived: string) => boolean;
/** With its writer's own key for each. */
const openForms = new Map<GoesOn, string>();

/** What arrives must not take with it what is written at the same moment. */
const inTurn = createQueue();

async function listKept(): Promise<string[]> {
  const keys = await AsyncStorage.getAllKeys();
  return [PREFIX, SENT_PREFIX].flatMap((prefix) =>
    keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length)),
  );
}

const placeIn = async (prefix: string, ownKey: string) => prefix + (await placeOf(ownKey, listKept));

const readKept = async (prefix: string, ownKey: string) =>
  AsyncStorage.getItem(await placeIn(prefix, ownKey)).catch(() => null);

// Whoever only looks on finds neither their own drafts nor that person's, and leaves none.
const read = async (prefix: string, ownKey: string) => (mayChange() ? readKept(prefix, ownKey) : null);

const dropKept = async (prefix: string, ownKey: string) =>
  AsyncStorage.removeItem(await placeIn(prefix, ownKey)).catch(() => {});

const drop = async (prefix: string, ownKey: string) => (mayChange() ? dropKept(prefix, ownKey) : undefined);

/** By their own keys: the drafts of new records that are being sent. */
const onTheirWay = new Set<string>();
/** Ends, with an id, the key of what was begun while the one before was on its way. */
const NEXT = ' next ';

/** One that was begun while another was on its way gets that one's place, which is free again. */
async function moveUp(ownKey: string): Promise<string | null> {
  const isOpen = (next: string) => [...openForms.values()].includes(next);
  const left = (await listKept().catch(() => [])).map(keyAt).filter((key) => key.startsWith(ownKey + NEXT));
  for (const next of new Set(left)) {
    const text = onTheirWay.has(next) || isOpen(next) ? null : await read(PREFIX, next);
    if (text === null) continue;
    const sent = await read(SENT_PREFIX, next);
    if (sent) await keepWritten(await placeIn(SENT_PREFIX, ownKey), sent);
    if (!(await keepWritten(await placeIn(PREFIX, ownKey), text))) return null;
    await Promise.all([drop(PREFIX, next), drop(SENT_PREFIX, next)]);
    return text;
  }
  return null;
}

/** Long texts that somebody is writing. The key says to what one belongs. */
export const drafts = {
  read(key: string): Promise<string | null> {
    const ownKey = own(key);
    return inTurn(async () => (await read(PREFIX, ownKey)) ?? moveUp(ownKey));
  },
  /** Call what it returns when it has arrived, or hasn't. */
  setOut(key: string): () => void {
    const ownKey = own(key);
    onTheirWay.add(ownKey);
    return () => {
      onTheirWay.delete(ownKey);
      tell();
    };
  },
  isOnItsWay: (key: string) => onTheirWay.has(own(key)),
  /** The draft's name among those of everybody who uses this phone. */
  nameOf: (key: string) => own(key),
  /** The names of everybody's drafts. */
  listNames: async () => (await listKept()).map(keyAt),
  /** For the draft of the next new record, beside one that is on its way. Later it is found under `key` too. */
  nextTo: (key: string) => key + NEXT + randomUuid(),
  /** Those whose key begins so, by their keys. */
  async findAll<Value>(beginning: string): Promise<Map<string, Value>> {
    const found = new Map<string, Value>();
    const start = PREFIX + own(beginning);
    if (!mayChange()) return found;
    try {
      const places = (await AsyncStorage.getAllKeys()).filter((place) => place.startsWith(start));
      for (const [place, text] of await AsyncStorage.multiGet(places)) {
        const ownKey = keyAt(place.slice(PREFIX.length));
        const key = beginning + ownKey.slice(start.length - PREFIX.length);
        const isOthers = found.has(key) && place !== (await placeIn(PREFIX, ownKey));
        if (text && !isOthers) found.set(key, JSON.parse(text) as Value);
      }
      return found;
    } catch {
      return new Map();
    }
  },
  async keep(key: string, text: string, of = writer): Promise<void> {
    const ownKey = own(key, of);
    if (!mayChange()) return;
    await inTurn(async () => keepWritten(await placeIn(PREFIX, ownKey), text)).finally(tell);
  },
  drop(key: string, of = writer): Promise<void> {
    const ownKey = own(key, of);
    return inTurn(() => drop(PREFIX, ownKey)).finally(tell);
  },
  /**
   * For what has arrived or was thrown away: it goes, with the id that it was sent under, unless somebody has written on since
   * in a form that is open, or has left another text. Says whether it went.
   */
  settle(key: string, text: string, of = writer): Promise<boolean> {
    const ownKey = own(key, of);
    const answers = [...openForms].filter(([, its]) => its === ownKey).map(([goesOn]) => goesOn(text));
    return inTurn(async () => {
      const isLooking = !mayChange();
      const left = answers.length === 0 || isLooking ? await readKept(PREFIX, ownKey) : null;
      // Sent before they began to look on, it is still there word for word. What is only tried since has left nothing.
      if (answers.includes(true) || (left !== text && (left !== null || isLooking))) return false;
      await Promise.all([dropKept(PREFIX, ownKey), dropKept(SENT_PREFIX, ownKey)]);
      return true;
    }).finally(tell);
  },
  /** For a form that is open, until the returned function is called. */
  follow(key: string, goesOn: GoesOn): () => void {
    openForms.set(goesOn, own(key));
    return () => void openForms.delete(goesOn);
  },
  /** Calls after each change, until the returned function is called. */
  watch(watcher: () => void): () => void {
    watchers.add(watcher);
    return () => void watchers.delete(watcher);
  },
};

/** Beside a draft, and gone with it: what was sent of it without an answer. */
export const besideDrafts = {
  read: (key: string) => read(SENT_PREFIX, own(key)),
  keep: async (key: string, text: string) =>
    mayChange() && AsyncStorage.setItem(await placeIn(SENT_PREFIX, own(key)), text).catch(() => {}),
  drop: (key: string) => drop(SENT_PREFIX, own(key)),
};

/** Photos and films of what is being written, or isn't sent yet. */
export const draftFiles = keptFiles('drafts');

const STRAY_AFTER_MS = 7 * 86_400_000;
const HANDED_OVER_MS = 60_000;

/** What waits on this phone in a store of its own, in one text. Null when it can't be read. */
type ReadWaiting = () => Promise<string | null>;

/** Removes the files of which nothing on this phone tells any more: what they belonged to went without them. */
export async function dropStrayFiles(readWaiting: ReadWaiting): Promise<void> {
  const stray = await findStray(await draftFiles.listBefore(Date.now() - STRAY_AFTER_MS), readWaiting);
  if (stray.length === 0) return;
  // A message that is being sent has left its draft, and may not have copied its photos yet.
  await new Promise((done) => setTimeout(done, HANDED_OVER_MS));
  for (const name of await findStray(stray, readWaiting)) await draftFiles.forget(name);
}

async function findStray(names: string[], readWaiting: ReadWaiting): Promise<string[]> {
  if (names.length === 0) return [];
  // In this order: a message is in its outbox before it goes from the other place.
  const written = await readWritten();
  const waiting = await readWaiting();
  if (written === null || waiting === null) return [];
  return names.filter((name) => !written.includes(idIn(name)) && !waiting.includes(idIn(name)));
}

/** Some are named after the record whose id alone is written down, such as the photo of a new patient. */
const idIn = (name: string) => /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/.exec(name)?.[0] ?? name;
