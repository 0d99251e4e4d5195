import { memo } from 'react';

import { Text } from '../basics/Text';

import { BubbleRow } from './bubble/BubbleRow';
import { ChannelMessage } from './bubble/ChannelMessage';
import { DirectMessage } from './bubble/DirectMessage';
import { MessageExtras } from './bubble/MessageExtras';
import type { MessageBubbleProps } from './types';

/** One message of a conversation. */
export const MessageBubble = memo(function MessageBubble({
  threadType = 'channel',
  isFirstInGroup = true,
  isLastInGroup = true,
  ...bubble
}: MessageBubbleProps) {
  const { message, isOwnMessage, currentUserId, onLongPress } = bubble;
  const readers = isOwnMessage ? message.readByUserIds.filter((id) => id !== currentUserId).length : 0;
  const isDm = threadType === 'dm';
  const Layout = isDm ? DirectMessage : ChannelMessage;
  const openActions = onLongPress && (() => onLongPress(message));
  return (
    <BubbleRow
      isSaved={message.savedByUserIds.includes(currentUserId)}
      freeSide={isDm && isOwnMessage ? 'left' : 'right'}
      onHold={openActions}
    >
      <Layout
        message={message}
        isOwnMessage={isOwnMessage}
        isFirstInGroup={isFirstInGroup}
        isLastInGroup={isLastInGroup}
      >
        <MessageExtras {...bubble} onHold={openActions} />
        {readers > 0 && (
          <Text size="caption" color="textMuted">
            {`Read by ${readers}`}
          </Text>
        )}
      </Layout>
    </BubbleRow>
  );
}, looksTheSame);

/**
 * The list of participants changes with nearly every message, but only reactions show their names. So a message without
 * reactions isn't drawn again for it.
 */
function looksTheSame(before: MessageBubbleProps, now: MessageBubbleProps): boolean {
  const names = Object.keys({ ...before, ...now }) as (keyof MessageBubbleProps)[];
  return names.every(
    (name) =>
      Object.is(before[name], now[name]) || (name === 'participants' && now.message.reactions.length === 0),
  );
}
