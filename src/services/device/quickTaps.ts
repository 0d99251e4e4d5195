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
  /** On a keypad, where people type by heart. */
  isOnKeypad?: boolean;
}

let last: Touch = { at: -Infinity, x: 0, y: 0 };
let cameAt = -Infinity;
let wentAt = -Infinity;
let filledAt = -Infinity;

/** Something that fills the window comes or goes, or only the content of a screen changes. */
export type Change = 'comes' | 'goes' | 'changes';

/** Call this as soon as the change has happened. */
export function noteChange(change: Change): void {
  if (change === 'goes') wentAt = performance.now();
  else cameAt = performance.now();
  if (change === 'comes') filledAt = cameAt;
}

/** Whether something that fills the window has appeared after this time. */
export const hasComeSince = (at: number): boolean => filledAt > at;

/** When the last finger came down that pressed something. */
export const lastTouchAt = (): number => last.at;

/**
 * Whether a touch was meant for what was on the screen before. What counts is when the finger came down, not when a busy
 * phone handles the touch.
 */
export function isStrayTouch(touch: Touch): boolean {
  const isSamePlace = Math.hypot(touch.x - last.x, touch.y - last.y) < SAME_PLACE_POINTS;
  const secondMs = touch.isByMouse ? DOUBLE_CLICK_MS : SECOND_TAP_MS;
  const isSecond = isSamePlace && wentAt > last.at && touch.at < last.at + secondMs;
  // Whoever has already tapped on what came, such as a digit, may tap there again at once.
  const sightMs = isSamePlace && cameAt > last.at ? secondMs : SIGHT_MS;
  // A digit is meant for its keypad, also before anybody could see that. Only a second tap on what opened the keypad isn't.
  const isDigit = touch.isOnKeypad && (last.isOnKeypad || !isSamePlace);
  const isStray = isSecond || touch.at < wentAt || (!isDigit && touch.at < cameAt + sightMs);
  if (!isStray) last = touch;
  return isStray;
}
