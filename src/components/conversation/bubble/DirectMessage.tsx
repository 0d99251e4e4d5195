import { formatTime24 } from '@/lib/time/time24';
import { radii } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

import { PersonPicture } from '../PersonPicture';

import { deliveryOf, type MessageLayoutProps } from './layout';
import { MessageText } from './MessageText';

const PICTURE_SIZE = 16;
const SHARP = 4;

/** A speech bubble: one's own at the right, the other person's at the left. */
export function DirectMessage({
  message,
  isOwnMessage,
  isFirstInGroup,
  isLastInGroup,
  readers,
  children,
}: MessageLayoutProps) {
  const { text, isEdited, senderName, senderAvatarUrl } = message;
  const ink = isOwnMessage ? 'primaryContrast' : 'textPrimary';
  const quiet = isOwnMessage ? 'primaryContrast' : 'textMuted';
  return (
    <Column padX="md" style={{ paddingTop: isFirstInGroup ? 6 : 0, paddingBottom: isLastInGroup ? 10 : 3 }}>
      <Column
        gap="xs"
        align={isOwnMessage ? 'end' : 'start'}
        style={{ maxWidth: '80%', alignSelf: isOwnMessage ? 'flex-end' : 'flex-start' }}
      >
        {isFirstInGroup && (
          <Row gap="xs">
            <PersonPicture name={senderName} avatarUrl={senderAvatarUrl} size={PICTURE_SIZE} />
            <Text shrink size="caption" color="textMuted">
              {senderName}
            </Text>
          </Row>
        )}
        <Column
          background={isOwnMessage ? 'primary' : 'surface'}
          padX={12}
          padY="sm"
          gap={2}
          style={{
            borderRadius: radii.lg,
            [isOwnMessage ? 'borderTopRightRadius' : 'borderTopLeftRadius']: SHARP,
          }}
        >
          <MessageText
            text={text}
            isEdited={isEdited}
            color={ink}
            quiet={quiet}
            mention={isOwnMessage ? 'primaryContrast' : 'primary'}
          />
          <BottomLine message={message} isOwnMessage={isOwnMessage} />
        </Column>
        {children}
        {readers > 0 && (
          <Text size="caption" color="textMuted">
            {`Read by ${readers}`}
          </Text>
        )}
      </Column>
    </Column>
  );
}

function BottomLine({ message, isOwnMessage }: Pick<MessageLayoutProps, 'message' | 'isOwnMessage'>) {
  const delivery = isOwnMessage ? deliveryOf(message) : null;
  // Red on the bubble's red says nothing.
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
