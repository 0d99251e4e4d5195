import { useLayoutEffect, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';

import { useStore } from '@/lib/state/store';
import { settleTaps, taps } from '@/services/device/lastTouch';

interface SettledTapsProps {
  /** Off while it is on its way out. */
  isShown?: boolean;
  children: ReactNode;
}

/**
 * Around whatever fills the window: a screen, a sheet, a question. After a tap that opens or closes one, all of them let
 * the next tap through only after a moment, as the second of two quick ones was meant for what stood there before.
 */
export function SettledTaps({ isShown = true, children }: SettledTapsProps) {
  const { areSettled } = useStore(taps);
  useLayoutEffect(() => {
    if (!isShown) return;
    settleTaps('comes');
    return () => settleTaps('goes');
  }, [isShown]);
  return (
    <View style={{ flex: 1 }}>
      {children}
      {!areSettled && <View testID="unsettled" style={StyleSheet.absoluteFill} />}
    </View>
  );
}
