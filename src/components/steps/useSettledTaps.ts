import { useEffect, useState } from 'react';
import type { ViewStyle } from 'react-native';

/** Longer than between the two taps of a shaking hand, shorter than it takes to read what has come. */
const SETTLED_AFTER_MS = 350;

/** The second of two quick taps was meant for what stood there before: the style lets it through only after a moment. */
export function useSettledTaps(shown: string | number): ViewStyle {
  const [settled, setSettled] = useState<string | number>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shown), SETTLED_AFTER_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return { pointerEvents: settled === shown ? 'auto' : 'none' };
}
