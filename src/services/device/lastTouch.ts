import { createStore } from '../../lib/state/store';

/** Longer than between the two taps of a shaking hand, shorter than it takes to read what has come. */
export const QUICK_TAP_MS = 350;

let touchedAt = -Infinity;

export const noteTouch = () => void (touchedAt = Date.now());

/** Whether taps mean what now stands under the finger. */
export const taps = createStore({ areSettled: true });
let settledAt = 0;
let settling: ReturnType<typeof setTimeout> | undefined;

/**
 * To be called when something comes or goes: a second quick tap would be meant for what stood there before. What has come
 * must be read first; what shows again is known, and waits no longer than such a tap can take.
 */
export function settleTaps(change: 'comes' | 'goes'): void {
  const now = Date.now();
  const mayFollowUntil = touchedAt + QUICK_TAP_MS;
  if (now >= mayFollowUntil) return;
  settledAt = Math.max(settledAt, change === 'comes' ? now + QUICK_TAP_MS : mayFollowUntil);
  clearTimeout(settling);
  settling = setTimeout(() => taps.change({ areSettled: true }), settledAt - now);
  taps.change({ areSettled: false });
}
