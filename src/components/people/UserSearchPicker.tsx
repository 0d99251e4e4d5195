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
  /** The caller keeps them. */
  selectedUsers: readonly ChatUserSummary[];
  onSelectUser: (person: ChatUserSummary) => void;
  /** Without it nobody can be taken out again. */
  onRemoveUser?: (id: AccountId) => void;
  /** Off where one person is wanted: no chips, and the caller decides what follows a choice. */
  multiSelect?: boolean;
  placeholder?: string;
  autoFocus?: boolean;
  /** Never offered, such as those who are in already. */
  excludeIds?: readonly AccountId[];
  /** For who needs to know more of the people than their names. */
  search?: (text: string) => Promise<ChatUserSummary[]>;
  /** Offered before anything is typed. */
  suggested?: readonly ChatUserSummary[];
  /** Stands there while nobody is offered and nothing is typed. */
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
  /** The others of a search stay for the next choice, while the field is empty already. */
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
