import { useEffect, useState } from 'react';
import { Animated } from 'react-native';

/** An opacity that goes to and fro, for what is there only for a while. */
export function usePulse(from: number, to: number, halfMs: number): Animated.Value {
  const [opacity] = useState(() => new Animated.Value(from));
  useEffect(() => {
    const fadeTo = (toValue: number) =>
      Animated.timing(opacity, { toValue, duration: halfMs, useNativeDriver: true });
    const pulse = Animated.loop(Animated.sequence([fadeTo(to), fadeTo(from)]));
    pulse.start();
    return () => pulse.stop();
  }, [opacity, from, to, halfMs]);
  return opacity;
}
