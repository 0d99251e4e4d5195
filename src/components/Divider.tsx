/*
 * Draws the thinnest line the device can show, inset on the left but not on the right.
 */
import { StyleSheet, View } from 'react-native';

import { spacing } from '../theme/tokens';
import { useColor } from './useColor';

/** The line between two rows. */
export function Divider() {
  const backgroundColor = useColor('divider');
  return <View style={{ height: StyleSheet.hairlineWidth, marginLeft: spacing.md, backgroundColor }} />;
}
