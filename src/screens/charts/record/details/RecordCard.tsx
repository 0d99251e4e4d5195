import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { SectionCard } from '@/components/screen/SectionCard';

/** A card with less space than in a form, so that more of the chart shows at once. */
export function RecordCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <SectionCard title={title} pad="md" gap="sm">
      <Column>{children}</Column>
    </SectionCard>
  );
}
