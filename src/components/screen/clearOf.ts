import type { ViewStyle } from 'react-native';

/**
 * For a list or page that scrolls under what floats above it: in a browser, what the Tab key reaches is brought into the
 * free part. Phones don't know the property, and don't need it.
 */
export function clearOf(top: number, bottom: number): ViewStyle {
  return { scrollPaddingTop: top, scrollPaddingBottom: bottom } as ViewStyle;
}
