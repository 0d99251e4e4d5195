import * as SecureStore from 'expo-secure-store';

export interface KeyValueStore {
  get(key: string): Promise<string | null>;
  set(key: string, value: string): Promise<void>;
  remove(key: string): Promise<void>;
}

// A crew's iPhone reports its position while it is locked in a pocket, and needs the session for that.
const options = { keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK };

/** A store that the phone encrypts, for secrets. Keys are made of letters, digits, ".", "-" and "_". */
export const secureStore: KeyValueStore = {
  get: (key) => SecureStore.getItemAsync(key),
  set: (key, value) => SecureStore.setItemAsync(key, value, options),
  remove: (key) => SecureStore.deleteItemAsync(key),
};
