import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

interface FormSectionProps {
  title: string;
  isRequired?: boolean;
  hint?: string;
  /** At the end of the title's line. */
  action?: ReactNode;
  children: ReactNode;
}

export function FormSection({ title, isRequired, hint, action, children }: FormSectionProps) {
  return (
    <Column gap="sm">
      <Row wrap justify="between">
        <Text size="note" weight="semiBold" color="textQuiet" heading={2} style={{ letterSpacing: 0.5 }}>
          {title}
          {isRequired && (
            <Text size="note" weight="bold" color="destructive">
              {' *'}
            </Text>
          )}
        </Text>
        {action}
      </Row>
      {hint && (
        <Text size="note" color="textQuiet">
          {hint}
        </Text>
      )}
      {children}
    </Column>
  );
}
