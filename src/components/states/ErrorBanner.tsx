import type { ReactNode } from 'react';

import { Row } from '../basics/Box';
import { Card } from '../basics/Card';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';

interface ErrorBannerProps {
  message: string | null;
  /** What the user can do about the error, such as a button. */
  children?: ReactNode;
}

/** Says on the screen itself what went wrong. Screen readers read it out. Draws nothing without a message. */
export function ErrorBanner({ message, children }: ErrorBannerProps) {
  if (!message) return null;
  return (
    <Card role="alert" aria-live="polite" tone="destructive" gap="md">
      <Row gap="sm" align="start">
        <Icon name="alert-circle" color="destructive" />
        <Text fill size="label">
          {message}
        </Text>
      </Row>
      {children}
    </Card>
  );
}
