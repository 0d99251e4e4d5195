/** Longer than between the two taps of a shaking hand, shorter than it takes to read what has come. */
const SECOND_TAP_MS = 350;
/** Nobody sees something and taps on it any sooner. Whoever types by heart is hardly slower. */
const SIGHT_MS = 200;
/** In points: so far apart may two taps lie that are meant for one place. */
const ONE_PLACE = 48;

export interface Touch {
  /** On the clock of touches, which `performance.now()` shares. */
  at: number;
  x: number;
  y: number;
}

let last: Touch = { at: -Infinity, x: 0, y: 0 };
let cameAt = -Infinity;
let wentAt = -Infinity;

/** To be called as soon as something that fills the window has come or gone. */
export function noteChange(change: 'comes' | 'goes'): void {
  if (change === 'comes') cameAt = performance.now();
  else wentAt = performance.now();
}

/**
 * Whether a touch was meant for what stood there before. It is told by when the finger came down, not by when a busy phone
 * gets round to it.
 */
export function isStrayTouch(touch: Touch): boolean {
  const isSamePlace = Math.hypot(touch.x - last.x, touch.y - last.y) < ONE_PLACE;
  const isSecond = isSamePlace && wentAt > last.at && touch.at < last.at + SECOND_TAP_MS;
  const isStray =
    isSecond || touch.at < wentAt || touch.at < cameAt + (isSamePlace ? SECOND_TAP_MS : SIGHT_MS);
  if (!isStray) last = touch;
  return isStray;
}
