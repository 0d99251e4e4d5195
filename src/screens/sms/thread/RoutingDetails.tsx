import { useState } from 'react';

import type { CommunicationLog } from '@/api/texting/logs';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { formatTime24 } from '@/lib/time/time24';

/** The automatic questions and answers of the office's number, which a tap unfolds. */
export function RoutingDetails({ messages }: { messages: readonly CommunicationLog[] }) {
  const [isOpen, setOpen] = useState(false);
  return (
    <Column gap="sm">
      <Touchable aria-expanded={isOpen} onPress={() => setOpen(!isOpen)}>
        <Row gap="xs">
          <Icon name="sparkles" size={14} color="accent" />
          <Text size="note" weight="semiBold" color="accent">
            {isOpen ? 'Hide' : 'AI assisted'}
          </Text>
          <Icon name={isOpen ? 'chevron-up' : 'chevron-down'} size={14} color="accent" />
        </Row>
      </Touchable>
      {isOpen &&
        messages.map(({ id, senderType, body, createdAt }) => (
          <Column key={id} gap={2} padX={12} padY="sm" background="card" border radius="md">
            <Row gap="sm" justify="between">
              <Text
                capitals
                size="caption"
                weight="bold"
                color={senderType === 'agent' ? 'accent' : 'textQuiet'}
              >
                {senderType === 'agent' ? 'Sentrova AI' : 'Sender'}
              </Text>
              <Text size="caption" color="textQuiet">
                {formatTime24(createdAt)}
              </Text>
            </Row>
            <Text size="label" numberOfLines={6}>
              {body}
            </Text>
          </Column>
        ))}
    </Column>
  );
}
