import { formatTime24 } from '@/lib/time/time24';
import { colors } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import type { ChatMessage } from '@/api/chat/types';

import { deliveryOf } from '../bubble/layout';

import { MessageBlock } from './MessageBlock';

interface ReplyItemProps {
  reply: ChatMessage;
  isOwn: boolean;
}

export function ReplyItem({ reply, isOwn }: ReplyItemProps) {
  const delivery = isOwn ? deliveryOf(reply) : null;
  return (
    <MessageBlock
      message={reply}
      time={formatTime24(reply.createdDate)}
      nameColor={isOwn ? colors.hvRed : 'textPrimary'}
      lastSeenAt={isOwn ? null : reply.senderLastSeenAt}
    >
      {reply.reactions.length > 0 && (
        <Row gap="xs" wrap>
          {reply.reactions.map(({ emoji, userIds }) => (
            <Column key={emoji} background="card" padX="sm" padY={2} style={{ borderRadius: 99 }}>
              <Text size="caption">{`${emoji} ${userIds.length}`}</Text>
            </Column>
          ))}
        </Row>
      )}
      {delivery && (
        <Text size="caption" color={delivery.color}>
          {delivery.label}
        </Text>
      )}
    </MessageBlock>
  );
}
