import { View } from 'react-native';

import type { SmsConversation } from '@/api/texting/conversations';
import { useServerNow } from '@/contexts/data/useServerNow';

import { Badge } from '../basics/Badge';
import { Column, Row } from '../basics/Box';
import { CountBadge } from '../basics/CountBadge';
import { Icon } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { SwipeableConversationRow } from '../chat/SwipeableConversationRow';
import { PreviewLine } from '../conversation/PreviewLine';
import { ChosenMark } from '../lists/OptionRow';

import { PhonePicture } from './PhonePicture';
import { formatSmsTime, formatSnoozeRemaining, nameOfPhone } from './texts';
import type { ConversationMarks } from './useConversationMarks';

const HELD_MS = 350;

interface ConversationRowProps {
  conversation: SmsConversation;
  /** Undefined unless the user is selecting conversations. */
  isSelected?: boolean;
  onPress: (phone: string) => void;
  /** Begins a selection. */
  onLongPress: (phone: string) => void;
  marks: ConversationMarks;
}

/** A team's conversation with a phone outside the app. */
export function ConversationRow({
  conversation,
  isSelected,
  onPress,
  onLongPress,
  marks,
}: ConversationRowProps) {
  const { phoneNumber, contact, resolvedAt, snoozedUntil } = conversation;
  const name = nameOfPhone(phoneNumber, contact);
  const now = useServerNow();
  const isSelecting = isSelected !== undefined;
  return (
    <SwipeableConversationRow
      backgroundColor={isSelected ? 'hover' : 'surface'}
      isResolved={resolvedAt !== null}
      isSnoozed={snoozedUntil !== null}
      onResolve={() => void marks.resolve(conversation)}
      onUnresolve={() => void marks.unresolve(conversation)}
      onSnooze={() => void marks.snooze(conversation)}
      onArchive={() => void marks.archive(conversation)}
      disabled={isSelecting}
    >
      <Row background={isSelected ? 'hover' : undefined}>
        <Touchable
          accessibilityRole={isSelecting ? 'checkbox' : 'button'}
          aria-checked={isSelected}
          accessibilityLabel={spokenOf(conversation, now)}
          delayLongPress={HELD_MS}
          onPress={() => onPress(phoneNumber)}
          onLongPress={isSelecting ? undefined : () => onLongPress(phoneNumber)}
          style={{ flex: 1 }}
        >
          <Row gap={12} pad={12}>
            {isSelecting ? (
              <View style={{ width: 48, alignItems: 'center' }}>
                <ChosenMark isChosen={isSelected} />
              </View>
            ) : (
              <PhonePicture name={name} contact={contact} size={48} />
            )}
            <Texts conversation={conversation} name={name} now={now} isQuiet={isSelecting} />
          </Row>
        </Touchable>
        {!isSelecting && (
          <IconButton
            icon="ellipsis-vertical"
            label={`Options for ${name}`}
            color="textQuiet"
            onPress={() => marks.showOptions(conversation)}
          />
        )}
      </Row>
    </SwipeableConversationRow>
  );
}

interface TextsProps {
  conversation: SmsConversation;
  name: string;
  now: number;
  /** Leaves out the number of unread messages and the dot for unanswered ones. */
  isQuiet: boolean;
}

function Texts({ conversation, name, now, isQuiet }: TextsProps) {
  const { contact, hasUnreplied, unreadCount, lastMessageAt, resolvedAt, snoozedUntil } = conversation;
  const hasChanged = Boolean(contact?.supersededByPhone);
  const isNew = hasUnreplied && !hasChanged;
  // A name may be cut off, but a number shows as a whole: many foreign numbers have the same beginning.
  const isWhole = !contact?.displayName;
  return (
    <Column fill gap={2}>
      <Row wrap align="start" style={{ columnGap: 8 }}>
        <Row wrap gap={6} style={{ flexGrow: 1, flexShrink: 1, flexBasis: isWhole ? 'auto' : 110 }}>
          <Text
            shrink
            weight={isNew ? 'bold' : 'medium'}
            color={hasChanged ? 'textQuiet' : 'textPrimary'}
            numberOfLines={isWhole ? 2 : 1}
          >
            {name}
          </Text>
          {contact?.isCandidate && <Badge label="Candidate" tone="warning" />}
        </Row>
        <Row gap={6}>
          <Text size="caption" color="textQuiet" style={{ lineHeight: 20 }}>
            {formatSmsTime(lastMessageAt, now)}
          </Text>
          {resolvedAt && <Icon name="checkmark-circle" size={16} color="success" />}
        </Row>
      </Row>
      {hasChanged && <Badge label="Number changed" icon="warning" tone="warning" />}
      <PreviewLine text={previewOf(conversation)} isNew={isNew}>
        {!isQuiet && <CountBadge count={unreadCount} />}
        {!isQuiet && isNew && unreadCount === 0 && <Waiting />}
      </PreviewLine>
      {snoozedUntil && !resolvedAt && (
        <Badge label={formatSnoozeRemaining(snoozedUntil, now)} icon="time" tone="warning" />
      )}
    </Column>
  );
}

/** A dot for messages that were read, but not answered. */
function Waiting() {
  return <Column background="primary" style={{ width: 10, height: 10, borderRadius: 5 }} />;
}

export function previewOf({
  direction,
  lastMessage,
  lastMessageHasMedia,
}: Pick<SmsConversation, 'direction' | 'lastMessage' | 'lastMessageHasMedia'>): string {
  const words = lastMessage || (lastMessageHasMedia ? 'Photo' : '');
  return words && direction === 'outbound' ? `You: ${words}` : words;
}

function spokenOf(conversation: SmsConversation, now: number): string {
  const { phoneNumber, contact, unreadCount, hasUnreplied, lastMessageAt } = conversation;
  const parts = [
    nameOfPhone(phoneNumber, contact),
    contact?.supersededByPhone && 'number changed',
    unreadCount > 0 ? `${unreadCount} unread` : hasUnreplied && 'not answered',
    conversation.resolvedAt ? 'resolved' : conversation.snoozedUntil && 'snoozed',
    previewOf(conversation),
    formatSmsTime(lastMessageAt, now),
  ];
  return parts.filter(Boolean).join(', ');
}
