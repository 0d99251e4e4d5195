import type { PressableProps } from 'react-native';

type HoldActions = Pick<PressableProps, 'accessibilityActions' | 'onAccessibilityAction'>;

/** Lets screen readers offer the action of a long press under this name. */
export function holdByKeys(label: string, onHold: () => void): HoldActions {
  return {
    accessibilityActions: [{ name: 'longpress', label }],
    onAccessibilityAction: ({ nativeEvent }) => {
      if (nativeEvent.actionName === 'longpress') onHold();
    },
  };
}
