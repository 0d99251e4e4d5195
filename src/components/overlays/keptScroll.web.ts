import { useRef } from 'react';
import type { ViewProps } from 'react-native';

/**
 * A sheet that isn't all the way up takes its content back to the top when a finger leaves it. A browser looks only then
 * what lies under the finger, and would press something else.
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
