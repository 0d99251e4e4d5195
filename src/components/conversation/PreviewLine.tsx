import type { ReactNode } from 'react';

import { Row } from '../basics/Box';
import { Text } from '../basics/Text';

interface PreviewLineProps {
  text: string;
  /** Makes the line stand out, for example for unread messages. */
  isNew: boolean;
  /** Shown beside the text, such as the number of unread messages. */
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
