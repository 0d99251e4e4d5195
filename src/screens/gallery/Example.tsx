import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { SectionTitle } from '@/components/basics/SectionTitle';

/** For controls that are only looked at. */
export function ignore() {}

/** A piece, or several that are alike, under its name. */
export function Example({ name, children }: { name: string; children: ReactNode }) {
  return (
    <Column gap="sm" style={{ marginBottom: 16 }}>
      <SectionTitle title={name} />
      {children}
    </Column>
  );
}
