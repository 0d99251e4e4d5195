import { ActivityIndicator, type StyleProp, type ViewStyle } from 'react-native';

import { useInk, type ColorValue } from './useColor';

interface SpinnerProps {
  /** What it waits for, where no text beside it says so. */
  label?: string;
  color?: ColorValue;
  size?: 'small' | 'large';
  style?: StyleProp<ViewStyle>;
}

export function Spinner({ label, color = 'textSecondary', size = 'small', style }: SpinnerProps) {
  return (
    <ActivityIndicator
      aria-hidden={!label}
      accessibilityLabel={label}
      color={useInk(color, 'icon')}
      size={size}
      style={style}
    />
  );
}
