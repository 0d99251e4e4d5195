import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { colors } from '@/theme/tokens';

import { swing } from '../states/swing';

const SWEEP_MS = 1_800;
const THICKNESS = 2;

/** Sweeps down and up a frame of this height. */
export function ScanLine({ height }: { height: number }) {
  const [way] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const sweep = swing(way, { between: [0, 1], halfMs: SWEEP_MS, easing: Easing.inOut(Easing.ease) });
    sweep.start();
    return () => sweep.stop();
  }, [way]);
  const translateY = way.interpolate({ inputRange: [0, 1], outputRange: [0, height - THICKNESS] });
  return (
    <Animated.View
      style={{ height: THICKNESS, backgroundColor: colors.hvRed, transform: [{ translateY }] }}
    />
  );
}
