import { useEffect, useState } from 'react';
import { Animated } from 'react-native';

import { swing } from './swing';

/** An opacity that goes to and fro. */
export function usePulse(from: number, to: number, halfMs: number): Animated.Value {
  const [opacity] = useState(() => new Animated.Value(from));
  useEffect(() => {
    const pulse = swing(opacity, { between: [from, to], halfMs });
    pulse.start();
    return () => pulse.stop();
  }, [opacity, from, to, halfMs]);
  return opacity;
}
