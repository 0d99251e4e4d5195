import type { ReactNode } from 'react';
import { FlatList } from 'react-native';

import { Column, Disc, Row } from '@/components/basics/Box';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';
import { isNamed } from '@/lib/text/containsText';

import { PersonPicture } from '../PersonPicture';
import type { ThreadParticipant } from '../types';

import type { MentionSelection } from './useMentions';

const CHANNEL = 'channel';
const CHANNEL_FROM_LEVEL = 3;
const MAX_HEIGHT = 200;
const PICTURE_SIZE = 36;

interface MentionPopoverProps {
  visible: boolean;
  searchText: string;
  threadMembers: ThreadParticipant[];
  userLevel: number;
  onSelect: (selection: MentionSelection) => void;
}

/** Suggests people for the name that is being typed after an "@". */
export function MentionPopover({
  visible,
  searchText,
  threadMembers,
  userLevel,
  onSelect,
}: MentionPopoverProps) {
  const borderColor = useColor('cardBorder');
  const backgroundColor = useColor('card');
  const search = searchText.toLowerCase();
  const members = threadMembers.filter(({ name }) => isNamed([name], searchText));
  const hasChannel = userLevel >= CHANNEL_FROM_LEVEL && CHANNEL.includes(search);
  if (!visible || (members.length === 0 && !hasChannel)) return null;

  const channel = (
    <Candidate
      picture={
        <Disc size={PICTURE_SIZE} background="surface">
          <Icon name="megaphone" color="alert" />
        </Disc>
      }
      name={CHANNEL}
      note="Notify everyone in this conversation"
      onPress={() => onSelect({ type: 'channel', displayName: CHANNEL })}
    />
  );
  return (
    <FlatList
      data={members}
      keyExtractor={({ userId }) => userId}
      ListHeaderComponent={hasChannel ? channel : null}
      renderItem={({ item: { userId, name, role, avatarUrl } }) => (
        <Candidate
          picture={<PersonPicture name={name} avatarUrl={avatarUrl} size={PICTURE_SIZE} />}
          name={name}
          note={role}
          onPress={() => onSelect({ type: 'user', id: userId, displayName: name, avatarUrl })}
        />
      )}
      initialNumToRender={6}
      keyboardShouldPersistTaps="always"
      style={{
        flexGrow: 0,
        maxHeight: MAX_HEIGHT,
        borderWidth: 1,
        borderRadius: 12,
        borderColor,
        backgroundColor,
      }}
    />
  );
}

interface CandidateProps {
  picture: ReactNode;
  name: string;
  note?: string | null;
  onPress: () => void;
}

function Candidate({ picture, name, note, onPress }: CandidateProps) {
  return (
    <Touchable onPress={onPress}>
      <Row gap="sm" padX={12} padY="sm" style={{ minHeight: 52 }}>
        {picture}
        <Column fill>
          <Text weight="medium">{`@${name}`}</Text>
          {note ? (
            <Text size="caption" color="textMuted">
              {note}
            </Text>
          ) : null}
        </Column>
      </Row>
    </Touchable>
  );
}
