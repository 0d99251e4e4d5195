import { useEffect, useState } from 'react';
import { Animated, Easing } from 'react-native';

import { colors } from '@/theme/tokens';

const SWEEP_MS = 1_800;
const THICKNESS = 2;

/** Sweeps down and up a frame of this height. */
export function ScanLine({ height }: { height: number }) {
  const [way] = useState(() => new Animated.Value(0));
  useEffect(() => {
    const sweepTo = (toValue: number) =>
      Animated.timing(way, {
        toValue,
        duration: SWEEP_MS,
        easing: Easing.inOut(Easing.ease),
        useNativeDriver: true,
      });
    const sweep = Animated.loop(Animated.sequence([sweepTo(1), sweepTo(0)]));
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
