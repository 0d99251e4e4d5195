import type { Ref } from 'react';
import { View, type LayoutChangeEvent, type ViewProps } from 'react-native';

/**
 * A cell for a FlashList from which rows may disappear. On a busy phone, a row may report its size when the list no longer
 * has it. That would make the list fail, and on Android the whole app.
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
