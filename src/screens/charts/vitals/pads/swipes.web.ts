import type { View } from 'react-native';

const hold = (event: TouchEvent) => event.preventDefault();

/** Without this, Chromium would take a quick swipe for one that scrolls on, and the next tap for the one that stops it. */
export function allowTapAfterSwipe(view: View | null): void {
  const element = view as unknown as HTMLElement | null;
  element?.addEventListener('touchmove', hold, { passive: false });
}
