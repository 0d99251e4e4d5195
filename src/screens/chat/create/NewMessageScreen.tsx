import { useState } from 'react';
import { View } from 'react-native';

import { findOrCreateDM } from '@/api/chat/channels';
import { searchChatUsers } from '@/api/chat/chatUsers';
import { isMeetingWanted } from '@/api/chat/connections';
import type { ChatUserSummary } from '@/api/chat/types';
import { Row } from '@/components/basics/Box';
import { Text } from '@/components/basics/Text';
import { SearchField } from '@/components/fields/SearchField';
import { useFocusOnOpen } from '@/components/fields/useFocusOnOpen';
import { useSearch } from '@/components/fields/useSearch';
import { useSending } from '@/components/forms/useSending';
import { RowGroup } from '@/components/lists/RowGroup';
import { PersonRow } from '@/components/people/PersonRow';
import { Screen } from '@/components/screen/Screen';
import { ScreenHeader } from '@/components/screen/ScreenHeader';
import { EmptyState } from '@/components/states/EmptyState';
import { ErrorState } from '@/components/states/ErrorState';
import { LoadingState } from '@/components/states/LoadingState';
import { useAuth } from '@/contexts/session/AuthProvider';
import { ifStillHere } from '@/lib/navigation/ifStillHere';
import type { ScreenProps } from '@/lib/navigation/routes';

import type { ChatRoutes } from '../routes';
import { DMAuthorizationModal } from './DMAuthorizationModal';

export function NewMessageScreen({ navigation }: ScreenProps<ChatRoutes, 'NewMessage'>) {
  const { user } = useAuth();
  const [text, setText] = useState('');
  const search = useSearch(text.trim(), async (name) =>
    (await searchChatUsers(name)).filter(({ id }) => id !== user?.chatUserId),
  );
  const field = useFocusOnOpen();
  const { isStarting, toMeet, write, forget } = useFirstMessage(
    ifStillHere(navigation, (person, threadId) =>
      navigation.replace('Conversation', { threadId, threadName: person.displayName, threadType: 'dm' }),
    ),
  );

  return (
    <Screen header={<ScreenHeader title="New Message" onClose={() => navigation.goBack()} />}>
      <Row gap="sm">
        <Text weight="semiBold">To:</Text>
        <View style={{ flex: 1 }}>
          <SearchField
            ref={field}
            value={text}
            onChangeText={setText}
            placeholder="Search by name..."
            busy={search.isSearching}
          />
        </View>
      </Row>
      {isStarting ? (
        <LoadingState label="Starting conversation..." />
      ) : search.hasFailed ? (
        <ErrorState onRetry={search.searchAgain} />
      ) : search.isNothingFound ? (
        <EmptyState
          icon="person-outline"
          title="No users found"
          message="Try searching by a different name"
        />
      ) : search.rows.length > 0 ? (
        <RowGroup>
          {search.rows.map((person) => (
            <PersonRow key={person.id} person={person} icon="chatbubble-outline" onPress={write} />
          ))}
        </RowGroup>
      ) : (
        !search.isSearching && (
          <EmptyState
            icon="search"
            title="Search for someone"
            message="Type at least 2 characters to search"
          />
        )
      )}
      {toMeet && user && (
        <DMAuthorizationModal
          visible
          targetUser={toMeet}
          currentUserId={user.userId}
          onClose={forget}
          onAuthorized={() => {
            forget();
            void write(toMeet);
          }}
        />
      )}
    </Screen>
  );
}

/**
 * Opens the conversation with somebody. Some colleagues must have met in person first. Only the server can tell: it knows of
 * meetings on other phones and of accepted requests.
 */
function useFirstMessage(onOpened: (person: ChatUserSummary, threadId: string) => void) {
  const { isSending: isStarting, run } = useSending();
  const [toMeet, setToMeet] = useState<ChatUserSummary | null>(null);

  const write = (person: ChatUserSummary) =>
    run(
      async () => {
        try {
          onOpened(person, (await findOrCreateDM(person.id)).threadId);
        } catch (error) {
          if (!isMeetingWanted(error) || !person.bubbleUserId) throw error;
          setToMeet(person);
        }
      },
      { failureTitle: 'Error', failureMessage: 'Failed to start conversation. Please try again.' },
    );

  return { isStarting, toMeet, write, forget: () => setToMeet(null) };
}
