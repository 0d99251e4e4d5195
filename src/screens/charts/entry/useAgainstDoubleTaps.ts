import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useRef } from 'react';

const SECOND_TAP_MS = 250;

/** For buttons that lie where the screen before had one: the second tap of a gloved finger doesn't press them. */
export function useAgainstDoubleTaps() {
  const shownAt = useRef(0);
  useFocusEffect(
    useCallback(() => {
      shownAt.current = performance.now();
    }, []),
  );
  return (press: () => void) => () => {
    if (performance.now() - shownAt.current > SECOND_TAP_MS) press();
  };
}
