import { useNavigation, type ParamListBase } from '@react-navigation/native';
import type { NativeStackNavigationProp } from '@react-navigation/native-stack';
import { useState } from 'react';

import { addChannelMembers, removeChannelMember, updateMemberRole } from '@/api/chat/channels';
import type { ChannelDetails, ChannelMember, ChatUserSummary } from '@/api/chat/types';
import { getStateNameById, isStatesCacheReady } from '@/api/usStates';
import { Column } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { TextButton } from '@/components/basics/TextButton';
import { PersonPicture } from '@/components/conversation/PersonPicture';
import { ListRow } from '@/components/lists/ListRow';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { useAuth } from '@/contexts/session/AuthProvider';
import { countOf } from '@/lib/text/countOf';
import { askFirst } from '@/services/ask';

import { SettingsSection } from './SettingsSection';
import type { ChannelChange } from './useChannelChange';

/** A channel for everybody has hundreds of members, and few look at them all. */
const SHOWN_AT_ONCE = 50;

interface MembersSectionProps {
  channel: ChannelDetails;
  isAdmin: boolean;
  change: ChannelChange;
}

export function MembersSection({ channel, isAdmin, change }: MembersSectionProps) {
  const { id: threadId, name, members } = channel;
  const navigation = useNavigation<NativeStackNavigationProp<ParamListBase>>();
  const { user } = useAuth();
  const userId = user?.chatUserId ?? '';
  const [isAdding, setAdding] = useState(false);
  const [shown, setShown] = useState(SHOWN_AT_ONCE);

  async function add(people: ChatUserSummary[]) {
    // A second tap would notify the new members twice.
    if (change.isSaving) return;
    const notice = {
      actorId: userId,
      actorName: user?.firstName || 'Someone',
      channelName: name || 'a channel',
    };
    const ids = people.map(({ id }) => id);
    if (await change.apply(() => addChannelMembers(threadId, ids, notice), 'Failed to add members.')) {
      setAdding(false);
    }
  }

  function leave() {
    askFirst('Leave Channel', 'Are you sure you want to leave this channel?', {
      yes: 'Leave',
      isDestructive: true,
      then: () =>
        change.apply(async () => {
          await removeChannelMember(threadId, userId);
          // Closes the settings and the conversation below them.
          navigation.pop(2);
        }, 'Failed to remove member.'),
    });
  }

  function remove(member: ChannelMember) {
    askFirst('Remove Member', `Remove ${member.displayName} from this channel?`, {
      yes: 'Remove',
      isDestructive: true,
      then: () => change.apply(() => removeChannelMember(threadId, member.id), 'Failed to remove member.'),
    });
  }

  function changeRole({ id, displayName, role }: ChannelMember) {
    const isPromotion = role !== 'admin';
    const title = isPromotion ? 'Promote to Admin' : 'Demote to Member';
    askFirst(title, `${title}: ${displayName}?`, {
      yes: isPromotion ? 'Promote' : 'Demote',
      isDestructive: !isPromotion,
      then: () =>
        change.apply(
          () => updateMemberRole(threadId, id, isPromotion ? 'admin' : 'member', userId),
          'Failed to update role.',
        ),
    });
  }

  return (
    <SettingsSection
      title={`Members (${members.length})`}
      action={
        isAdmin
          ? {
              icon: isAdding ? 'close' : 'person-add-outline',
              label: isAdding ? 'Stop adding members' : 'Add members',
              onPress: () => setAdding(!isAdding),
            }
          : undefined
      }
    >
      {isAdding && <AddMembers members={members} isSaving={change.isSaving} onAdd={add} />}
      <Column>
        {members
          .filter(({ id }, index) => index < shown || id === userId)
          .map((member) => (
            <MemberRow
              key={member.id}
              member={member}
              isSelf={member.id === userId}
              onLeave={leave}
              onRemove={isAdmin ? remove : undefined}
              onChangeRole={isAdmin ? changeRole : undefined}
            />
          ))}
      </Column>
      {members.length > shown && (
        <TextButton label="Show more" onPress={() => setShown(shown + 2 * SHOWN_AT_ONCE)} />
      )}
    </SettingsSection>
  );
}

interface AddMembersProps {
  members: ChannelMember[];
  isSaving: boolean;
  onAdd: (people: ChatUserSummary[]) => void;
}

function AddMembers({ members, isSaving, onAdd }: AddMembersProps) {
  const [picked, setPicked] = useState<ChatUserSummary[]>([]);
  return (
    <Column gap="md">
      <UserSearchPicker
        selectedUsers={picked}
        excludeIds={members.map(({ id }) => id)}
        onSelectUser={(person) => setPicked((before) => [...before, person])}
        onRemoveUser={(id) => setPicked((before) => before.filter((person) => person.id !== id))}
        placeholder="Search users to add..."
      />
      {picked.length > 0 && (
        <Button
          label={`Add ${countOf(picked.length, 'Member')}`}
          busy={isSaving}
          onPress={() => onAdd(picked)}
        />
      )}
    </Column>
  );
}

interface MemberRowProps {
  member: ChannelMember;
  isSelf: boolean;
  onLeave: () => void;
  onRemove?: (member: ChannelMember) => void;
  onChangeRole?: (member: ChannelMember) => void;
}

function MemberRow({ member, isSelf, onLeave, onRemove, onChangeRole }: MemberRowProps) {
  const { displayName, avatarUrl, role, userRole, homeStateId } = member;
  const state = homeStateId && isStatesCacheReady() ? getStateNameById(homeStateId) : '';
  const badge = role.toUpperCase();
  const color = role === 'admin' ? 'primary' : 'textSecondary';
  const roleText = (
    <Text size="caption" weight="semiBold" color={color}>
      {badge}
    </Text>
  );
  return (
    <ListRow
      isFlush
      left={<PersonPicture name={displayName} avatarUrl={avatarUrl} size={40} />}
      title={isSelf ? `${displayName} (you)` : displayName}
      subtitle={[userRole, state].filter(Boolean).join(' • ')}
      badge={
        isSelf ? undefined : onChangeRole ? (
          <TextButton
            label={`${badge} ▾`}
            accessibilityLabel={`${badge}, change the role of ${displayName}`}
            size="caption"
            color={color}
            onPress={() => onChangeRole(member)}
            isInLine
          />
        ) : (
          roleText
        )
      }
      right={
        isSelf ? (
          <Column align="end">
            {roleText}
            <TextButton
              isInLine
              label="Leave"
              size="label"
              color="destructive"
              onPress={onLeave}
              style={{ alignItems: 'flex-end' }}
            />
          </Column>
        ) : (
          onRemove && (
            <IconButton
              icon="remove-circle-outline"
              label={`Remove ${displayName}`}
              color="destructive"
              onPress={() => onRemove(member)}
            />
          )
        )
      }
    />
  );
}
