import type { AccountId } from '../../lib/ids';
import { randomUuid } from '../../lib/randomUuid';
import { createQueue } from '../../lib/state/createQueue';

import { keyAt, placeOf } from '../device/draftPlaces';
import { keptFiles } from '../device/keptFiles';
import { keepWritten, readWritten, written } from '../phoneStore';
import { mayChange } from '../viewedPerson';

const PREFIX = 'sentrova_draft_';
const SENT_PREFIX = 'sentrova_sent_';

let writer: AccountId | null = null;

/**
 * Sets whose drafts are read and kept from now on. Drafts wait for their writer, also over a sign-out, and nobody else who
 * uses this phone finds them. A sign-out doesn't reset the writer, since screens keep their last words as they close.
 */
export function writeAs(account: AccountId): void {
  writer = account;
}

/**
 * Whose drafts are kept now. A task that takes long must remember the result: somebody else may have signed in when it ends.
 */
export const whoWrites = () => writer;

const own = (key: string, of = writer) => (of ? `of ${of} ${key}` : key);

const watchers = new Set<() => void>();
const tell = () => watchers.forEach((watcher) => watcher());

/**
 * Tells an open form which text has arrived. Returns whether the form's draft must stay, because the writer has gone on with
 * it.
 */
type GoesOn = (arrived: string) => boolean;
/** The open forms, each with the key of its draft. */
const openForms = new Map<GoesOn, string>();

/**
 * Runs reads and writes one after another, so that removing a draft that has arrived can't remove what is written at the
 * same moment.
 */
const inTurn = createQueue();

async function listKept(): Promise<string[]> {
  const keys = await written.getAllKeys();
  return [PREFIX, SENT_PREFIX].flatMap((prefix) =>
    keys.filter((key) => key.startsWith(prefix)).map((key) => key.slice(prefix.length)),
  );
}

const placeIn = async (prefix: string, ownKey: string) => prefix + (await placeOf(ownKey, listKept));

const readKept = async (prefix: string, ownKey: string) =>
  written.getItem(await placeIn(prefix, ownKey)).catch(() => null);

// An administrator who sees the app as somebody else finds neither their own drafts nor that person's, and leaves none.
const read = async (prefix: string, ownKey: string) => (mayChange() ? readKept(prefix, ownKey) : null);

const dropKept = async (prefix: string, ownKey: string) =>
  written.removeItem(await placeIn(prefix, ownKey)).catch(() => {});

const drop = async (prefix: string, ownKey: string) => (mayChange() ? dropKept(prefix, ownKey) : undefined);

/** The keys of new records' drafts that are being sent. */
const onTheirWay = new Set<string>();
/** A draft that was begun while the one before was being sent has this in its key, followed by an id. */
const NEXT = ' next ';

/** Once a new record has arrived, the next one's draft moves to the main key. Returns that draft. */
async function moveUp(ownKey: string): Promise<string | null> {
  const isOpen = (next: string) => [...openForms.values()].includes(next);
  const left = (await listKept().catch(() => [])).map(keyAt).filter((key) => key.startsWith(ownKey + NEXT));
  for (const next of new Set(left)) {
    const text = onTheirWay.has(next) || isOpen(next) ? null : await read(PREFIX, next);
    if (text === null) continue;
    const sent = await read(SENT_PREFIX, next);
    if (sent) await keepWritten(await placeIn(SENT_PREFIX, ownKey), sent);
    await keepWritten(await placeIn(PREFIX, ownKey), text);
    await Promise.all([drop(PREFIX, next), drop(SENT_PREFIX, next)]);
    return text;
  }
  return null;
}

