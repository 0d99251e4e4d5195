import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '../lib/text/errorText';

/**
 * Reads what the phone has stored under the key. Null when there is nothing or it can't be read, which is logged if
 * `failure` is given.
 */
export async function readStoredJson<Value>(key: string, failure?: string): Promise<Value | null> {
  try {
    return JSON.parse((await AsyncStorage.getItem(key)) ?? 'null') as Value | null;
  } catch (error) {
    if (failure) console.warn(`${failure}:`, messageOf(error));
    return null;
  }
}

/** Stores something that the app can do without, so a failure isn't thrown. */
export async function storeJson(key: string, value: unknown, failure?: string): Promise<void> {
  try {
    await AsyncStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    if (failure) console.warn(`${failure}:`, messageOf(error));
  }
}
