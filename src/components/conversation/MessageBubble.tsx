import { memo } from 'react';

import { Column } from '../basics/Box';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';

import type { MessageBubbleProps } from './types';

export const MessageBubble = memo(function MessageBubble({
  message,
  isFirstInGroup = true,
  onLongPress,
}: MessageBubbleProps) {
  return (
    <Touchable onLongPress={() => onLongPress?.(message)}>
      <Column padX="md" padY="xs">
        {isFirstInGroup && <Text weight="semiBold">{message.senderName}</Text>}
        <Text>{message.text}</Text>
      </Column>
    </Touchable>
  );
});
