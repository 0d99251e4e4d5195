import { StyleSheet, View } from 'react-native';

import { spacing } from '@/theme/tokens';

import { useColor } from './useColor';

interface DividerProps {
  /** How far from the left edge the line begins. */
  inset?: number;
}

/** The line between two rows or parts. */
export function Divider({ inset = spacing.md }: DividerProps) {
  const backgroundColor = useColor('divider');
  return <View style={{ height: StyleSheet.hairlineWidth, marginLeft: inset, backgroundColor }} />;
}
