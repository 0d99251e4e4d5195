import type { ReactNode } from 'react';

import { Column } from '../../components/Box';
import { Text } from '../../components/Text';

interface EditorCardProps {
  title: string;
  subtitle: string;
  children: ReactNode;
}

/** A titled card whose rows reach from edge to edge. */
export function EditorCard({ title, subtitle, children }: EditorCardProps) {
  return (
    <Column background="surface" radius="md" style={{ overflow: 'hidden' }}>
      <Column pad="md" gap="xs">
        <Text size="heading" weight="bold" accessibilityRole="header">
          {title}
        </Text>
        <Text size="note" color="textQuiet">
          {subtitle}
        </Text>
      </Column>
      {children}
    </Column>
  );
}
