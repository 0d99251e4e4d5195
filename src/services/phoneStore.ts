import AsyncStorage from '@react-native-async-storage/async-storage';

import { createQueue } from '../lib/state/createQueue';
import { createStore } from '../lib/state/store';
import { messageOf } from '../lib/text/errorText';

import { showAlert } from './alert';
import { watchAppReturn } from './appReturn';
import { blockAutoReload } from './autoReload';

/** The keys of data that screens can show without a network begin with this. */
export const KEPT_PREFIX = 'sentrova_read_';

/** The keys of events' maps begin with this. Nothing in them tells how old they are, so `dropOldCopies` leaves them. */
const EVENT_MAPS = 'sentrova_event_';

const OLD_AFTER_MS = 14 * 86_400_000;
const READ_AT_ONCE = 20;
let hasTold = false;

/** What people have written and the phone's storage has no room for, by its key. It is lost when the app ends. */
const unstored = new Map<string, string>();
/** Whether the phone's storage has no room for something that people have written. */
export const phoneStorage = createStore({ isFull: false });
let whileFull: (() => void)[] = [];

/** Runs reads and writes one after another, so that another try to store something can't replace a newer text. */
const inTurn = createQueue();

/**
 * Keeps what somebody has written. When the phone's storage is full, copies of data that the server has are removed to make
 * room. If that doesn't help, the writer is told, and the text waits in memory until there is room.
 */
export function keepWritten(key: string, text: string): Promise<void> {
  return inTurn(async () => {
    if (await store(key, text)) await storeRest();
  });
}

/** Call this when somebody signs in, so that they hear of it, too, while the phone's storage is full. */
export function tellIfFull(): void {
  hasTold = false;
  void inTurn(storeRest);
}

async function storeRest(): Promise<void> {
  for (const [key, text] of unstored) if (!(await store(key, text))) return;
}

async function store(key: string, text: string): Promise<boolean> {
  try {
    await AsyncStorage.setItem(key, text).catch(async () => {
      await AsyncStorage.multiRemove(await findCopies());
      await AsyncStorage.setItem(key, text);
    });
    unstored.delete(key);
    if (unstored.size === 0) hasTold = false;
    return true;
  } catch (error) {
    console.error('[Store] The phone keeps nothing:', messageOf(error));
    unstored.set(key, text);
    if (!hasTold) {
      showAlert(
        "Your phone's storage is full",
        'Unsent work may be lost if the app closes. Free up some space and send your work soon.',
      );
    }
    hasTold = true;
    return false;
  } finally {
    noteRoom();
  }
}

function noteRoom(): void {
  const isFull = unstored.size > 0;
  if (isFull === phoneStorage.current().isFull) return;
  phoneStorage.change({ isFull });
  whileFull.forEach((end) => end());
  whileFull = isFull ? [blockAutoReload(), watchAppReturn(() => void inTurn(storeRest))] : [];
}

/** What people have written on this phone, whether or not its storage had room for that. `keepWritten` adds to it. */
export const written = {
  getItem: (key: string) => inTurn(async () => unstored.get(key) ?? AsyncStorage.getItem(key)),
  getAllKeys: () =>
    inTurn(async () => [...new Set([...(await AsyncStorage.getAllKeys()), ...unstored.keys()])]),
  multiGet: (keys: string[]) =>
    inTurn(async () =>
      (await AsyncStorage.multiGet(keys)).map(([key, text]) => [key, unstored.get(key) ?? text] as const),
    ),
  removeItem: (key: string) =>
    inTurn(async () => {
      unstored.delete(key);
      noteRoom();
      await AsyncStorage.removeItem(key);
      await storeRest();
    }),
};

async function findCopies(): Promise<string[]> {
  const keys = await AsyncStorage.getAllKeys();
  return keys.filter((key) => key.startsWith(KEPT_PREFIX) || key.startsWith(EVENT_MAPS));
}

/** Everything that anybody has written on this phone, as one text. Null when some of it can't be read. */
export async function readWritten(): Promise<string | null> {
  const copies = new Set(await findCopies());
  const keys = (await written.getAllKeys()).filter((key) => !copies.has(key));
  const texts = await written.multiGet(keys);
  return texts.some(([, text]) => text === null) ? null : texts.flat().join('\n');
}

/** Removes old copies of data that the server has, which would otherwise fill the phone's storage over the months. */
export async function dropOldCopies(now = Date.now()): Promise<void> {
  const copies = await findCopies();
  for (let place = 0; place < copies.length; place += READ_AT_ONCE) {
    const some = await AsyncStorage.multiGet(copies.slice(place, place + READ_AT_ONCE));
    const old = some.filter(([, text]) => now - loadedAt(text) > OLD_AFTER_MS).map(([key]) => key);
    if (old.length > 0) await AsyncStorage.multiRemove(old);
  }
}

/** When a copy was loaded. This stands at its end, since reading the whole copy would take long. */
function loadedAt(text: string | null): number {
  return Number(/"loadedAt":(\d+)\}$/.exec(text?.slice(-40) ?? '')?.[1] ?? Infinity);
}
