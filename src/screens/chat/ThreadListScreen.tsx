/*
 * Shows the conversations of the chat as a list and opens one when its row is pressed. The threads
 * and their loading state come from the chat context; this screen only filters and sorts them, and
 * asks for fresh ones each time it gets the focus. Archived conversations are left out. The list
 * tells apart "nothing there" from "not known yet", so the empty state shows only when the answer
 * is known.
 */
import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import type { ChatThread } from '../../api/chat/types';
import { Column, Row } from '../../components/basics/Box';
import { CountBadge } from '../../components/basics/CountBadge';
import { Text } from '../../components/basics/Text';
import { Touchable } from '../../components/basics/Touchable';
import { PersonPicture } from '../../components/conversation/PersonPicture';
import { getThreadIcon } from '../../components/conversation/threadLooks';
import { ThreadPicture } from '../../components/conversation/ThreadPicture';
import { LoadedList } from '../../components/lists/LoadedList';
import { EmptyState } from '../../components/states/EmptyState';
import { useChat } from '../../contexts/chat/ChatProvider';
import { useRefresh } from '../../contexts/data/useRefresh';
import type { ScreenProps } from '../../lib/navigation/routes';

import { conversationOf, typeOf } from './conversationOf';
import type { ChatTabRoutes } from './routes';

/**
 * Shared by both kinds of picture, so that the names in all rows start at the same place.
 */
const PICTURE = 48;

/** All conversations, the latest first. */
export function ThreadListScreen({ navigation }: ScreenProps<ChatTabRoutes, 'ChatHub'>) {
  // The focus effect below needs useCallback, or it would run again after each drawing, and void,
  // because such an effect may return only a cleanup function, not a promise.
  const { threads, threadsLoading, threadsOldSince, couldNotLoadThreads, refreshThreads } = useChat();
  // What is said in an open conversation isn't told to the lists.
  useFocusEffect(useCallback(() => void refreshThreads(), [refreshThreads]));
  // sort changes the array it is called on. It works on the copy that filter made, so the order of
  // the threads in the context stays as it is.
  const shown = threads
    .filter(({ isArchived }) => !isArchived)
    .sort((one, other) => other.lastMessageTimestamp - one.lastMessageTimestamp);
  // undefined means "not known": nothing to show while loading, or after a failure. An empty array
  // means that there really are no conversations. If some are shown and a refresh fails, they
  // stay. A failure counts only once loading has ended, so a new try doesn't show the old error.
  return (
    <LoadedList
      data={shown.length === 0 && (threadsLoading || couldNotLoadThreads) ? undefined : shown}
      failed={couldNotLoadThreads && !threadsLoading}
      oldSince={threadsOldSince}
      {...useRefresh(refreshThreads)}
      keyOf={({ id }) => id}
      renderItem={(thread) => (
        <ThreadRow
          thread={thread}
          onPress={() => navigation.navigate('Conversation', conversationOf(thread))}
        />
      )}
      empty={
        <EmptyState
          icon="chatbubbles-outline"
          title="No conversations yet"
          message="What colleagues write to you shows here."
        />
      }
    />
  );
}

/**
 * A group gets a picture made from the thread, a conversation between two people the picture of
 * the person, with lastSeenAt.
 */
function ThreadRow({ thread, onPress }: { thread: ChatThread; onPress: () => void }) {
  const { name, avatarUrl, lastSeenAt, lastMessage, timestamp, unreadCount } = thread;
  // Unread messages change weight and colour only. The badge gets the count even when it is 0.
  const isUnread = unreadCount > 0;
  return (
    <Touchable onPress={onPress}>
      <Row gap={12} pad={12} radius="md" background="surface">
        {thread.isGroup ? (
          <ThreadPicture
            thread={thread}
            icon={getThreadIcon({ ...thread, type: typeOf(thread) })}
            size={PICTURE}
          />
        ) : (
          <PersonPicture name={name} avatarUrl={avatarUrl} lastSeenAt={lastSeenAt} size={PICTURE} />
        )}
        <Column fill gap={2}>
          <Row gap="sm">
            <Text fill weight={isUnread ? 'bold' : 'medium'} numberOfLines={1}>
              {name}
            </Text>
            <Text size="caption" color="textQuiet">
              {timestamp}
            </Text>
          </Row>
          <Row gap="sm">
            <Text fill size="label" color={isUnread ? 'textPrimary' : 'textQuiet'} numberOfLines={1}>
              {lastMessage}
            </Text>
            <CountBadge count={unreadCount} />
          </Row>
        </Column>
      </Row>
    </Touchable>
  );
}
