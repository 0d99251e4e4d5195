import type { ReactNode } from 'react';

import { useScreenInsets } from '@/contexts/shell/useScreenInsets';
import { spacing } from '@/theme/tokens';

import { Row } from '../basics/Box';
import { useColor } from '../basics/useColor';

/** The frame of the bar above a conversation, for the way back, the conversation's name and its buttons. */
export function ConversationBar({ children }: { children: ReactNode }) {
  const insets = useScreenInsets();
  return (
    <Row
      gap="xs"
      background="background"
      style={{
        paddingTop: insets.top + spacing.xs,
        paddingBottom: spacing.xs,
        paddingLeft: insets.left + spacing.sm,
        paddingRight: insets.right + spacing.sm,
        borderBottomWidth: 1,
        borderBottomColor: useColor('divider'),
      }}
    >
      {children}
    </Row>
  );
}
