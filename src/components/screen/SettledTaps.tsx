import { useLayoutEffect, type ReactNode } from 'react';
import { View } from 'react-native';

import { catchStrayTouches, settleTaps } from '@/services/device/strayTouches';

interface SettledTapsProps {
  /** False while the content is on its way out. */
  isShown?: boolean;
  children: ReactNode;
}

/**
 * Wraps whatever fills the window: a screen, a sheet, a question. Right after it has come or gone, nothing takes a tap that
 * was meant for what stood there before, such as the second of two quick taps.
 */
export function SettledTaps({ isShown = true, children }: SettledTapsProps) {
  useLayoutEffect(() => {
    if (!isShown) return;
    settleTaps('comes');
    return () => settleTaps('goes');
  }, [isShown]);
  return (
    <View style={{ flex: 1 }} {...catchStrayTouches}>
      {children}
    </View>
  );
}

/** Ignores stray taps whenever `shown` changes, for content that takes the place of other content on the same screen. */
export function useSettledTaps(shown: string | number): void {
  useLayoutEffect(() => settleTaps('changes'), [shown]);
}
