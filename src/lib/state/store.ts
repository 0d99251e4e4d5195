import { useSyncExternalStore } from 'react';

/** A value outside the screens, which follow it with `useStore`. */
export interface Store<Value> {
  current(): Value;
  /** Replaces the members that are given. */
  change(changes: Partial<Value>): void;
  subscribe(listener: () => void): () => void;
}

export function createStore<Value extends object>(start: Value): Store<Value> {
  let value = start;
  const listeners = new Set<() => void>();
  return {
    current: () => value,
    change(changes) {
      value = { ...value, ...changes };
      listeners.forEach((listener) => listener());
    },
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}

/** Draws the caller anew with each change. */
export function useStore<Value>({ current, subscribe }: Pick<Store<Value>, 'current' | 'subscribe'>): Value {
  return useSyncExternalStore(subscribe, current, current);
}
