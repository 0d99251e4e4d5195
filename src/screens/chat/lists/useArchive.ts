import { useState } from 'react';

import { archivedThreads } from '@/api/chat/reads';
import { ARCHIVES_FOR_ALL_FROM } from '@/api/chat/threadLists';
import { useChatTab } from '@/contexts/chat/ChatTabProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

import type { Archive } from './chatLines';

/** The archived conversations. They load once `isOpen` is true, and are kept up to date from then on. */
export function useArchive(isOpen: boolean): Archive & { refresh: () => void } {
  const { userLevel } = useChatTab();
  const userId = useAuth().user?.chatUserId;
  const [wasOpened, setOpened] = useState(isOpen);
  if (isOpen && !wasOpened) setOpened(true);
  const { data, failed, refresh } = useLoaded(
    userId && wasOpened ? archivedThreads(userId, userLevel) : null,
  );
  return { threads: data, failed, refresh, isAlwaysShown: userLevel >= ARCHIVES_FOR_ALL_FROM };
}
