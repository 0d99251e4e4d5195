import type { ReactNode } from 'react';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import type { ColorValue } from '../basics/useColor';

export interface FieldFrameProps {
  label: string;
  /** For a field alone under a title that names it: only screen readers hear the label. */
  hidesLabel?: boolean;
  /** Says beside the label that it may stay empty. */
  optionalLabel?: boolean;
  helperText?: string;
  helperTextColor?: ColorValue;
  /** In place of the helper text. */
  error?: string | null;
  children: ReactNode;
}

/** What stands above and below a field in a form. */
export function FieldFrame({
  label,
  hidesLabel,
  optionalLabel,
  helperText,
  helperTextColor = 'textQuiet',
  error,
  children,
}: FieldFrameProps) {
  return (
    <Column gap="sm">
      {!hidesLabel && (
        <Row gap="sm" wrap>
          <Text size="label" weight="semiBold">
            {label}
          </Text>
          {optionalLabel && (
            <Text size="caption" color="textQuiet">
              Optional
            </Text>
          )}
        </Row>
      )}
      {children}
      {error ? (
        <FieldError message={error} />
      ) : (
        helperText && (
          <Text size="caption" color={helperTextColor}>
            {helperText}
          </Text>
        )
      )}
    </Column>
  );
}

export function FieldError({ message }: { message: string }) {
  return (
    <Row gap={6} align="start" aria-live="polite">
      <Icon name="alert-circle" size={18} color="destructive" />
      <Text fill size="note" weight="medium" color="destructive">
        {message}
      </Text>
    </Row>
  );
}
