import { useState } from 'react';

import { searchChatUsers } from '@/api/chat/chatUsers';
import type { ChatUserSummary } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { SearchField } from '../fields/SearchField';
import { useFocusOnOpen } from '../fields/useFocusOnOpen';
import { useSearch } from '../fields/useSearch';
import { RowGroup } from '../lists/RowGroup';
import { ErrorState } from '../states/ErrorState';
import { PersonChips } from './PersonChips';
import { PersonRow } from './PersonRow';

interface UserSearchPickerProps {
  /** The people chosen so far. The caller keeps them. */
  selectedUsers: readonly ChatUserSummary[];
  onSelectUser: (person: ChatUserSummary) => void;
  /** Without it, nobody who was chosen can be removed. */
  onRemoveUser?: (id: AccountId) => void;
  /** Set it to false where one person is wanted. Then there are no chips, and the caller decides what follows a choice. */
  multiSelect?: boolean;
  placeholder?: string;
  autoFocus?: boolean;
  /** People who are never offered, such as those who are members already. */
  excludeIds?: readonly AccountId[];
  /** Replaces the usual search, for callers who need to know more about the people than their names. */
  search?: (text: string) => Promise<ChatUserSummary[]>;
  /** People who are offered before anything is typed. */
  suggested?: readonly ChatUserSummary[];
  /** Shown while nobody is offered and nothing is typed. */
  hint?: string;
  noteOf?: (person: ChatUserSummary) => string | undefined;
}

/** Finds colleagues by name. It grows with what it finds, inside the caller's scrolling page. */
export function UserSearchPicker({
  selectedUsers,
  onSelectUser,
  onRemoveUser,
  multiSelect = true,
  placeholder = 'Search by name...',
  autoFocus = false,
  excludeIds = [],
  search: find = searchChatUsers,
  suggested = [],
  hint,
  noteOf,
}: UserSearchPickerProps) {
  const [text, setText] = useState('');
  /** The people who were offered at the last choice. They are offered for the next one, while the field is already empty. */
  const [others, setOthers] = useState<ChatUserSummary[]>([]);
  const search = useSearch(text.trim(), (typed) => find(typed));
  const field = useFocusOnOpen();

  const taken = new Set([...excludeIds, ...selectedUsers.map(({ id }) => id)]);
  const atRest = others.length > 0 ? others : suggested;
  const offered = (text ? search.rows : atRest).filter(({ id }) => !taken.has(id));
  const isNobodyFound = text !== '' && (search.isNothingFound || search.rows.length > 0) && !offered.length;

  function choose(person: ChatUserSummary) {
    onSelectUser(person);
    if (!multiSelect) return;
    setOthers(offered);
    setText('');
  }

  return (
    <Column gap={12}>
      {multiSelect && <PersonChips people={selectedUsers} onRemove={onRemoveUser} />}
      <SearchField
        ref={autoFocus ? field : undefined}
        value={text}
        onChangeText={(typed) => {
          setText(typed);
          setOthers([]);
        }}
        placeholder={placeholder}
        busy={search.isSearching}
      />
      {search.hasFailed && <ErrorState onRetry={search.searchAgain} />}
      {isNobodyFound && !search.isSearching && (
        <Row gap="sm" justify="center" pad="md" aria-live="polite">
          <Icon name="person-outline" color="iconSecondary" />
          <Text shrink color="textSecondary">
            {`No users found for "${text}"`}
          </Text>
        </Row>
      )}
      {hint && !text && offered.length === 0 && (
        <Text align="center" color="textSecondary">
          {hint}
        </Text>
      )}
      {offered.length > 0 && (
        <RowGroup>
          {offered.map((person) => (
            <PersonRow
              key={person.id}
              person={person}
              note={noteOf?.(person)}
              icon="add-circle-outline"
              onPress={choose}
            />
          ))}
        </RowGroup>
      )}
    </Column>
  );
}
