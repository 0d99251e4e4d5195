import type { KeyboardEvent } from 'react';

const PRESSED_BY_SPACE_BAR = ['switch', 'radio', 'tab', 'checkbox'];

/** Without it the space bar presses only buttons, and scrolls the page under the rest. */
export const pressBySpaceBar = {
  onKeyDown(event: KeyboardEvent<HTMLElement>) {
    const { key, target, currentTarget, repeat } = event;
    const role = currentTarget.getAttribute('role') ?? '';
    if (key !== ' ' || target !== currentTarget || !PRESSED_BY_SPACE_BAR.includes(role)) return;
    event.preventDefault();
    if (!repeat) currentTarget.click();
  },
};
