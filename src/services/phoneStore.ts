import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '../lib/text/errorText';

import { showAlert } from './alert';

/** The keys of data that screens can show without a network begin with this. */
export const KEPT_PREFIX = 'sentrova_read_';

/** The keys of events' maps begin with this. Nothing in them tells how old they are, so `dropOldCopies` leaves them. */
const EVENT_MAPS = 'sentrova_event_';

const OLD_AFTER_MS = 14 * 86_400_000;
const READ_AT_ONCE = 20;
let hasTold = false;

/**
 * Keeps what somebody has written. When the phone's storage is full, copies of data that the server has are removed to make
 * room. If that doesn't help, the writer is told. False when the text isn't kept.
 */
export async function keepWritten(key: string, text: string): Promise<boolean> {
  try {
    await AsyncStorage.setItem(key, text).catch(async () => {
      await AsyncStorage.multiRemove(await findCopies());
      await AsyncStorage.setItem(key, text);
    });
    hasTold = false;
    return true;
  } catch (error) {
    console.error('[Store] The phone keeps nothing:', messageOf(error));
    if (!hasTold) {
      showAlert(
        "Your phone's storage is full",
        'Unsent work may be lost if the app closes. Free up some space and send your work soon.',
      );
    }
    hasTold = true;
    return false;
  }
}

async function findCopies(): Promise<string[]> {
  const keys = await AsyncStorage.getAllKeys();
  return keys.filter((key) => key.startsWith(KEPT_PREFIX) || key.startsWith(EVENT_MAPS));
}

/** Everything that anybody has written on this phone, as one text. Null when some of it can't be read. */
export async function readWritten(): Promise<string | null> {
  const copies = new Set(await findCopies());
  const keys = (await AsyncStorage.getAllKeys()).filter((key) => !copies.has(key));
  const written = await AsyncStorage.multiGet(keys);
  return written.some(([, text]) => text === null) ? null : written.flat().join('\n');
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
