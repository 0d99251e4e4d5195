import type { LayoutChangeEvent, LayoutRectangle } from 'react-native';

/**
 * For `onLayout`: passes on the size and place of a view that has a width. In a browser, a view under another screen has
 * none, and its content would jump if that were used.
 */
export function whileSeen(take: (layout: LayoutRectangle) => void) {
  return ({ nativeEvent: { layout } }: LayoutChangeEvent): void => {
    if (layout.width !== 0) take(layout);
  };
}
