import { Animated, type EasingFunction } from 'react-native';

interface Swing {
  between: readonly [from: number, to: number];
  halfMs: number;
  easing?: EasingFunction;
}

/** Moves a value to and fro until the animation is stopped. */
export function swing(value: Animated.Value, { between: [from, to], halfMs, easing }: Swing) {
  const go = (toValue: number) =>
    Animated.timing(value, {
      toValue,
      duration: halfMs,
      easing,
      useNativeDriver: true,
      // In a browser, lists draw no further lines before all interactions have ended, and this animation may never end.
      isInteraction: false,
    });
  return Animated.loop(Animated.sequence([go(to), go(from)]));
}