/** What somebody is writing, kept on the phone. The key names the form or the record to which a draft belongs. */
export const drafts = {
  read(key: string): Promise<string | null> {
    const ownKey = own(key);
    return inTurn(async () => (await read(PREFIX, ownKey)) ?? moveUp(ownKey));
  },
  /** Marks a draft as being sent. Call the returned function when that has ended, whether or not the draft has arrived. */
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
  /** All drafts whose key begins like this, by their keys. */
  async findAll<Value>(beginning: string): Promise<Map<string, Value>> {
    const found = new Map<string, Value>();
    const start = PREFIX + own(beginning);
    if (!mayChange()) return found;
    try {
      const places = (await written.getAllKeys()).filter((place) => place.startsWith(start));
      for (const [place, text] of await written.multiGet(places)) {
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
   * Removes a draft that has arrived or was thrown away, with the id under which it was sent. It stays if its writer has
   * gone on with it in an open form, or has left another text. Returns whether it was removed.
   */
  settle(key: string, text: string, of = writer): Promise<boolean> {
    const ownKey = own(key, of);
    const answers = [...openForms].filter(([, its]) => its === ownKey).map(([goesOn]) => goesOn(text));
    return inTurn(async () => {
      const isLooking = !mayChange();
      const left = answers.length === 0 || isLooking ? await readKept(PREFIX, ownKey) : null;
      // While an administrator looks on as somebody else, only a draft that they sent before that can go: it is still there
      // word for word. What they try meanwhile was never kept.
      if (answers.includes(true) || (left !== text && (left !== null || isLooking))) return false;
      await Promise.all([dropKept(PREFIX, ownKey), dropKept(SENT_PREFIX, ownKey)]);
      return true;
    }).finally(tell);
  },
  /** Registers an open form, which is asked before its draft is removed, until the returned function is called. */
  follow(key: string, goesOn: GoesOn): () => void {
    openForms.set(goesOn, own(key));
    return () => void openForms.delete(goesOn);
  },
  /** Calls the watcher after each change of a draft, until the returned function is called. */
  watch(watcher: () => void): () => void {
    watchers.add(watcher);
    return () => void watchers.delete(watcher);
  },
};

/** What was sent of a draft and has no answer yet. `drafts.settle` removes it too, `drafts.drop` doesn't. */
export const besideDrafts = {
  read: (key: string) => read(SENT_PREFIX, own(key)),
  keep: async (key: string, text: string) =>
    mayChange() && keepWritten(await placeIn(SENT_PREFIX, own(key)), text),
  drop: (key: string) => drop(SENT_PREFIX, own(key)),
};

/** Photos and films of what is being written, or isn't sent yet. */
export const draftFiles = keptFiles('drafts');

const STRAY_AFTER_MS = 7 * 86_400_000;
const HANDED_OVER_MS = 60_000;

/**
 * Reads what waits on this phone in a database of its own, such as chat messages, as one text. Null when it can't be read.
 */
type ReadWaiting = () => Promise<string | null>;

/**
 * Removes old files that nothing on this phone mentions any more: the draft or message to which they belonged went without
 * them.
 */
export async function dropStrayFiles(readWaiting: ReadWaiting): Promise<void> {
  const stray = await findStray(await draftFiles.listBefore(Date.now() - STRAY_AFTER_MS), readWaiting);
  if (stray.length === 0) return;
  // A message that is being sent has left its draft, and may not have copied its photos yet.
  await new Promise((done) => setTimeout(done, HANDED_OVER_MS));
  for (const name of await findStray(stray, readWaiting)) await draftFiles.forget(name);
}

async function findStray(names: string[], readWaiting: ReadWaiting): Promise<string[]> {
  if (names.length === 0) return [];
  // In this order: a message is in the database of unsent ones before its draft is removed.
  const written = await readWritten();
  const waiting = await readWaiting();
  if (written === null || waiting === null) return [];
  return names.filter((name) => !written.includes(idIn(name)) && !waiting.includes(idIn(name)));
}

/**
 * The id in a file's name. Some files are named after a record, and only the record's id is written down, as with the photo
 * of a new patient.
 */
const idIn = (name: string) => /[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}/.exec(name)?.[0] ?? name;
