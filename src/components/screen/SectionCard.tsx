import type { ReactNode } from 'react';
import type { StyleProp, ViewStyle } from 'react-native';

import { spacing } from '@/theme/tokens';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';

interface SectionCardProps {
  title?: string;
  subtitle?: string;
  children?: ReactNode;
  style?: StyleProp<ViewStyle>;
}

/** Groups fields under a title. */
export function SectionCard({ title, subtitle, children, style }: SectionCardProps) {
  return (
    <Column background="surface" radius="md" pad="lg" style={[{ marginBottom: spacing.md }, style]}>
      {(title || subtitle) && (
        <Column gap="xs" style={{ marginBottom: spacing.md }}>
          {title && (
            <Text size="heading" weight="bold" heading={2}>
              {title}
            </Text>
          )}
          {subtitle && (
            <Text size="note" color="textMuted">
              {subtitle}
            </Text>
          )}
        </Column>
      )}
      {children}
    </Column>
  );
}
