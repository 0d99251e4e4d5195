import { fetchChatUserNames } from '@/api/chat/chatUsers';
import type { MessageReaction } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import { tint } from '@/theme/tint';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useColor } from '@/components/basics/useColor';

import type { ThreadParticipant } from '../types';

import { holdByKeys } from './holding';

interface ReactionsProps {
  reactions: MessageReaction[];
  currentUserId: AccountId;
  participants?: ThreadParticipant[];
  onPress: (emoji: string) => void;
}

/** The reactions to a message. A long press on one of them shows who has reacted with it. */
export function Reactions({ reactions, currentUserId, participants, onPress }: ReactionsProps) {
  async function showNames({ emoji, userIds }: MessageReaction) {
    const names = await resolveReactorNames(userIds, currentUserId, participants);
    showAlert(`${emoji}  Reacted by`, names.join('\n'));
  }
  return (
    <Row gap="xs" wrap>
      {reactions.map((reaction) => (
        <ReactionChip
          key={reaction.emoji}
          {...reaction}
          isOwn={reaction.userIds.includes(currentUserId)}
          onPress={() => onPress(reaction.emoji)}
          onHold={() => void showNames(reaction)}
        />
      ))}
    </Row>
  );
}

interface ReactionChipProps extends MessageReaction {
  isOwn: boolean;
  onPress: () => void;
  onHold: () => void;
}

function ReactionChip({ emoji, userIds, isOwn, onPress, onHold }: ReactionChipProps) {
  const ground = tint(useColor('primary'), '22');
  return (
    <Touchable
      accessibilityLabel={`${emoji} ${userIds.length}${isOwn ? ', yours too' : ''}`}
      onPress={onPress}
      onLongPress={onHold}
      {...holdByKeys('Who reacted', onHold)}
    >
      <Row
        gap="xs"
        justify="center"
        padX={10}
        background={isOwn ? ground : 'surface'}
        border={isOwn ? 'primary' : true}
        style={{ minHeight: 32, borderRadius: 99 }}
      >
        <Text size="label">{emoji}</Text>
        <Text size="note" weight="semiBold" color={isOwn ? 'primary' : 'textSecondary'}>
          {userIds.length}
        </Text>
      </Row>
    </Touchable>
  );
}

/** The names of people, in the order of their ids. Somebody whose name isn't known is "Unknown". */
export async function resolveReactorNames(
  userIds: AccountId[],
  currentUserId: AccountId,
  participants: ThreadParticipant[] = [],
): Promise<string[]> {
  const names = new Map(participants.map(({ userId, name }) => [userId, name]));
  names.set(currentUserId, 'You');
  const unnamed = userIds.filter((id) => !names.has(id));
  const fetched = await fetchChatUserNames(unnamed).catch(() => new Map<AccountId, string>());
  return userIds.map((id) => names.get(id) || fetched.get(id) || 'Unknown');
}
