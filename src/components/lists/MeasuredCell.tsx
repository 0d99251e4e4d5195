import type { Ref } from 'react';
import { View, type LayoutChangeEvent, type ViewProps } from 'react-native';

/**
 * For a FlashList whose rows go. On a busy phone a row may tell its size when the list no longer has it. The list would fail by
 * that, and on Android the whole app with it.
 */
export function MeasuredCell({ onLayout, ...cell }: ViewProps & { ref?: Ref<View> }) {
  function measure(event: LayoutChangeEvent) {
    try {
      onLayout?.(event);
    } catch (error) {
      console.warn('[List] A row had gone:', error);
    }
  }
  return <View {...cell} onLayout={measure} />;
}
