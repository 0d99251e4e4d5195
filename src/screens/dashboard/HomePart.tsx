import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { Section } from '@/components/basics/SectionTitle';

/** A part of the home page. Where there is room, two stand side by side. */
export function HomePart({ title, children }: { title: string; children: ReactNode }) {
  return (
    <Column style={{ flexGrow: 1, flexBasis: 320, maxWidth: '100%' }}>
      <Section title={title}>{children}</Section>
    </Column>
  );
}
