import type { ReactNode } from 'react';
import { Animated, View, type DimensionValue, type StyleProp, type ViewStyle } from 'react-native';

import { useColor } from '../basics/useColor';
import { usePulse } from './usePulse';

const PULSE_MS = 600;
const DIM = 0.3;
const BRIGHT = 0.7;

interface SkeletonProps {
  width?: DimensionValue;
  height?: number;
  borderRadius?: number;
  style?: StyleProp<ViewStyle>;
}

/** A pulsing shape in the place of a text or picture that is still loading. */
export function Skeleton({ width = '100%', height = 16, borderRadius = 8, style }: SkeletonProps) {
  const ink = useColor('textPrimary');
  const opacity = usePulse(DIM, BRIGHT, PULSE_MS);
  const backgroundColor = ink.length === 7 ? `${ink}1A` : ink;
  return <Animated.View style={[{ width, height, borderRadius, backgroundColor, opacity }, style]} />;
}

export function SkeletonGroup({ children, style }: { children?: ReactNode; style?: StyleProp<ViewStyle> }) {
  return (
    <View aria-hidden style={style}>
      {children}
    </View>
  );
}
