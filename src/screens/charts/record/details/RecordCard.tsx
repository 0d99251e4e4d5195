import type { ReactNode } from 'react';

import { SectionCard } from '@/components/screen/SectionCard';
import { spacing } from '@/theme/tokens';

/** Closer than a form's, so that more of a patient shows at once. */
export function RecordCard({ title, children }: { title: string; children: ReactNode }) {
  return (
    <SectionCard title={title} style={{ padding: spacing.md, paddingBottom: spacing.sm }}>
      {children}
    </SectionCard>
  );
}
