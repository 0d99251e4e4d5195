import { useEffect, useRef } from 'react';
import type { ScrollView } from 'react-native';

import { spacing } from '@/theme/tokens';

/** For a row that can be pushed sideways: shows what lies at `x`, such as the chosen one. */
export function useRowAt(x: number | undefined) {
  const row = useRef<ScrollView>(null);
  useEffect(() => {
    // With a part of what comes before it, so that one sees that there is more.
    if (x !== undefined) row.current?.scrollTo({ x: Math.max(0, x - spacing.xl) });
  }, [x]);
  return row;
}
