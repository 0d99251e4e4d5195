import { useNavigation } from '@react-navigation/native';

import { findOrCreateDM } from '@/api/chat/channels';
import { contactOf, type SupportContact } from '@/api/support/contacts';
import type { SupportItem } from '@/api/support/items';
import { AnswerButton } from '@/components/basics/AnswerButton';
import { Avatar } from '@/components/basics/Avatar';
import { Column, Row } from '@/components/basics/Box';
import { IconText } from '@/components/basics/IconText';
import { Text } from '@/components/basics/Text';
import { useSending } from '@/components/forms/useSending';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { useAuth } from '@/contexts/session/AuthProvider';
import { pictureAddress } from '@/lib/pictureAddress';
import { dial, writeText } from '@/services/dial';
import { colors } from '@/theme/tokens';

import { NamedRow } from '../NamedRow';
import { useLocalTime } from './ContactRow';

/** One person, and how to reach them. */
export function ContactDetail({ item }: { item: SupportItem }) {
  const ownId = useAuth().user?.chatUserId;
  const listed = contactOf(item);
  // Users can't write to themselves.
  const contact = listed.userId === ownId ? { ...listed, userId: '' } : listed;
  const { name, phone, availability } = contact;
  return (
    <Column gap="lg">
      <Identity contact={contact} />
      <Actions contact={contact} />
      {(phone || availability) && (
        <RowGroup>
          {phone !== '' && (
            <NamedRow
              name={`Call ${phone}`}
              icon="call-outline"
              title={phone}
              onPress={() => void dial(phone)}
            />
          )}
          {availability !== '' && <ListRow icon="time-outline" title={availability} />}
        </RowGroup>
      )}
      {!phone && !availability && !contact.userId && (
        <Text color="textSecondary" align="center">{`There is no number for ${name} yet.`}</Text>
      )}
    </Column>
  );
}

function Identity({ contact }: { contact: SupportContact }) {
  const { name, initials, photo, secondLine, timezone } = contact;
  const localTime = useLocalTime(timezone);
  return (
    <Column align="center" gap="sm" padY="md">
      <Avatar name={name} letters={initials} photo={pictureAddress(photo)} size={96} />
      <Text size="headline" weight="bold" align="center" heading={2}>
        {name}
      </Text>
      {secondLine && (
        <Text color="textSecondary" align="center">
          {secondLine}
        </Text>
      )}
      {localTime && (
        <IconText icon="time-outline" size="label" color="textSecondary">
          {localTime}
        </IconText>
      )}
    </Column>
  );
}

function Actions({ contact }: { contact: SupportContact }) {
  const { name, phone, canCall, canText, userId } = contact;
  const { isSending, write } = useDirectMessage(contact);
  if (!canCall && !canText && !userId) return null;
  return (
    <Row gap="sm" wrap align="stretch">
      {canCall && (
        <AnswerButton
          icon="call"
          label="Call"
          accessibilityLabel={`Call ${name}`}
          ink={colors.white}
          fill={colors.hvRed}
          onPress={() => void dial(phone)}
        />
      )}
      {canText && (
        <AnswerButton
          icon="chatbubble"
          label="Text"
          accessibilityLabel={`Text ${name}`}
          ink="textPrimary"
          line="inputBorder"
          onPress={() => void writeText(phone)}
        />
      )}
      {userId !== '' && (
        <AnswerButton
          icon="chatbubbles"
          label="DM"
          accessibilityLabel={`Message ${name}`}
          ink={colors.white}
          fill={colors.hvBlue}
          disabled={isSending}
          onPress={write}
        />
      )}
    </Row>
  );
}

function useDirectMessage({ userId, name }: SupportContact) {
  const { navigate } = useNavigation();
  const { isSending, run } = useSending();
  return {
    isSending,
    write: () =>
      void run(() => findOrCreateDM(userId), {
        failureTitle: 'Error',
        failureMessage: 'Failed to start conversation. Please try again.',
        then: ({ threadId }) => navigate('Conversation', { threadId, threadName: name, threadType: 'dm' }),
      }),
  };
}
