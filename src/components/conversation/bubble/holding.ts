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

/** The handler of a long press. Only browsers change it. */
export function asHold(run: () => void): () => void {
  return run;
}

/** For the view around the parts that can be pressed long. Only browsers need handlers there. */
export const endsHold: Pick<PressableProps, 'onTouchStart' | 'onTouchEnd'> = {};
