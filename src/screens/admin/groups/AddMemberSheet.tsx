import { useState } from 'react';

import type { AdminGroupMember, AdminGroupRole } from '@/api/adminGroups';
import type { ChatUserSummary } from '@/api/chat/types';
import { ChipSelect } from '@/components/fields/ChipSelect';
import { SheetModal } from '@/components/overlays/SheetModal';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';

import { membersText, ROLE_OPTIONS } from './groupSwitches';

interface AddMemberSheetProps {
  members: readonly AdminGroupMember[];
  visible: boolean;
  onClose: () => void;
  onAdd: (person: ChatUserSummary, role: AdminGroupRole) => void;
}

/** Finds colleagues and adds them, one after the other. */
export function AddMemberSheet({ members, visible, onClose, onAdd }: AddMemberSheetProps) {
  const [role, setRole] = useState<AdminGroupRole>('member');
  return (
    <SheetModal visible={visible} onRequestClose={onClose}>
      <Screen
        header={<ScreenHeader title="Add Member" subtitle={membersText(members.length)} onClose={onClose} />}
      >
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
          onSelectUser={(person) => onAdd(person, role)}
        />
      </Screen>
    </SheetModal>
  );
}
