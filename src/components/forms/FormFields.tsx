import type { ReactNode } from 'react';

import { Column } from '../basics/Box';

interface FormFieldsProps {
  isSaving?: boolean;
  children: ReactNode;
}

/** The fields of a form that is sent as a whole. What is changed meanwhile would be lost, so nothing can be. */
export function FormFields({ isSaving = false, children }: FormFieldsProps) {
  return (
    <Column gap="lg" style={{ pointerEvents: isSaving ? 'none' : 'auto' }}>
      {children}
    </Column>
  );
}
