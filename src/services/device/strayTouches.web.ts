import { isStrayTouch, noteChange } from './quickTaps';

/** On a slow phone it takes a while until what has come or gone is drawn. */
export function settleTaps(change: 'comes' | 'goes'): void {
  noteChange(change);
  requestAnimationFrame(() => setTimeout(noteChange, 0, change));
}

/** The page keeps them from everything. */
export const isStray = () => false;
export const catchStrayTouches = {};

const STEPS = ['touchstart', 'touchmove', 'touchend', 'pointerup', 'mousedown', 'mouseup', 'click'];

let isEarly = false;
let isHeldBack = false;

function begin(event: PointerEvent): void {
  isEarly = isStrayTouch({ at: event.timeStamp, x: event.clientX, y: event.clientY });
  // A mouse tells by itself which click is a second one.
  isHeldBack = isEarly && event.pointerType !== 'mouse';
  if (isHeldBack) event.stopImmediatePropagation();
}

function goOn(event: Event): void {
  const { type } = event;
  const clicks = event instanceof MouseEvent ? event.detail : 0;
  if (type === 'mousedown' && clicks > 1) isHeldBack = isEarly;
  // Keys and screen readers click without a touch.
  if (!isHeldBack || (type === 'click' && clicks === 0)) return;
  event.stopImmediatePropagation();
  // Nor does it take the focus or follow a link.
  if (event instanceof MouseEvent) event.preventDefault();
}

window.addEventListener('pointerdown', begin, true);
for (const step of STEPS)
  window.addEventListener(step, goOn, { capture: true, passive: step.startsWith('touch') });
