import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

/** For controls that are only looked at. */
export function ignore() {}

/** A piece, or several that are alike, under its name. */
export function Example({ name, children }: { name: string; children: ReactNode }) {
  return (
    <Column gap="sm" style={{ marginBottom: 16 }}>
      <Text weight="semiBold" color="textSecondary" heading={2}>
        {name}
      </Text>
      {children}
    </Column>
  );
}
