import { useEffect, useRef } from 'react';
import type { ScrollView } from 'react-native';

import { spacing } from '@/theme/tokens';

/** Scrolls a horizontal row to what lies at `x`, such as the selected tab. */
export function useRowAt(x: number | undefined) {
  const row = useRef<ScrollView>(null);
  useEffect(() => {
    // A part of what comes before `x` stays in sight, to show that there is more.
    if (x !== undefined) row.current?.scrollTo({ x: Math.max(0, x - spacing.xl) });
  }, [x]);
  return row;
}
