import { useEffect, type ReactNode, type SyntheticEvent } from 'react';
import { Keyboard } from 'react-native';

import { Column } from '../basics/Box';

interface FormFieldsProps {
  isSaving?: boolean;
  gap?: 'sm' | 'md' | 'lg';
  children: ReactNode;
}

/** The taps of a screen reader on Android are clicks without a touch. */
const ignored = {
  onClickCapture: (event: SyntheticEvent) => event.stopPropagation(),
  onKeyDownCapture(event: SyntheticEvent<unknown, { key: string }>) {
    if (event.nativeEvent.key === 'Tab') return;
    event.stopPropagation();
    event.preventDefault();
  },
};

/**
 * The fields of a form that is sent as a whole. While it is being sent, they take no taps or keys and the keyboard is closed,
 * since changes would be lost.
 */
export function FormFields({ isSaving = false, gap = 'lg', children }: FormFieldsProps) {
  useEffect(() => {
    if (isSaving) Keyboard.dismiss();
  }, [isSaving]);
  return (
    <Column
      gap={gap}
      // Otherwise Android moves the fields into another view when they stop taking taps. If the form closes just then, the app
      // turns white (react-native-screens 4677).
      collapsable={false}
      style={{ pointerEvents: isSaving ? 'none' : 'auto' }}
      {...(isSaving && ignored)}
    >
      {children}
    </Column>
  );
}
