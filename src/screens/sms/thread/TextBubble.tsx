/*
 * Draws one text of a conversation as a bubble, and a policy reminder as a framed notice. A bubble
 * is fed either by `log`, from the server, or by `unsent`, which waits on this phone, and most
 * parts show only if their source is there. From top to bottom come the sender, the media, the
 * bubble with time and delivery mark, the folded routing messages, and then whatever went wrong or
 * who has read it. Presses are handed to the caller; nothing here holds state.
 */
import { useWindowDimensions } from 'react-native';

import type { CommunicationLog } from '@/api/texting/logs';
import { Column, Row } from '@/components/basics/Box';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { Attachments } from '@/components/conversation/bubble/Attachments';
import { BubbleRow } from '@/components/conversation/bubble/BubbleRow';
import { SpeechBubble, SpeechSide } from '@/components/conversation/bubble/SpeechBubble';
import { PersonPicture } from '@/components/conversation/PersonPicture';
import type { UnsentText } from '@/contexts/texting/unsentTexts';
import { countOf } from '@/lib/text/countOf';
import { formatTime24 } from '@/lib/time/time24';

import { ReadByAvatars } from './ReadByAvatars';
import { RoutingDetails } from './RoutingDetails';
import { isUndelivered, type TextMessage } from './textMessages';

interface TextBubbleProps {
  message: TextMessage;
  isFirstInGroup: boolean;
  isLastInGroup: boolean;
  /**
   * Reached by holding the bubble or its media, and also by pressing the readers' pictures.
   */
  onHold: (message: TextMessage) => void;
  onPicture: (url: string) => void;
  onPictureHold?: (url: string) => void;
  onFilm: (url: string) => void;
  /**
   * Gets the unsent text itself, and is offered only while its status is 'failed' or 'uncertain'.
   */
  onRetry: (text: UnsentText) => void;
}

/** A text. Those of the office are at the right, those from outside at the left. */
export function TextBubble({
  message,
  isFirstInGroup,
  isLastInGroup,
  onHold,
  onRetry,
  ...pictures
}: TextBubbleProps) {
  // Either `log` or `unsent` may be undefined, so each use below checks for it.
  const { log, unsent, text, exchange } = message;
  // Without a log the comparison is `undefined !== 'inbound'`, which is true, so a text still
  // waiting on the phone stands on the right as well. It also has no hold action, since that needs
  // a log.
  const isOurs = log?.direction !== 'inbound';
  const ink = isOurs ? 'primaryContrast' : 'textPrimary';
  return (
    <BubbleRow isSaved={false} freeSide={isOurs ? 'left' : 'right'} onHold={log && (() => onHold(message))}>
      <SpeechSide isOwn={isOurs} isFirstInGroup={isFirstInGroup} isLastInGroup={isLastInGroup}>
        {isOurs && isFirstInGroup && log && <Sender log={log} />}
        {log && <Media log={log} {...pictures} onHold={() => onHold(message)} />}
        <SpeechBubble isOwn={isOurs}>
          {text !== '' && <Text color={ink}>{text}</Text>}
          {unsent && unsent.pictures.length > 0 && <WaitingPictures count={unsent.pictures.length} />}
          <Row gap="xs" justify="end">
            {isOurs && <DeliveryMark status={unsent?.status ?? log?.status ?? null} />}
            <Text size="tiny" color={isOurs ? 'primaryContrast' : 'textQuiet'}>
              {formatTime24(message.createdDate)}
            </Text>
          </Row>
        </SpeechBubble>
        {exchange && <RoutingDetails messages={exchange} />}
        {log && isUndelivered(log) && (
          <Text size="label" color="destructive">
            Not delivered
          </Text>
        )}
        {unsent?.refusal && (
          <Text size="caption" color="textSecondary">
            {unsent.refusal}
          </Text>
        )}
        {(unsent?.status === 'failed' || unsent?.status === 'uncertain') && (
          <TextButton
            size="label"
            color="destructive"
            label={unsent.status === 'failed' ? 'Retry' : 'Tap to retry — may have been sent'}
            onPress={() => onRetry(unsent)}
          />
        )}
        {log?.direction === 'inbound' && isLastInGroup && (
          <ReadByAvatars readers={log.readers} onPress={() => onHold(message)} />
        )}
      </SpeechSide>
    </BubbleRow>
  );
}

