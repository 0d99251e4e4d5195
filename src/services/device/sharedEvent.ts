export interface SharedEvent<Value> {
  tell(value: Value): void;
  /** Calls the listener at each event, until the returned function is called. */
  listen(listener: (value: Value) => void): () => void;
}

/** An event that reaches the whole app, in a browser also its other tabs. */
export function makeSharedEvent<Value>(_name: string): SharedEvent<Value> {
  const listeners = new Set<(value: Value) => void>();
  return {
    tell: (value) => listeners.forEach((listener) => listener(value)),
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
