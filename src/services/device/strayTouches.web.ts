import { hasComeSince, isStrayTouch, noteChange, type Change } from './quickTaps';

/** Notes the change twice: on a slow phone it takes a while until it is drawn. */
export function settleTaps(change: Change): void {
  noteChange(change);
  requestAnimationFrame(() => setTimeout(noteChange, 0, change));
}

/** Nothing left to do for single views: the listeners below keep stray touches from the whole page. */
export const isStrayKey = () => false;
export const catchStrayTouches = {};

/** For a view with keys that people find by heart: only the second tap on what opened it is stray there. */
export const keypad = { dataSet: { keypad: 'true' } };

const STEPS = ['touchstart', 'touchmove', 'touchend', 'pointerup', 'mousedown', 'mouseup', 'click'];

let isEarly = false;
let isHeldBack = false;
/** When the finger came down. Infinity for a mouse. */
let touchedAt = Infinity;
let lastActAt = 0;

/** When somebody did what is being handled now. A busy phone gets to it later. */
export const actedAt = () => lastActAt;

function begin(event: PointerEvent): void {
  const { timeStamp: at, clientX: x, clientY: y, target } = event;
  const isByMouse = event.pointerType === 'mouse';
  const isOnKeypad = (target as Element).closest('[data-keypad]') !== null;
  isEarly = isStrayTouch({ at, x, y, isByMouse, isOnKeypad });
  // A mouse reports by itself which click is the second of two.
  isHeldBack = isEarly && !isByMouse;
  touchedAt = isByMouse ? Infinity : at;
  lastActAt = at;
  if (isHeldBack) event.stopImmediatePropagation();
}

function goOn(event: Event): void {
  const { type } = event;
  const clicks = event instanceof MouseEvent ? event.detail : 0;
  if (type === 'click') lastActAt = event.timeStamp;
  if (type === 'mousedown' && clicks > 1) isHeldBack = isEarly;
  // When a finger lifts, the browser clicks on what lies under it by then, such as the menu that a long press has opened.
  if (type === 'mousedown' && hasComeSince(touchedAt)) isHeldBack = true;
  // Keys and screen readers click without a touch.
  if (!isHeldBack || (type === 'click' && clicks === 0)) return;
  event.stopImmediatePropagation();
  // A stray touch doesn't take the focus or follow a link either.
  if (event instanceof MouseEvent) event.preventDefault();
}

window.addEventListener('pointerdown', begin, true);
for (const step of STEPS)
  window.addEventListener(step, goOn, { capture: true, passive: step.startsWith('touch') });
