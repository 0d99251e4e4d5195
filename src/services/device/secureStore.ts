import * as SecureStore from 'expo-secure-store';

export interface KeyValueStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

// A crew's iPhone is locked in a pocket while it reports where they are, and needs the session for that.
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

/** Encrypted by the phone, for what nobody else may read. Keys are made of letters, digits, ".", "-" and "_". */
export const secureStore: KeyValueStore = {
  get: (key) => SecureStore.getItemAsync(key),
  set: (key, value) => SecureStore.setItemAsync(key, value, options),
  remove: (key) => SecureStore.deleteItemAsync(key),
};
