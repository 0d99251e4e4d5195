/*
 * Wraps its children in a padded `SectionCard` and cancels the padding with negative margins of
 * the same size.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';

import { SectionCard } from '@/components/screen/SectionCard';
import { spacing } from '@/theme/tokens';

interface EditorCardProps {
  title?: string;
  subtitle?: string;
  children: ReactNode;
}

/** A card whose rows reach from edge to edge. */
export function EditorCard({ children, ...header }: EditorCardProps) {
  // Below a title the top margin is 0, since a negative one would pull the rows up towards the
  // header.
  const marginTop = header.title ? 0 : -spacing.md;
  return (
    <SectionCard {...header} pad="md" gap="md" style={{ overflow: 'hidden' }}>
      <View style={{ margin: -spacing.md, marginTop }}>{children}</View>
    </SectionCard>
  );
}
