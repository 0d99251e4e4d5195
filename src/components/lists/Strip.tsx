import { ScrollView, type ScrollViewProps } from 'react-native';

import { spacing } from '@/theme/tokens';

export const STRIP_GAP = spacing.sm;

/**
 * Children side by side that can be scrolled sideways. The strip reaches to the edges of its container, to show that there
 * is more.
 */
export function Strip({ contentContainerStyle, ...scroll }: ScrollViewProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      {...scroll}
      style={{ flexGrow: 0, marginHorizontal: -spacing.md }}
      contentContainerStyle={[{ gap: STRIP_GAP, paddingHorizontal: spacing.md }, contentContainerStyle]}
    />
  );
}
