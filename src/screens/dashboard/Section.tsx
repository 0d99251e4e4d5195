import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

/** A part of the home page. Where there is room, two stand side by side. */
export function Section({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Column gap="sm" style={{ flexGrow: 1, flexBasis: 320, maxWidth: '100%' }}>
      <Text size="heading" weight="semiBold" heading={2}>
        {title}
      </Text>
      {children}
    </Column>
  );
}