/**
 * Shown above the first bubble of a group only. An automatic sender gets a fixed name in place of
 * the initiator's, while the picture address still comes from the log.
 */
function Sender({ log }: { log: CommunicationLog }) {
  const name = log.senderType === 'agent' ? 'Sentrova AI' : log.initiatorName;
  return (
    <Row gap="xs">
      <PersonPicture name={name} avatarUrl={log.initiatorAvatarUrl} size={16} />
      <Text shrink size="caption" color="textQuiet">
        {name}
      </Text>
    </Row>
  );
}

/**
 * Replaces the bubble's `onHold` with one that takes no argument, because the caller has already
 * bound the message.
 */
type MediaProps = Pick<TextBubbleProps, 'onPicture' | 'onPictureHold' | 'onFilm'> & {
  log: CommunicationLog;
  onHold: () => void;
};

/**
 * Maps the log's media to the shape that `Attachments` takes. A missing content type becomes an
 * empty string, a missing file name becomes 'Attachment', and the size is passed as null.
 */
function Media({ log, onPicture, onPictureHold, onFilm, onHold }: MediaProps) {
  return (
    <Attachments
      attachments={log.media.map((file) => ({
        id: file.id,
        url: file.publicUrl,
        mimeType: file.contentType ?? '',
        fileName: file.fileName ?? 'Attachment',
        fileSize: null,
      }))}
      onImagePress={onPicture}
      onImageLongPress={onPictureHold}
      onVideoPress={onFilm}
      onHold={onHold}
    />
  );
}

/**
 * Gives only the number of pictures in an unsent text, not the pictures themselves. The caller
 * renders it for counts above zero.
 */
function WaitingPictures({ count }: { count: number }) {
  return (
    <IconText icon="image" color="primaryContrast">
      {countOf(count, 'picture')}
    </IconText>
  );
}

/**
 * Keyed by the statuses of both server logs and unsent texts. A status that isn't listed, such as
 * 'sent', falls back to a single check mark that says 'Sent', so a new failure status must be
 * added here or it will look like success.
 */
const MARKS: Record<string, { icon: IconName; says: string }> = {
  delivered: { icon: 'checkmark-done', says: 'Delivered' },
  queued: { icon: 'time-outline', says: 'On its way' },
  sending: { icon: 'time-outline', says: 'Sending' },
  failed: { icon: 'alert-circle', says: 'Not sent' },
  undelivered: { icon: 'alert-circle', says: 'Not delivered' },
  uncertain: { icon: 'alert-circle', says: 'May not have been sent' },
};

/**
 * The caller prefers the unsent text's status to the log's, and null draws nothing. The words are
 * for screen readers, as the icon alone says nothing to them.
 */
function DeliveryMark({ status }: { status: string | null }) {
  if (!status) return null;
  const { icon, says } = MARKS[status] ?? { icon: 'checkmark', says: 'Sent' };
  return (
    <Row accessible accessibilityRole="image" accessibilityLabel={says}>
      <Icon name={icon} size={14} color="primaryContrast" />
    </Row>
  );
}

/** Shows which of the firm's rules the office's number has reminded somebody of. */
export function CalloutNotice({ log }: { log: CommunicationLog }) {
  // Caps the notice at 560 on wide screens: a window of 1000 gives a cap of 560, one of 400 gives
  // 400, where the 92% width is what counts.
  const { width } = useWindowDimensions();
  return (
    <Column padX="md" padY="sm" align="center">
      <Column
        gap="xs"
        pad={12}
        border="alert"
        radius="md"
        background="card"
        style={{ width: '92%', maxWidth: Math.min(width, 560) }}
      >
        <Row gap="sm">
          <Icon name="warning" size={18} color="alert" />
          <Text fill size="label" weight="bold">
            Call Out Policy
          </Text>
          <Text size="tiny" color="textQuiet">
            {formatTime24(log.createdAt)}
          </Text>
        </Row>
        {log.body !== '' && <Text size="label">{log.body}</Text>}
      </Column>
    </Column>
  );
}
