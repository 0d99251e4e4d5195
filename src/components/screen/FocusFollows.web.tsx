import { useIsFocused } from '@react-navigation/native';
import { useEffect, useRef } from 'react';
import { View } from 'react-native';

import { isSeen } from '@/services/device/isSeen';

import type { FocusFollowsProps } from './FocusFollows';

/**
 * Takes the keyboard's focus and screen readers along to the screen, or the part of it, that now shows. They begin at its
 * title or, on a screen that shows again, where they were. A browser would leave them on what went away.
 */
export function FocusFollows({ part, children }: FocusFollowsProps) {
  const isShown = useIsFocused();
  const frame = useRef<View & HTMLElement>(null);
  const last = useRef<HTMLElement>(null);
  const shownPart = useRef(part);

  useEffect(() => {
    if (!isShown) return;
    const isOtherPart = part !== shownPart.current;
    shownPart.current = part;
    // The tab bar or a field may keep the focus. The button that leads from part to part may not.
    const { activeElement } = document;
    if (isSeen(activeElement) && !(isOtherPart && activeElement.matches('button, [role]'))) return;
    if (isOtherPart || !isSeen(last.current)) return beginIn(frame.current!);
    last.current.focus({ preventScroll: true });
  }, [isShown, part]);

  return (
    <View
      ref={frame}
      onFocus={({ target }) => (last.current = target as unknown as HTMLElement)}
      style={{ flex: 1 }}
    >
      {children}
    </View>
  );
}

/**
 * Puts the focus at the beginning of a screen. If another title then takes the first one's place, as when the screen has
 * loaded, that title gets the focus, unless the user has moved on.
 */
function beginIn(frame: HTMLElement): () => void {
  let start = focusStart(frame);
  const changes = new MutationObserver(() => {
    if (start.isConnected) return;
    if (document.activeElement === document.body) start = focusStart(frame);
    else changes.disconnect();
  });
  changes.observe(frame, { childList: true, subtree: true });
  return () => changes.disconnect();
}

/** Puts the focus on the title, or on the whole screen if its title stands elsewhere. */
function focusStart(frame: HTMLElement): HTMLElement {
  const start = [...frame.querySelectorAll('h1')].find(isSeen) ?? frame;
  start.tabIndex = -1;
  start.style.outline = 'none';
  start.focus({ preventScroll: true });
  return start;
}
