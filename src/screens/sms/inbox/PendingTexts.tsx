import { PENDING_CHANNEL } from '@/api/texting/channels';
import { contactsOf, type SmsContact } from '@/api/texting/contacts';
import { pendingTexts, type PendingSmsMessage } from '@/api/texting/logs';
import { reassignConversation } from '@/api/texting/marks';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { TextRoom } from '@/components/basics/TextRoom';
import { Touchable } from '@/components/basics/Touchable';
import { LoadedList } from '@/components/lists/LoadedList';
import { EmptyState } from '@/components/states/EmptyState';
import { formatSmsTime, nameOfPhone } from '@/components/texting/texts';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useServerNow } from '@/contexts/data/useServerNow';
import { countOf } from '@/lib/text/countOf';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';
import { showAlert } from '@/services/alert';
import { attempt } from '@/services/attempt';

/** Texts that don't belong to a team yet. The user assigns each to one. */
export function PendingTexts() {
  const { visibleSmsChannels: channels = [] } = useChatTab();
  const texts = useLoaded(pendingTexts);
  const phones = [...new Set((texts.data ?? []).map(({ fromNumber }) => fromNumber))].sort();
  const { data: contacts } = useLoaded(phones.length > 0 ? contactsOf(phones) : null);

  /** Assigns a text to a team, with all other unassigned texts from the same number. */
  const give = ({ id, fromNumber }: PendingSmsMessage, tag: string) =>
    attempt(
      () =>
        showAtOnce(
          pendingTexts,
          (shown) => shown.filter((text) => text.fromNumber !== fromNumber),
          () => reassignConversation(tag, fromNumber, PENDING_CHANNEL, id),
        ),
      {
        failureTitle: 'Error',
        failureMessage: 'Failed to assign channel. Try again.',
        then: (moved) =>
          moved === 0 && showAlert('Already assigned', 'A colleague has assigned this text to a channel.'),
      },
    );

  function assign(text: PendingSmsMessage) {
    const question = `Route this message from ${formatPhoneNumber(text.fromNumber)} to:`;
    // The question contains the whole text, since the row shows only its beginning.
    showAlert('Assign to Channel', [text.body, question].filter(Boolean).join('\n\n'), [
      ...channels.map(({ tag, label }) => ({ text: label, onPress: () => void give(text, tag) })),
      { text: 'Cancel', style: 'cancel' },
    ]);
  }

  return (
    <LoadedList<PendingSmsMessage>
      {...texts}
      isCard
      keyOf={({ id }) => id}
      renderItem={(text) => (
        <PendingRow text={text} contact={contacts?.get(text.fromNumber)} onPress={() => assign(text)} />
      )}
      empty={<EmptyState icon="checkmark-done" title="All clear" message="No messages waiting for routing" />}
    />
  );
}

interface PendingRowProps {
  text: PendingSmsMessage;
  contact: SmsContact | undefined;
  onPress: () => void;
}

function PendingRow({ text, contact, onPress }: PendingRowProps) {
  const { fromNumber, body, hasMedia, createdAt, pendingAttempts } = text;
  const now = useServerNow();
  return (
    <Touchable onPress={onPress}>
      <Row gap={12} pad={12} align="start">
        <IconDisc icon="hourglass" color="alert" size={48} />
        <Column fill gap={2}>
          <Row wrap gap="sm">
            <TextRoom>
              <Text weight="bold">{nameOfPhone(fromNumber, contact)}</Text>
            </TextRoom>
            <Text size="caption" color="textQuiet">
              {formatSmsTime(createdAt, now)}
            </Text>
          </Row>
          {contact && (
            <Text size="note" color="textSecondary">
              {formatPhoneNumber(fromNumber)}
            </Text>
          )}
          <Text size="label" weight="medium" numberOfLines={2}>
            {body || (hasMedia ? 'Photo' : 'No message body')}
          </Text>
          <Row wrap gap="sm">
            <Badge label="Tap to assign channel" tone="warning" />
            {pendingAttempts > 0 && (
              <Text size="note" color="textSecondary">
                {countOf(pendingAttempts, 'menu attempt')}
              </Text>
            )}
          </Row>
        </Column>
      </Row>
    </Touchable>
  );
}
