import type { KeyboardEvent } from 'react';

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
