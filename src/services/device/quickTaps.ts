/** The longest time between the two taps of a shaking hand. Nobody has read a new screen by then. */
const SECOND_TAP_MS = 350;
/** The usual limit of a double click. */
const DOUBLE_CLICK_MS = 500;
/** Nobody sees something new and taps on it any sooner, not even someone who knows the screens by heart. */
const SIGHT_MS = 200;
/** How far apart, in points, two taps may lie that are meant for the same place. */
const SAME_PLACE_POINTS = 48;

export interface Touch {
  /** When the finger came down, on the clock of `performance.now()`. */
  at: number;
  x: number;
  y: number;
  isByMouse?: boolean;
}

let last: Touch = { at: -Infinity, x: 0, y: 0 };
let cameAt = -Infinity;
let wentAt = -Infinity;

/** Call this as soon as something that fills the window has appeared or disappeared. */
export function noteChange(change: 'comes' | 'goes'): void {
  if (change === 'comes') cameAt = performance.now();
  else wentAt = performance.now();
}

/** Whether something that fills the window has appeared after this time. */
export const hasComeSince = (at: number): boolean => cameAt > at;

/**
 * Whether a touch was meant for what was on the screen before. What counts is when the finger came down, not when a busy
 * phone handles the touch.
 */
export function isStrayTouch(touch: Touch): boolean {
  const isSamePlace = Math.hypot(touch.x - last.x, touch.y - last.y) < SAME_PLACE_POINTS;
  const secondMs = touch.isByMouse ? DOUBLE_CLICK_MS : SECOND_TAP_MS;
  const isSecond = isSamePlace && wentAt > last.at && touch.at < last.at + secondMs;
  const isStray = isSecond || touch.at < wentAt || touch.at < cameAt + (isSamePlace ? secondMs : SIGHT_MS);
  if (!isStray) last = touch;
  return isStray;
}
