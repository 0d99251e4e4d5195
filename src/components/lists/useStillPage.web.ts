import { useEffect } from 'react';

const hold = (event: TouchEvent) => event.preventDefault();

/**
 * Keeps the page still while a row is dragged. Otherwise the browser would scroll with the finger, and take it from the
 * list.
 */
export function useStillPage(isDragging: boolean): void {
  useEffect(() => {
    if (!isDragging) return;
    document.addEventListener('touchmove', hold, { passive: false });
    return () => document.removeEventListener('touchmove', hold);
  }, [isDragging]);
}
