import { View } from 'react-native';

import { formatTime24 } from '@/lib/time/time24';
import { tint } from '@/theme/tint';
import { colors } from '@/theme/tokens';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';

import { PersonPicture } from '../PersonPicture';

import { deliveryOf, type MessageLayoutProps } from './layout';
import { MessageText } from './MessageText';

const PICTURE_SIZE = 36;

/** A message in a conversation of several people, with its sender on the left. */
export function ChannelMessage({
  message,
  isOwnMessage,
  isFirstInGroup,
  isLastInGroup,
  children,
}: MessageLayoutProps) {
  const { text, isEdited, senderName, senderAvatarUrl, senderLastSeenAt } = message;
  const delivery = isOwnMessage ? deliveryOf(message) : null;
  return (
    <Row
      align="start"
      gap={10}
      padX="md"
      style={{ paddingTop: isFirstInGroup ? 10 : 2, paddingBottom: isLastInGroup ? 6 : 0 }}
    >
      <View style={{ width: PICTURE_SIZE }}>
        {isFirstInGroup && (
          <PersonPicture
            name={senderName}
            avatarUrl={senderAvatarUrl}
            lastSeenAt={isOwnMessage ? null : senderLastSeenAt}
            size={PICTURE_SIZE}
          />
        )}
      </View>
      <Column fill gap="xs" align="start">
        {isFirstInGroup && <Sender message={message} isOwnMessage={isOwnMessage} />}
        {(text !== '' || isEdited) && (
          <Column
            radius="sm"
            background={isOwnMessage ? tint(colors.hvRed, '14') : undefined}
            style={[{ maxWidth: '100%' }, isOwnMessage && { paddingHorizontal: 8, paddingVertical: 4 }]}
          >
            <MessageText text={text} isEdited={isEdited} />
          </Column>
        )}
        {children}
        {delivery && (
          <Text size="caption" color={delivery.color}>
            {delivery.label}
          </Text>
        )}
      </Column>
    </Row>
  );
}

function Sender({ message, isOwnMessage }: Pick<MessageLayoutProps, 'message' | 'isOwnMessage'>) {
  const { senderName, senderRole, createdDate } = message;
  return (
    <Row wrap style={{ columnGap: 8, rowGap: 2 }}>
      <Text size="label" weight="semiBold" color={isOwnMessage ? colors.hvRed : 'textPrimary'}>
        {senderName}
      </Text>
      {senderRole ? (
        <Column background="card" padX={6} radius="sm">
          <Text size="tiny" weight="semiBold" color="textSecondary" capitals>
            {senderRole}
          </Text>
        </Column>
      ) : null}
      <Text size="caption" color="textMuted">
        {formatTime24(createdDate)}
      </Text>
    </Row>
  );
}
