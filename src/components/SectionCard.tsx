/*
 * Stacks an optional title, an optional subtitle and the children on a padded surface that keeps a
 * margin below it.
 */
import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

import { spacing } from '../theme/tokens';
import { Column } from './Box';
import { Text } from './Text';

interface SectionCardProps {
  title?: string;
  subtitle?: string;
  children?: ReactNode;
  /**
   * Applied after the card's own styles, so what is set here wins: a marginBottom of 0 removes the
   * gap below.
   */
  style?: StyleProp<ViewStyle>;
}

/** Groups fields under a title. */
export function SectionCard({ title, subtitle, children, style }: SectionCardProps) {
  return (
    <Column background="surface" radius="md" pad="lg" style={[{ marginBottom: spacing.md }, style]}>
      {title && (
        <Text size="heading" weight="bold" accessibilityRole="header" style={{ marginBottom: spacing.xs }}>
          {title}
        </Text>
      )}
      {subtitle && (
        <Text size="note" color="textMuted" style={{ marginBottom: spacing.md }}>
          {subtitle}
        </Text>
      )}
      {children}
    </Column>
  );
}
