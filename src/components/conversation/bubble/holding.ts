import type { PressableProps } from 'react-native';

type HoldActions = Pick<PressableProps, 'accessibilityActions' | 'onAccessibilityAction'>;

/** A screen reader offers what a long press does by this name. */
export function holdByKeys(label: string, onHold: () => void): HoldActions {
  return {
    accessibilityActions: [{ name: 'longpress', label }],
    onAccessibilityAction: ({ nativeEvent }) => {
      if (nativeEvent.actionName === 'longpress') onHold();
    },
  };
}

/** What a long press does. */
export function asHold(run: () => void): () => void {
  return run;
}

/** For whatever holds the things that are pressed long. */
export const endsHold: Pick<PressableProps, 'onTouchStart' | 'onTouchEnd'> = {};
