import { ScrollView, type ScrollViewProps } from 'react-native';

import { spacing } from '@/theme/tokens';

import { SHOWS_SCROLL_BAR } from './scrollBar';

export const STRIP_GAP = spacing.sm;

/**
 * Children side by side that can be scrolled sideways. The strip reaches to the edges of its container, to show that there
 * is more.
 */
export function Strip({ contentContainerStyle, ...scroll }: ScrollViewProps) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={SHOWS_SCROLL_BAR}
      keyboardShouldPersistTaps="handled"
      {...scroll}
      style={{ flexGrow: 0, marginHorizontal: -spacing.md }}
      contentContainerStyle={[{ gap: STRIP_GAP, paddingHorizontal: spacing.md }, contentContainerStyle]}
    />
  );
}
