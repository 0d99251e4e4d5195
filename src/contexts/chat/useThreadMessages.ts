import { useEffect, useEffectEvent, useLayoutEffect, useMemo } from 'react';

import { useStore } from '@/lib/state/store';

import { useIsInFront } from '../shell/useIsInFront';
import { useAuth } from '../session/AuthProvider';

import { useChat } from './ChatProvider';
import { createThreadMessages, type ThreadMessages, type ThreadMessagesState } from './threadMessages';

/** What a screen shows of a conversation, and what its user does there. Only what they can see counts as read. */
export function useThreadMessages(threadId: string): [ThreadMessagesState, ThreadMessages] {
  const { user, userProfile } = useAuth();
  const chat = useChat();
  const userId = user?.chatUserId ?? '';
  const thread = useMemo(() => createThreadMessages(threadId, userId), [threadId, userId]);
  useLayoutEffect(() => thread.meet({ firstName: user?.firstName, photo: userProfile?.profilePhoto, chat }));
  const state = useStore(thread);

  useEffect(() => thread.open(), [thread]);
  const isInFront = useIsInFront();
  // With a new token the server may answer what it refused before.
  const token = user?.chatToken;
  useEffect(() => (isInFront ? thread.show() : undefined), [thread, isInFront, token]);

  // The next list of threads counts messages that the live connection has missed. They are then loaded here.
  const isBehind = (chat.unreadByThread[threadId] ?? 0) > 0;
  const catchUp = useEffectEvent(() => isInFront && void thread.load());
  useEffect(() => {
    if (isBehind) catchUp();
  }, [isBehind]);
  return [state, thread];
}
