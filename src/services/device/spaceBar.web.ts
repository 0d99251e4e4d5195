import type { KeyboardEvent } from 'react';

const PRESSED_BY_SPACE_BAR = ['switch', 'radio', 'tab', 'checkbox'];

/**
 * Lets the space bar press switches, tabs and the like. By itself it presses only buttons, and otherwise scrolls the page.
 */
export const pressBySpaceBar = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget, repeat } = event;
    const role = currentTarget.getAttribute('role') ?? '';
    if (key !== ' ' || target !== currentTarget || !PRESSED_BY_SPACE_BAR.includes(role)) return;
    event.preventDefault();
    if (!repeat) currentTarget.click();
  },
};

/** The longest pause between two keys while somebody types. */
const TYPING_MS = 1_000;

let typedAt = -Infinity;

/**
 * Somebody who types without looking may be on a button in place of a field. The space or Enter after a word then presses
 * nothing, and "/" opens no search in the page: that of Firefox would take all that is typed next.
 */
function ignoreBesideFields(event: WindowEventMap['keydown']): void {
  const { key, target, timeStamp } = event;
  if (key === 'Tab') typedAt = -Infinity;
  if ((target as Element).matches('input, textarea, [contenteditable]')) return;
  if (key === '/') event.preventDefault();
  if (/^[\p{L}\p{N}]$/u.test(key)) typedAt = timeStamp;
  if (![' ', 'Enter'].includes(key) || timeStamp > typedAt + TYPING_MS) return;
  event.preventDefault();
  event.stopImmediatePropagation();
}

window.addEventListener('keydown', ignoreBesideFields, true);
