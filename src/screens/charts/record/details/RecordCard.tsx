import type { ReactNode } from 'react';

import { Column } from '@/components/basics/Box';
import { SectionCard } from '@/components/screen/SectionCard';

/** Closer than a form's, so that more of a patient shows at once. */
export function RecordCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <SectionCard title={title} pad="md" gap="sm">
      <Column>{children}</Column>
    </SectionCard>
  );
}
