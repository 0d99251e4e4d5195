import type { SupportedStorage } from '@supabase/supabase-js';

import { createQueue } from '../lib/state/createQueue';

import { SUPABASE_URL } from './config';
import { secureStore, type KeyValueStore } from './device/secureStore';

/** The name under which the hosted client stores its session. The names of its other entries begin the same way. */
const STORED_NAME = `sb-${new URL(SUPABASE_URL).hostname.split('.')[0]}-auth-token`;
const VERIFIER_KEY = `${STORED_NAME}-code-verifier`;
const STORED_KEYS = [STORED_NAME, VERIFIER_KEY, `${STORED_NAME}-user`];

export interface SessionStore {
  storage: SupportedStorage;
  storageKey: string;
  /** Whether the store has a session, also one that has expired and can't be renewed now. */
  holdsSession(): Promise<boolean>;
  /**
   * Removes the session from the phone. The client goes on with a copy: it can still end the session on the server, however
   * long that takes, and can't touch the session of whoever signs in next.
   */
  detach(): void;
  /** Stores a spare session on the phone, in place of the one there. */
  attach(): Promise<void>;
}

/** Opens the store for the phone's session or, with `spare`, for another one that exists only in that map. */
export function openSessionStore(spare?: Map<string, string>): SessionStore {
  // In a browser, clients with the same storage key pass their events on to each other, even across tabs. So each gets its
  // own.
  const storageKey = `session-${Math.random().toString(36).slice(2)}`;
  const storedKey = (key: string) => key.replace(storageKey, STORED_NAME);
  let place = spare ? inMemory(spare) : secureStore;
  // The spare session may come from a link that was mailed at this phone's request. It then needs the phone's verifier.
  if (spare) void inTurn(copyVerifier).catch(() => {});

  async function copyVerifier() {
    const verifier = await secureStore.get(VERIFIER_KEY);
    if (verifier !== null) await place.set(VERIFIER_KEY, verifier);
  }

  return {
    storageKey,
    storage: {
      getItem: (key) => inTurn(() => place.get(storedKey(key))),
      setItem: (key, value) => inTurn(() => place.set(storedKey(key), value)),
      removeItem: (key) => inTurn(() => place.remove(storedKey(key))),
    },
    holdsSession: () => inTurn(async () => (await place.get(STORED_NAME)) !== null),
    detach() {
      void inTurn(async () => {
        if (place !== secureStore) return;
        const copy = new Map<string, string>();
        for (const key of STORED_KEYS) {
          const value = await secureStore.get(key).catch(() => null);
          if (value !== null) copy.set(key, value);
          await secureStore.remove(key).catch(() => {});
        }
        place = inMemory(copy);
      });
    },
    attach: () =>
      inTurn(async () => {
        for (const key of STORED_KEYS) {
          const value = await place.get(key);
          if (value !== null) await secureStore.set(key, value);
          else await secureStore.remove(key);
        }
        place = secureStore;
      }),
  };
}

function inMemory(values: Map<string, string>): KeyValueStore {
  return {
    get: async (key) => values.get(key) ?? null,
    set: async (key, value) => void values.set(key, value),
    remove: async (key) => void values.delete(key),
  };
}

/** All clients take turns, so that each access finds what the last one has written. */
const inTurn = createQueue();
