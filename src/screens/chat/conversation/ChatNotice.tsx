/*
 * Draws a coloured notice with an icon, a title and a message, and leaves room at its end for a
 * button or the like. Without any properties it tells that the chat is offline.
 */
import type { ReactNode } from 'react';

import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { useColor } from '@/components/basics/useColor';
import { tint } from '@/theme/tint';

interface ChatNoticeProps {
  icon?: IconName;
  /**
   * Each default stands on its own: a title without a message would appear above the text about
   * being offline, so give both.
   */
  title?: string;
  message?: string;
  /** What one can do about it. */
  children?: ReactNode;
}

/** Tells why a conversation doesn't work as usual: by default, because there is no connection. */
export function ChatNotice({
  icon = 'cloud-offline-outline',
  title = 'Chat is in offline mode',
  message = 'You can keep chatting. Messages and reactions will deliver and sync once reconnected.',
  children,
}: ChatNoticeProps) {
  // With "polite", a screen reader reads the notice out when it has finished what it is saying.
  return (
    <Row aria-live="polite" gap={12} pad={12} radius="md" background={tint(useColor('alert'), '22')}>
      <Icon name={icon} size={24} color="alert" />
      <Column fill gap={2}>
        <Text size="label" weight="semiBold">
          {title}
        </Text>
        <Text size="note" color="textSecondary">
          {message}
        </Text>
      </Column>
      {children}
    </Row>
  );
}
