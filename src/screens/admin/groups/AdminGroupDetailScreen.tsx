import { useState } from 'react';

import {
  addGroupMember,
  adminGroupMembers,
  adminGroups,
  removeGroupMember,
  updateAdminGroup,
  updateGroupFlags,
  updateMemberRole,
  type AdminGroup,
  type AdminGroupFlags,
  type AdminGroupMember,
  type AdminGroupRole,
} from '@/api/adminGroups';
import type { ChatUserSummary } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconText } from '@/components/basics/IconText';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useTextRoom } from '@/components/basics/useTextRoom';
import { WholeWords } from '@/components/basics/WholeWords';
import { PersonPicture } from '@/components/conversation/PersonPicture';
import { ListRow } from '@/components/lists/ListRow';
import { LoadedList } from '@/components/lists/LoadedList';
import { RowGroup } from '@/components/lists/RowGroup';
import { SwitchRow } from '@/components/lists/SwitchRow';
import { askForText } from '@/components/overlays/askForText';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useSmsAccess } from '@/contexts/chat/useSmsAccess';
import { showAtOnce } from '@/contexts/data/showAtOnce';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';
import type { AccountId } from '@/lib/ids';
import type { ScreenProps } from '@/lib/navigation/routes';
import { showAlert } from '@/services/alert';
import { askFirst, offerAgain } from '@/services/ask';
import { attempt } from '@/services/attempt';

import type { AdminRoutes } from '../routes';
import { AddMemberSheet } from './AddMemberSheet';
import { GROUP_SWITCHES, membersText, ROLE_OPTIONS } from './groupSwitches';
import { GroupsGate } from './GroupsGate';

export function AdminGroupDetailScreen(props: ScreenProps<AdminRoutes, 'AdminGroupDetail'>) {
  return (
    <GroupsGate>
      <GroupDetails {...props} />
    </GroupsGate>
  );
}

const LAST_RIGHT = 'This takes away your own right to manage groups. To undo it, ask an executive.';

/** Whether the signed-in user looks after groups only as an admin of this one. */
function useIsLastRight(group: AdminGroup | undefined): boolean {
  const { isGlobalAdmin, allowedChannels, userGroupRoles } = useSmsAccess(useChatTab().userLevel);
  const administered = allowedChannels.filter((slug) => userGroupRoles[slug] === 'admin');
  return !isGlobalAdmin && administered.join() === group?.slug;
}

/** One team: what it takes part in, and who is in it. */
function GroupDetails({ route, navigation }: ScreenProps<AdminRoutes, 'AdminGroupDetail'>) {
  const { groupId, groupName } = route.params;
  const { refreshSmsAccess } = useChatTab();
  const groups = useLoaded(adminGroups);
  const list = adminGroupMembers(groupId);
  const members = useLoaded(list);
  const [isAdding, setAdding] = useState(false);
  const group = groups.data?.find(({ id }) => id === groupId);
  const { user } = useAuth();
  const isLastRight = useIsLastRight(group);

  const others = (all: AdminGroupMember[], userId: AccountId) => all.filter((one) => one.userId !== userId);
  /** Changes the members, then loads the signed-in user's own rights again, which may depend on them. */
  const change = (
    made: (members: AdminGroupMember[]) => AdminGroupMember[],
    write: () => Promise<void>,
    failureMessage: string,
  ) =>
    void attempt(() => showAtOnce(list, made, write), {
      failureTitle: 'Error',
      failureMessage,
      then: () => void refreshSmsAccess(),
    });
  const setRole = (userId: AccountId, role: AdminGroupRole) =>
    change(
      (all) => all.map((one) => (one.userId === userId ? { ...one, role } : one)),
      () => updateMemberRole(groupId, userId, role),
      'Failed to update role',
    );
  const remove = (userId: AccountId) =>
    change(
      (all) => others(all, userId),
      () => removeGroupMember(groupId, userId),
      'Failed to remove member',
    );
  const add = ({ id: userId, displayName, avatarUrl }: ChatUserSummary, role: AdminGroupRole) =>
    change(
      (all) => [
        ...others(all, userId),
        { userId, role, displayName, avatarUrl: avatarUrl ?? null, email: null, createdAt: '' },
      ],
      () => addGroupMember(groupId, userId, role),
      'Failed to add member',
    );

  return (
    <Screen
      header={
        <ScreenHeader
          title={group?.name ?? groupName}
          subtitle={members.data && membersText(members.data.length)}
          onBack={navigation.goBack}
          rightIcon="person-add-outline"
          rightLabel="Add member"
          onRightPress={() => setAdding(true)}
        />
      }
      scroll={false}
    >
      <LoadedList
        {...members}
        isCard
        keyOf={({ userId }) => userId}
        headingOf={() => 'Members'}
        renderItem={(member) => (
          <MemberRow
            member={member}
            warning={isLastRight && member.userId === user?.chatUserId ? LAST_RIGHT : ''}
            onRole={(role) => setRole(member.userId, role)}
            onRemove={() => remove(member.userId)}
          />
        )}
        empty={<EmptyState icon="people-outline" title="No members in this group yet." />}
        footer={
          <Button
            kind="secondary"
            icon="person-add-outline"
            label="Add Member"
            onPress={() => setAdding(true)}
          />
        }
      >
        {group && <GroupSettings group={group} isLastRight={isLastRight} />}
      </LoadedList>
      <AddMemberSheet
        members={members.data ?? []}
        visible={isAdding}
        onClose={() => setAdding(false)}
        onAdd={add}
      />
    </Screen>
  );
}

