import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';

import { colors, radii, spacing } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { DimmedLayer, keepsTaps } from './DimmedLayer';
import { Layer } from './Layer';

interface PickerModalProps {
  visible: boolean;
  onClose: () => void;
  children: ReactNode;
}

/** A card in the middle of the screen, for a value that is picked at a glance. */
export function PickerModal({ visible, onClose, children }: PickerModalProps) {
  return (
    <Layer visible={visible} transparent animationType="fade" onRequestClose={onClose}>
      <DimmedLayer pad="md" onPress={onClose}>
        <Column background="surface" style={styles.card} {...keepsTaps}>
          {children}
        </Column>
      </DimmedLayer>
    </Layer>
  );
}

interface PickerCardProps {
  title: string;
  onClose: () => void;
  onConfirm: () => void;
  children: ReactNode;
}

export function PickerCard({ title, onClose, onConfirm, children }: PickerCardProps) {
  return (
    <>
      <Row justify="between" style={styles.header}>
        <Text shrink size="title" weight="semiBold" heading={1} maxFontSizeMultiplier={1.5}>
          {title}
        </Text>
        <IconButton icon="close" label="Close" onPress={onClose} color="textSecondary" />
      </Row>
      <ScrollView style={styles.content}>{children}</ScrollView>
      <Touchable onPress={onConfirm} style={styles.confirm}>
        <Text size="action" weight="semiBold" color={colors.white} align="center">
          Confirm
        </Text>
      </Touchable>
    </>
  );
}

const styles = StyleSheet.create({
  card: { width: '100%', maxWidth: 400, maxHeight: '90%', borderRadius: 24, padding: spacing.md },
  header: { paddingLeft: spacing.sm, marginBottom: spacing.sm },
  content: { flexGrow: 0, flexShrink: 1 },
  confirm: {
    minHeight: 52,
    marginTop: spacing.md,
    borderRadius: radii.md,
    backgroundColor: colors.hvRed,
  },
});
