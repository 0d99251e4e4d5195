import AsyncStorage from '@react-native-async-storage/async-storage';

import { messageOf } from '../lib/text/errorText';

/** What the phone keeps under the key; null when that is nothing or can't be read. Logs the latter if told as what. */
export async function readStoredJson<Value>(key: string, failure?: string): Promise<Value | null> {
  try {
    return JSON.parse((await AsyncStorage.getItem(key)) ?? 'null') as Value | null;
  } catch (error) {
    if (failure) console.warn(`${failure}:`, messageOf(error));
    return null;
  }
}

/** Never fails: it is for what the app can do without. */
export async function storeJson(key: string, value: unknown, failure?: string): Promise<void> {
  try {
    await AsyncStorage.setItem(key, JSON.stringify(value));
  } catch (error) {
    if (failure) console.warn(`${failure}:`, messageOf(error));
  }
}
