import type { KeyValueStore } from './secureStore';

/** A browser has no place that scripts can't read, so secrets live no longer than the tab. */
export const secureStore: KeyValueStore = {
  get: async (key) => sessionStorage.getItem(key),
  set: async (key, value) => sessionStorage.setItem(key, value),
  remove: async (key) => sessionStorage.removeItem(key),
};
