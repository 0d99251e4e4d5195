import type { KeyboardEvent, TouchEvent } from 'react';

/** The keys that open a menu on whatever has the focus. */
export function holdByKeys(_label: string, onHold: () => void) {
  return {
    onKeyDown(event: KeyboardEvent) {
      if (event.key !== 'ContextMenu' && !(event.key === 'F10' && event.shiftKey)) return;
      event.preventDefault();
      event.stopPropagation();
      onHold();
    },
  };
}

let isHeld = false;

export function asHold(run: () => void): () => void {
  return () => {
    isHeld = true;
    run();
  };
}

/**
 * When the finger is lifted after a long press, a browser would click on the menu that has opened under it, and so close the
 * menu again.
 */
export const endsHold = {
  onTouchStart() {
    isHeld = false;
  },
  onTouchEnd(event: TouchEvent) {
    if (isHeld) event.preventDefault();
    isHeld = false;
  },
};
