import { useEffect } from 'react';

const hold = (event: TouchEvent) => event.preventDefault();

/** Otherwise a browser scrolls with the finger that drags, and takes it from the list. */
export function useStillPage(isDragging: boolean): void {
  useEffect(() => {
    if (!isDragging) return;
    document.addEventListener('touchmove', hold, { passive: false });
    return () => document.removeEventListener('touchmove', hold);
  }, [isDragging]);
}