function GroupSettings({ group, isLastRight }: { group: AdminGroup; isLastRight: boolean }) {
  const change = (changes: Partial<AdminGroup>, write: () => Promise<void>) =>
    showAtOnce(
      adminGroups,
      (all) => all.map((one) => (one.id === group.id ? { ...one, ...changes } : one)),
      write,
    );

  async function edit(field: 'name' | 'description', typed = group[field] ?? ''): Promise<void> {
    const isName = field === 'name';
    const text = await askForText({
      title: isName ? 'Group Name' : 'Description',
      message: isName ? 'Enter new name:' : 'Enter group description:',
      text: typed,
      confirmLabel: 'Save',
      isOptional: !isName,
    });
    if (text === null || (isName && !text.trim())) return;
    const changes = { [field]: text };
    await attempt(() => change(changes, () => updateAdminGroup(group.id, changes)), {
      failureTitle: 'Error',
      failureMessage: 'Failed to update',
      tell: (title, message) => offerAgain(title, message, () => edit(field, text)),
    });
  }

  const flip = (flags: Partial<AdminGroupFlags>) =>
    attempt(() => change(flags, () => updateGroupFlags(group.id, flags)), {
      failureTitle: 'Error',
      failureMessage: 'Failed to update flag',
    });
  function askOrFlip(flag: keyof AdminGroupFlags, isOn: boolean) {
    const then = () => flip({ [flag]: isOn });
    if (flag !== 'smsActive' || isOn || !isLastRight) return void then();
    askFirst('Turn off SMS Channel?', LAST_RIGHT, { yes: 'Turn off', isDestructive: true, then });
  }

  return (
    <RowGroup title="Group Settings">
      <ListRow title="Name" value={group.name} onPress={() => void edit('name')} />
      <ListRow
        title="Description"
        value={group.description || 'Not set'}
        onPress={() => void edit('description')}
      />
      {GROUP_SWITCHES.map(({ flag, title, hint }) => (
        <SwitchRow
          key={flag}
          title={title}
          subtitle={hint}
          value={group[flag]}
          onValueChange={(isOn) => askOrFlip(flag, isOn)}
        />
      ))}
    </RowGroup>
  );
}

interface MemberRowProps {
  member: AdminGroupMember;
  /** Tells that the change takes away the user's own right to manage groups; empty if it doesn't. */
  warning: string;
  onRole: (role: AdminGroupRole) => void;
  onRemove: () => void;
}

function MemberRow({ member, warning, onRole, onRemove }: MemberRowProps) {
  const { displayName, email, avatarUrl, role } = member;
  const personRoom = useTextRoom(140);
  const current = ROLE_OPTIONS.find(({ value }) => value === role) ?? ROLE_OPTIONS[2]!;
  const askRole = () =>
    showAlert(
      `Role of ${displayName}`,
      `Admins of any group with SMS Channel on can manage all groups. ${warning}`.trim(),
      [
        ...ROLE_OPTIONS.filter(({ value }) => value !== role).map(({ value, label }) => ({
          text: `Make ${label}`,
          onPress: () => onRole(value),
        })),
        { text: 'Cancel', style: 'cancel' as const },
      ],
    );
  const askRemove = () =>
    askFirst('Remove Member', `Remove ${displayName} from this group? ${warning}`.trim(), {
      yes: 'Remove',
      isDestructive: true,
      then: onRemove,
    });
  return (
    <Row wrap gap={12} padX="md" padY={10}>
      <Row gap={12} style={personRoom}>
        <PersonPicture name={displayName} avatarUrl={avatarUrl} size={40} />
        <Column fill gap={2}>
          <WholeWords weight="medium">{displayName}</WholeWords>
          {email && (
            <Text size="note" color="textQuiet">
              {email}
            </Text>
          )}
        </Column>
      </Row>
      <Row style={{ marginLeft: 'auto' }}>
        <Touchable accessibilityLabel={`${displayName} is ${current.label}. Change role`} onPress={askRole}>
          <IconText icon={current.icon} size="label" weight="semiBold" color={current.color}>
            {current.label}
          </IconText>
        </Touchable>
        <IconButton
          icon="close-circle-outline"
          label={`Remove ${displayName}`}
          color="destructive"
          onPress={askRemove}
        />
      </Row>
    </Row>
  );
}
