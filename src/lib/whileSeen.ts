import type { LayoutChangeEvent, LayoutRectangle } from 'react-native';

/**
 * For `onLayout`: the size and place of what can be seen. In a browser, what lies under another screen has no size, and
 * would jump if it were taken for its own.
 */
export function whileSeen(take: (layout: LayoutRectangle) => void) {
  return ({ nativeEvent: { layout } }: LayoutChangeEvent): void => {
    if (layout.width !== 0) take(layout);
  };
}
