import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';

/** Time for the screen to slide in before the keyboard follows. */
const DELAY_MS = 100;

/** For the field that a screen is opened for: `ref={useFocusOnOpen()}`. */
export function useFocusOnOpen() {
  const field = useRef<TextInput>(null);
  useEffect(() => {
    const timer = setTimeout(() => field.current?.focus(), DELAY_MS);
    return () => clearTimeout(timer);
  }, []);
  return field;
}
