import { formatTime24 } from '@/lib/time/time24';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

import { PersonPicture } from '../PersonPicture';

import { deliveryOf, type MessageLayoutProps } from './layout';
import { MessageText } from './MessageText';
import { SpeechBubble, SpeechSide } from './SpeechBubble';

const PICTURE_SIZE = 16;

/** A direct message as a speech bubble: the user's own on the right, the other person's on the left. */
export function DirectMessage({
  message,
  isOwnMessage,
  isFirstInGroup,
  isLastInGroup,
  children,
}: MessageLayoutProps) {
  const { text, isEdited, senderName, senderAvatarUrl } = message;
  const ink = isOwnMessage ? 'primaryContrast' : 'textPrimary';
  const quiet = isOwnMessage ? 'primaryContrast' : 'textMuted';
  return (
    <SpeechSide isOwn={isOwnMessage} isFirstInGroup={isFirstInGroup} isLastInGroup={isLastInGroup}>
      {isFirstInGroup && (
        <Row gap="xs">
          <PersonPicture name={senderName} avatarUrl={senderAvatarUrl} size={PICTURE_SIZE} />
          <Text shrink size="caption" color="textMuted">
            {senderName}
          </Text>
        </Row>
      )}
      <SpeechBubble isOwn={isOwnMessage}>
        <MessageText
          text={text}
          isEdited={isEdited}
          color={ink}
          quiet={quiet}
          mention={isOwnMessage ? 'primaryContrast' : 'primary'}
        />
        <BottomLine message={message} isOwnMessage={isOwnMessage} />
      </SpeechBubble>
      {children}
    </SpeechSide>
  );
}

function BottomLine({ message, isOwnMessage }: Pick<MessageLayoutProps, 'message' | 'isOwnMessage'>) {
  const delivery = isOwnMessage ? deliveryOf(message) : null;
  // A failure is written in red, which can't be read on the red bubble. So it gets a background.
  const isFailure = delivery?.color === 'destructive';
  return (
    <Column
      align="end"
      background={isFailure ? 'surface' : undefined}
      padX={isFailure ? 6 : 0}
      radius="sm"
      style={{ alignSelf: 'flex-end' }}
    >
      <Text size="tiny" color={isFailure ? 'destructive' : isOwnMessage ? 'primaryContrast' : 'textMuted'}>
        {delivery?.label ?? formatTime24(message.createdDate)}
      </Text>
    </Column>
  );
}
