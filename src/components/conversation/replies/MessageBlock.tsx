import type { ReactNode } from 'react';

import { attachmentSource } from '@/api/chat/attachments';
import type { ChatMessage } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import type { ColorValue } from '@/components/basics/useColor';
import { Picture } from '@/components/pictures/Picture';

import { sortFiles } from '../bubble/files';
import { PersonPicture } from '../PersonPicture';

const TILE = 140;

interface MessageBlockProps {
  message: ChatMessage;
  time: string;
  nameColor?: ColorValue;
  lastSeenAt?: string | null;
  children?: ReactNode;
}

/** A message in the panel of replies, with its pictures but without other files. */
export function MessageBlock({
  message,
  time,
  nameColor = 'textPrimary',
  lastSeenAt,
  children,
}: MessageBlockProps) {
  const { senderName, senderAvatarUrl, text, attachments } = message;
  const { pictures } = sortFiles(attachments);
  return (
    <Row align="start" gap={10}>
      <PersonPicture name={senderName} avatarUrl={senderAvatarUrl} lastSeenAt={lastSeenAt} size={36} />
      <Column fill gap="xs">
        <Row wrap style={{ columnGap: 8 }}>
          <Text size="label" weight="semiBold" color={nameColor}>
            {senderName}
          </Text>
          <Text size="caption" color="textMuted">
            {time}
          </Text>
        </Row>
        {text !== '' && <Text>{text}</Text>}
        {pictures.length > 0 && (
          <Row gap="sm" wrap>
            {pictures.map(({ id, url, fileName }) => (
              <Picture
                key={id}
                source={attachmentSource(url)}
                label={`Picture ${fileName}`}
                width={TILE}
                height={TILE}
              />
            ))}
          </Row>
        )}
        {children}
      </Column>
    </Row>
  );
}
