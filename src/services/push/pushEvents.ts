import type { PushMessage } from '@/lib/notifications/notificationPayload';

export function makeEvent<Value>() {
  const listeners = new Set<(value: Value) => void>();
  return {
    tell: (value: Value) => listeners.forEach((listener) => listener(value)),
    listen(listener: (value: Value) => void) {
      listeners.add(listener);
      return { remove: () => void listeners.delete(listener) };
    },
  };
}

/** Notifications whose banner the app draws because the system can't. A phone always can. */
export const bannersToDraw = makeEvent<PushMessage>();
