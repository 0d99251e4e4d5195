import { useFocusEffect } from '@react-navigation/native';
import { useCallback } from 'react';

import { shownThreads } from '@/api/chat/threadLists';
import type { ChatThread } from '@/api/chat/types';
import { useChat } from '@/contexts/chat/ChatProvider';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import type { Loaded } from '@/contexts/data/useLoaded';
import { useRefresh } from '@/contexts/data/useRefresh';

/** The threads in the signed-in user's lists. They load again whenever the calling screen comes to the front. */
export function useShownThreads(): Loaded<ChatThread[]> {
  const { threads, threadsLoading, threadsOldSince, couldNotLoadThreads, refreshThreads } = useChat();
  const { userLevel } = useChatTab();
  useFocusEffect(useCallback(() => void refreshThreads(), [refreshThreads]));

  const shown = shownThreads(threads, userLevel);
  const isKnown = shown.length > 0 || !(threadsLoading || couldNotLoadThreads);
  return {
    data: isKnown ? shown : undefined,
    failed: couldNotLoadThreads && !threadsLoading,
    oldSince: threadsOldSince,
    ...useRefresh(refreshThreads),
  };
}
