import { isUnsent } from '@/api/chat/store/mergeMessages';
import type { MessageQuote } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { countOf } from '@/lib/text/countOf';

import type { MessageBubbleProps } from '../types';

import { Attachments } from './Attachments';
import { Reactions } from './Reactions';
import { WaitingFiles } from './WaitingFiles';

type MessageExtrasProps = Omit<
  MessageBubbleProps,
  'threadType' | 'isFirstInGroup' | 'isLastInGroup' | 'onLongPress'
> & { onHold?: () => void };

/** What comes with a message's text in every kind of conversation: quote, files, replies and reactions. */
export function MessageExtras({
  message,
  isOwnMessage,
  currentUserId,
  participants,
  ...gestures
}: MessageExtrasProps) {
  const { replyTo, attachments, replyCount, reactions } = message;
  const { onHold, onThreadPress, onOpenParentThread, onReactionPress } = gestures;
  return (
    <>
      {replyTo && (
        <ReplyQuote quote={replyTo} onPress={() => onOpenParentThread?.(replyTo.id)} onLongPress={onHold} />
      )}
      {attachments.length > 0 && <Attachments attachments={attachments} {...gestures} />}
      {isOwnMessage && isUnsent(message) && <WaitingFiles key={message.id} message={message} {...gestures} />}
      {replyCount > 0 && (
        <Touchable onPress={() => onThreadPress?.(message)} onLongPress={onHold}>
          <Row gap="xs">
            <Text size="note" weight="semiBold" color="primary">
              {countReplies(replyCount)}
            </Text>
            <Icon name="chevron-forward" size={14} color="primary" />
          </Row>
        </Touchable>
      )}
      {reactions.length > 0 && (
        <Reactions
          reactions={reactions}
          currentUserId={currentUserId}
          participants={participants}
          onPress={(emoji) => onReactionPress?.(message, emoji)}
        />
      )}
    </>
  );
}

export const countReplies = (count: number) => countOf(count, 'reply', 'replies');

interface ReplyQuoteProps {
  quote: MessageQuote;
  onPress: () => void;
  onLongPress?: () => void;
}

function ReplyQuote({ quote, ...gestures }: ReplyQuoteProps) {
  const borderLeftColor = useColor('primary');
  return (
    <Touchable {...gestures} style={{ maxWidth: '100%' }}>
      <Column padX="sm" gap={2} style={{ borderLeftWidth: 3, borderLeftColor }}>
        <Text size="caption" weight="semiBold" color="primary">
          {`Replied to ${quote.senderName}`}
        </Text>
        <Text size="note" color="textSecondary" numberOfLines={2} style={{ fontStyle: 'italic' }}>
          {quote.text}
        </Text>
      </Column>
    </Touchable>
  );
}
