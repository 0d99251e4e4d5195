import { useId, useLayoutEffect, type Ref } from 'react';
import { Pressable, type PressableProps, type StyleProp, type View, type ViewStyle } from 'react-native';

import { pressBySpaceBar } from '@/services/device/spaceBar';
import { settleTaps } from '@/services/device/strayTouches';

/** The smallest size that somebody with gloves can hit. */
export const MIN_TOUCH_SIZE = 44;

export interface TouchableProps extends Omit<PressableProps, 'style'> {
  ref?: Ref<View>;
  style?: StyleProp<ViewStyle>;
  /** For a control between lines of text. The lines stay close together: the area that takes taps reaches over them. */
  isInLine?: boolean;
  /** Opacity while pressed. */
  pressedOpacity?: number;
  /** 1 for a control that shows in another way that it takes no taps. */
  disabledOpacity?: number;
}

let lastPressed = '';

/**
 * Anything that one taps: by default large enough for a gloved finger, and dimmed while pressed or disabled. When it goes,
 * such as a row that is chosen, the second of two quick taps doesn't press what moves into its place.
 */
export function Touchable({
  style,
  isInLine,
  pressedOpacity = 0.7,
  disabledOpacity = 0.45,
  disabled,
  onPress,
  accessibilityRole = 'button',
  'aria-selected': isSelected,
  ...rest
}: TouchableProps) {
  const id = useId();
  useLayoutEffect(
    () => () => {
      if (lastPressed === id) settleTaps('goes');
    },
    [id],
  );
  return (
    <Pressable
      accessibilityRole={accessibilityRole}
      {...selection(accessibilityRole, isSelected)}
      disabled={disabled}
      onPress={
        onPress &&
        ((event) => {
          lastPressed = id;
          onPress(event);
        })
      }
      style={({ pressed }) => [
        {
          minHeight: MIN_TOUCH_SIZE,
          minWidth: MIN_TOUCH_SIZE,
          justifyContent: 'center',
          // A browser outlines the focused control. Outside the control, the outline would be cut off by the card around it.
          outlineOffset: -3,
        },
        isInLine && { marginVertical: -12, zIndex: 1 },
        disabled && { opacity: disabledOpacity },
        style,
        pressed && { opacity: pressedOpacity },
      ]}
      {...pressBySpaceBar}
      {...rest}
    />
  );
}

/**
 * In browsers, tabs and options can be selected, but buttons can't: a selected button counts as the current one of its
 * group.
 */
function selection(role: PressableProps['accessibilityRole'], isSelected: boolean | undefined) {
  if (isSelected === undefined) return undefined;
  if (role !== 'button') return { 'aria-selected': isSelected };
  return { accessibilityState: { selected: isSelected }, 'aria-current': isSelected };
}
