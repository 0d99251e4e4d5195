import type { ReactNode } from 'react';

import { Column } from '../basics/Box';

interface FormFieldsProps {
  isSaving?: boolean;
  children: ReactNode;
}

/** The fields of a form that is sent as a whole. While it is being sent, they take no taps, since changes would be lost. */
export function FormFields({ isSaving = false, children }: FormFieldsProps) {
  return (
    <Column gap="lg" style={{ pointerEvents: isSaving ? 'none' : 'auto' }}>
      {children}
    </Column>
  );
}
