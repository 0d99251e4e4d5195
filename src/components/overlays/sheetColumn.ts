import type { ViewStyle } from 'react-native';

import { useResponsive } from '../screen/useResponsive';

/** On a tablet, most sheets stand in a column of at most this width in the middle. */
export const SHEET_MAX_WIDTH = 500;

/** The space that a draggable sheet leaves free at its left and right to stand in the column. */
export function useSheetColumnInset(): number {
  const { isTablet, width } = useResponsive();
  return isTablet ? Math.max(0, Math.round((width - SHEET_MAX_WIDTH) / 2)) : 0;
}

export function useSheetColumnStyle(): ViewStyle {
  const { isTablet } = useResponsive();
  return isTablet ? { width: '100%', maxWidth: SHEET_MAX_WIDTH, alignSelf: 'center' } : {};
}
