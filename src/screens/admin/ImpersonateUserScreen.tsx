import { useNavigation } from '@react-navigation/native';
import { useState } from 'react';
import { ActivityIndicator, StyleSheet } from 'react-native';

import type { ChatUserSummary } from '../../api/chat/chatUsers';
import { AccessDenied } from '../../components/AccessDenied';
import { Avatar } from '../../components/Avatar';
import { Column } from '../../components/Box';
import { EmptyState } from '../../components/EmptyState';
import { ListRow } from '../../components/ListRow';
import { LoadingState } from '../../components/LoadingState';
import { RowGroup } from '../../components/RowGroup';
import { Screen } from '../../components/Screen';
import { ScreenHeader } from '../../components/ScreenHeader';
import { SearchField } from '../../components/SearchField';
import { Text } from '../../components/Text';
import { useImpersonation } from '../../contexts/ImpersonationProvider';
import { useAccessGuard } from '../../contexts/useAccessGuard';
import { useHideSharedHeader } from '../../contexts/useAppHeader';
import { showAlert } from '../../services/alert';
import { colors } from '../../theme/tokens';
import { useUserSearch } from './useUserSearch';

const ADMINISTRATOR_LEVEL = 10;

/** Lets an administrator choose as whom to see the app. */
export function ImpersonateUserScreen() {
  const { loading, allowed } = useAccessGuard((_profile, level) => level >= ADMINISTRATOR_LEVEL);
  useHideSharedHeader();
  if (loading) return null;
  return allowed ? <UserChoice /> : <AccessDenied feature="user impersonation" />;
}

function UserChoice() {
  const navigation = useNavigation();
  const { startImpersonation } = useImpersonation();
  const [isStarting, setStarting] = useState(false);

  async function start(legacyUserId: string) {
    setStarting(true);
    await startImpersonation(legacyUserId);
    setStarting(false);
    // Whoever is viewed may not see this screen.
    navigation.goBack();
    navigation.navigate('DashboardTab');
  }

  function ask({ bubbleUserId, displayName }: ChatUserSummary) {
    if (!bubbleUserId) {
      showAlert('Error', 'This user has no linked Bubble account.');
      return;
    }
    showAlert(
      'Impersonate User',
      `View the app as ${displayName}?\n\nYou will see their dashboard, shifts, chat, and profile. A red banner will remain visible.`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Impersonate', style: 'destructive', onPress: () => void start(bubbleUserId) },
      ],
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
  const { users, isSearching, isNobodyFound } = useUserSearch(text);
  return (
    <>
      <SearchField autoFocus placeholder="Search users..." value={text} onChangeText={setText} />
      {users.length > 0 && (
        <RowGroup>
          {users.map((user) => (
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
      {isSearching && users.length === 0 && <LoadingState label="Searching" />}
      {isNobodyFound && <EmptyState icon="search" title="No users found" />}
    </>
  );
}

function StartingCover() {
  return (
    <Column
      align="center"
      justify="center"
      gap="md"
      background="#000000CC"
      style={StyleSheet.absoluteFill}
      accessibilityViewIsModal
    >
      <ActivityIndicator size="large" color={colors.white} />
      <Text color={colors.white}>Starting impersonation...</Text>
    </Column>
  );
}
