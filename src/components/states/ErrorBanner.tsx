import type { ReactNode } from 'react';

import { tint } from '@/theme/tint';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { useColor } from '../basics/useColor';

interface ErrorBannerProps {
  message: string | null;
  /** What one can do about it. */
  children?: ReactNode;
}

/** Says on the screen itself what went wrong; nothing without a message. Screen readers read it out. */
export function ErrorBanner({ message, children }: ErrorBannerProps) {
  const color = useColor('destructive');
  if (!message) return null;
  return (
    <Column
      role="alert"
      aria-live="polite"
      background={tint(color, '1A')}
      border={tint(color, '66')}
      radius="md"
      pad="md"
      gap="md"
    >
      <Row gap="sm" align="start">
        <Icon name="alert-circle" color="destructive" />
        <Text fill size="label">
          {message}
        </Text>
      </Row>
      {children}
    </Column>
  );
}
