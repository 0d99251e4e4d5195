import { StyleSheet, View } from 'react-native';

import { spacing } from '@/theme/tokens';

import { useColor } from './useColor';

interface DividerProps {
  /** Where the rows' texts begin, if not at the edge. */
  inset?: number;
}

/** The line between two rows. */
export function Divider({ inset = spacing.md }: DividerProps) {
  const backgroundColor = useColor('divider');
  return <View style={{ height: StyleSheet.hairlineWidth, marginLeft: inset, backgroundColor }} />;
}
