import { useRef } from 'react';
import type { ViewProps } from 'react-native';

/**
 * Keeps the content of a sheet scrolled when a finger leaves it. A sheet that isn't all the way up would take its content
 * back to the top. The browser looks only after that what lies under the finger, and would press something else.
 */
export function useKeptScroll(): ViewProps {
  const restore = useRef(() => {});
  return {
    onTouchEndCapture({ target }) {
      let scrolled = target as unknown as HTMLElement | null;
      while (scrolled && scrolled.scrollTop === 0) scrolled = scrolled.parentElement;
      const top = scrolled?.scrollTop ?? 0;
      restore.current = () => {
        if (scrolled) scrolled.scrollTop = top;
      };
    },
    onTouchEnd: () => restore.current(),
  };
}
