import type { SharedEvent } from './sharedEvent';

/** An event that reaches the whole app, in a browser also its other tabs. */
export function makeSharedEvent<Value>(name: string): SharedEvent<Value> {
  const listeners = new Set<(value: Value) => void>();
  const hear = (value: Value) => listeners.forEach((listener) => listener(value));
  const tabs = new BroadcastChannel(name);
  tabs.onmessage = ({ data }: MessageEvent<Value>) => hear(data);
  return {
    tell(value) {
      hear(value);
      tabs.postMessage(value);
    },
    listen(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
  };
}
