import type { ReactNode } from 'react';

import { Column } from '../basics/Box';

interface FormFieldsProps {
  isSaving?: boolean;
  children: ReactNode;
}

/** The fields of a form that is sent as a whole. While it is being sent, they take no taps, since changes would be lost. */
export function FormFields({ isSaving = false, children }: FormFieldsProps) {
  return (
    <Column
      gap="lg"
      // Otherwise Android moves the fields into another view when they stop taking taps. If the form closes just then, the app
      // turns white (react-native-screens 4677).
      collapsable={false}
      style={{ pointerEvents: isSaving ? 'none' : 'auto' }}
    >
      {children}
    </Column>
  );
}
