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
