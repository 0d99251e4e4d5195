import { useState } from 'react';

import { addGroupMember, type AdminGroupMember, type AdminGroupRole } from '@/api/adminGroups';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { useSending } from '@/components/forms/useSending';
import { SheetModal } from '@/components/overlays/SheetModal';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import type { AccountId } from '@/lib/ids';

import { ROLE_OPTIONS } from './groupSwitches';

interface AddMemberSheetProps {
  groupId: string;
  members: readonly AdminGroupMember[];
  visible: boolean;
  onClose: () => void;
  onAdded: () => void;
}

/** Finds colleagues and adds them, one after the other. */
export function AddMemberSheet({ groupId, members, visible, onClose, onAdded }: AddMemberSheetProps) {
  const [role, setRole] = useState<AdminGroupRole>('member');
  const { run } = useSending();
  const add = (userId: AccountId) =>
    run(() => addGroupMember(groupId, userId, role), {
      failureTitle: 'Error',
      failureMessage: 'Failed to add member',
      then: onAdded,
    });
  return (
    <SheetModal visible={visible} onRequestClose={onClose}>
      <Screen header={<ScreenHeader title="Add Member" centered onClose={onClose} />}>
        <ChipSelect
          isKept
          label="Add as"
          options={ROLE_OPTIONS.map(({ value }) => value)}
          displayLabels={ROLE_OPTIONS.map(({ label }) => label)}
          value={role}
          onChange={(chosen) => setRole(chosen as AdminGroupRole)}
        />
        <UserSearchPicker
          autoFocus
          placeholder="Search users by name or email..."
          selectedUsers={[]}
          excludeIds={members.map(({ userId }) => userId)}
          onSelectUser={({ id }) => void add(id)}
        />
      </Screen>
    </SheetModal>
  );
}
