import { Pressable, type PressableProps, type StyleProp, type ViewStyle } from 'react-native';

import { pressBySpaceBar } from '../services/spaceBar';

/** What a gloved finger hits. */
export const LEAST_TOUCH_SIZE = 44;

export interface TouchableProps extends Omit<PressableProps, 'style'> {
  style?: StyleProp<ViewStyle>;
  /** Opacity while pressed. */
  pressedOpacity?: number;
}

/** Anything that one taps: never smaller than a gloved finger needs, and dimmed while pressed. */
export function Touchable({ style, pressedOpacity = 0.7, disabled, ...rest }: TouchableProps) {
  return (
    <Pressable
      accessibilityRole="button"
      disabled={disabled}
      style={({ pressed }) => [
        {
          minHeight: LEAST_TOUCH_SIZE,
          minWidth: LEAST_TOUCH_SIZE,
          justifyContent: 'center',
          // The ring that a browser draws around what has the focus: outside, a card would cut it off.
          outlineOffset: -3,
        },
        style,
        pressed && { opacity: pressedOpacity },
      ]}
      {...pressBySpaceBar}
      {...rest}
    />
  );
}
