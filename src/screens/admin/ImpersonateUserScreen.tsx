import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { StyleSheet } from 'react-native';

import { searchChatUsers, type ChatUserSummary } from '@/api/chat/chatUsers';
import { Avatar } from '@/components/basics/Avatar';
import { Column } from '@/components/basics/Box';
import { Spinner } from '@/components/basics/Spinner';
import { SearchField } from '@/components/fields/SearchField';
import { useSearch } from '@/components/fields/useSearch';
import { ListRow } from '@/components/lists/ListRow';
import { RowGroup } from '@/components/lists/RowGroup';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { guardedFor } from '@/components/states/Guarded';
import { LoadingState } from '@/components/states/LoadingState';
import { Text } from '@/components/basics/Text';
import { useImpersonation } from '@/contexts/session/ImpersonationProvider';
import { useHideSharedHeader } from '@/contexts/shell/useAppHeader';
import { showAlert } from '@/services/alert';
import { askFirst } from '@/services/ask';
import { colors } from '@/theme/tokens';

const MAX_RESULTS = 30;

/** Lets an administrator choose as whom to see the app. */
export const ImpersonateUserScreen = guardedFor({
  feature: 'user impersonation',
  test: (_profile, level) => level >= 10,
})(UserChoice);

function UserChoice() {
  useHideSharedHeader();
  const navigation = useNavigation();
  const { startImpersonation } = useImpersonation();
  const [isStarting, setStarting] = useState(false);

  async function start(legacyUserId: string) {
    setStarting(true);
    await startImpersonation(legacyUserId);
    setStarting(false);
    // The impersonated user may have no right to this screen.
    navigation.goBack();
    navigation.navigate('DashboardTab');
  }

  function ask({ bubbleUserId, displayName }: ChatUserSummary) {
    if (!bubbleUserId) {
      showAlert('Error', 'This user has no linked Bubble account.');
      return;
    }
    askFirst(
      'Impersonate User',
      `View the app as ${displayName}?\n\nYou will see their dashboard, shifts, chat, and profile. A red banner will remain visible.`,
      { yes: 'Impersonate', isDestructive: true, then: () => start(bubbleUserId) },
    );
  }

  return (
    <>
      <Screen header={<ScreenHeader title="Impersonate User" onBack={navigation.goBack} />}>
        <UserSearch onChoose={ask} />
      </Screen>
      {isStarting && <StartingCover />}
    </>
  );
}

function UserSearch({ onChoose }: { onChoose: (user: ChatUserSummary) => void }) {
  const [text, setText] = useState('');
  const { rows, isSearching, isNothingFound, hasFailed, searchAgain } = useSearch(text.trim(), (name) =>
    searchChatUsers(name, MAX_RESULTS),
  );
  return (
    <>
      <SearchField autoFocus placeholder="Search users..." value={text} onChangeText={setText} />
      {rows.length > 0 && (
        <RowGroup>
          {rows.map((user) => (
            <ListRow
              key={user.id}
              left={<Avatar name={user.displayName} photo={user.avatarUrl} />}
              title={user.displayName}
              subtitle={`Level ${user.userLevel}`}
              onPress={() => onChoose(user)}
            />
          ))}
        </RowGroup>
      )}
      {isSearching && rows.length === 0 && <LoadingState label="Searching" />}
      {hasFailed && <ErrorState title="Can't reach the server" onRetry={searchAgain} />}
      {isNothingFound && <EmptyState icon="search" title="No users found" />}
      {text.trim().length < 2 && (
        <EmptyState icon="search-outline" title="Type at least 2 characters to search" />
      )}
    </>
  );
}

function StartingCover() {
  return (
    <Column center gap="md" background="#000000CC" style={StyleSheet.absoluteFill} accessibilityViewIsModal>
      <Spinner size="large" color={colors.white} />
      <Text color={colors.white}>Starting impersonation...</Text>
    </Column>
  );
}
