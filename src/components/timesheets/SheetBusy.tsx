/*
 * Lays a tinted surface with a spinner over its parent. It fills that parent absolutely, so it
 * belongs after the content that it should cover.
 */
import { StyleSheet } from 'react-native';

import { Spinner } from '@/components/basics/Spinner';
import { tint } from '@/theme/tint';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

/** Covers a sheet while its action is being carried out. */
export function SheetBusy({ label }: { label?: string }) {
  // Without a label only the spinner shows, but a screen reader still hears "Saving…".
  return (
    <Column
      center
      gap="sm"
      background={tint(useColor('surface'), 'D0')}
      style={StyleSheet.absoluteFill}
      accessibilityRole="progressbar"
      accessibilityLabel={label ?? 'Saving…'}
    >
      <Spinner size="large" color="textPrimary" />
      {label && <Text weight="semiBold">{label}</Text>}
    </Column>
  );
}
