import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef } from 'react';

const SECOND_TAP_MS = 250;

/**
 * For buttons that lie where the screen before had one: the second tap of a gloved finger doesn't press them. Where only
 * the screen above has such a button, they answer at once until one comes back from there.
 */
export function useAgainstDoubleTaps({ onlyOnReturn = false } = {}) {
  const shownAt = useRef<number | null>(null);
  useFocusEffect(
    useCallback(() => {
      const isReturn = shownAt.current !== null;
      shownAt.current = isReturn || !onlyOnReturn ? performance.now() : -SECOND_TAP_MS;
    }, [onlyOnReturn]),
  );
  return (press: () => void) => () => {
    if (performance.now() - (shownAt.current ?? 0) > SECOND_TAP_MS) press();
  };
}
