import { useState } from 'react';

import { searchChatUsers, type ChatUserSummary } from '@/api/chat/chatUsers';
import type { SupportItemFormValues } from '@/api/support/itemForm';
import { Avatar } from '@/components/basics/Avatar';
import { Row } from '@/components/basics/Box';
import { Button } from '@/components/basics/Button';
import { IconButton } from '@/components/basics/IconButton';
import { Text } from '@/components/basics/Text';
import { FieldFrame } from '@/components/fields/FieldFrame';
import { SheetModal } from '@/components/overlays/SheetModal';
import { UserSearchPicker } from '@/components/people/UserSearchPicker';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { useLoaded } from '@/contexts/data/useLoaded';
import { firstLetters } from '@/lib/text/initials';
import { pictureAddress } from '@/lib/pictureAddress';
import type { Read } from '@/services/data/reads';

/** Users from this level on can be written to by all staff. */
const LEAST_LEVEL = 3;
const MOST_FOUND = 20;

const findColleagues = (text: string) => searchChatUsers(text, MOST_FOUND, LEAST_LEVEL);

const firstColleagues: Read<ChatUserSummary[]> = {
  name: ['support', 'colleagues'],
  load: () => findColleagues(''),
};

interface LinkedUserFieldProps {
  values: Pick<SupportItemFormValues, 'linkedUserId' | 'linkedName' | 'linkedPhotoUrl'>;
  onChange: (values: Partial<SupportItemFormValues>) => void;
}

/** Links a contact to a user's account, so that people can write to them. */
export function LinkedUserField({ values, onChange }: LinkedUserFieldProps) {
  const [isPicking, setPicking] = useState(false);
  const { linkedUserId, linkedName, linkedPhotoUrl } = values;
  const link = (linkedUserId: string, linkedName: string, linkedPhotoUrl: string) =>
    onChange({ linkedUserId, linkedName, linkedPhotoUrl });
  return (
    <FieldFrame label="Linked User">
      {linkedUserId ? (
        <Row
          gap={12}
          background="inputBackground"
          border="inputBorder"
          radius="md"
          style={{ paddingLeft: 12 }}
        >
          <Avatar
            name={linkedName}
            letters={firstLetters(linkedName)}
            photo={pictureAddress(linkedPhotoUrl)}
            size={32}
          />
          <Text fill weight="medium" numberOfLines={1}>
            {linkedName}
          </Text>
          <IconButton icon="close-circle" label="Remove linked user" onPress={() => link('', '', '')} />
        </Row>
      ) : (
        <Button
          kind="secondary"
          icon="person-add-outline"
          label="Tap to link an app user…"
          accessibilityLabel="Link a user"
          onPress={() => setPicking(true)}
        />
      )}
      <UserPickerModal
        visible={isPicking}
        onClose={() => setPicking(false)}
        onSelect={({ id, displayName, avatarUrl }) => link(id, displayName, avatarUrl ?? '')}
      />
    </FieldFrame>
  );
}

interface UserPickerModalProps {
  visible: boolean;
  onClose: () => void;
  onSelect: (person: ChatUserSummary) => void;
}

function UserPickerModal({ visible, onClose, onSelect }: UserPickerModalProps) {
  const { data: suggested, failed } = useLoaded(visible ? firstColleagues : null);
  return (
    <SheetModal visible={visible} onRequestClose={onClose}>
      <Screen header={<ScreenHeader title="Link a User" rightLabel="Cancel" onRightPress={onClose} />}>
        <UserSearchPicker
          autoFocus
          multiSelect={false}
          placeholder="Search by name or email…"
          selectedUsers={[]}
          search={findColleagues}
          suggested={suggested}
          hint={suggested || failed ? 'Start typing to search users.' : undefined}
          noteOf={({ userLevel }) => `Level ${userLevel}`}
          onSelectUser={(person) => {
            onSelect(person);
            onClose();
          }}
        />
      </Screen>
    </SheetModal>
  );
}
