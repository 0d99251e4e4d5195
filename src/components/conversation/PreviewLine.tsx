import type { ReactNode } from 'react';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';

interface PreviewLineProps {
  text: string;
  /** Stands out until somebody has looked into the conversation. */
  isNew: boolean;
  /** Beside the text: how much is new. */
  children?: ReactNode;
}

/** What was said last, in a list of conversations. */
export function PreviewLine({ text, isNew, children }: PreviewLineProps) {
  return (
    <Row gap="sm">
      <Text
        fill
        size="label"
        weight={isNew ? 'medium' : 'regular'}
        color={isNew ? 'textPrimary' : 'textSecondary'}
        numberOfLines={1}
      >
        {text}
      </Text>
      {children}
    </Row>
  );
}
