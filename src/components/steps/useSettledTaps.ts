import { useEffect, useState } from 'react';
import type { ViewStyle } from 'react-native';

import { QUICK_TAP_MS } from '@/services/device/lastTouch';

/** The second of two quick taps was meant for what stood there before: the style lets it through only after a moment. */
export function useSettledTaps(shown: string | number): ViewStyle {
  const [settled, setSettled] = useState<string | number>();
  useEffect(() => {
    const timer = setTimeout(() => setSettled(shown), QUICK_TAP_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  return { pointerEvents: settled === shown ? 'auto' : 'none' };
}
