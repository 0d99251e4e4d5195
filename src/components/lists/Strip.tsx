import { ScrollView, type ScrollViewProps } from 'react-native';

import { spacing } from '@/theme/tokens';

export const STRIP_GAP = spacing.sm;

/** Side by side, and out to the edges of what it lies on, so that one sees that there is more. */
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
