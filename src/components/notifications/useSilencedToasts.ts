import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

import { useNotificationToast } from './NotificationToastProvider';

/** Nobody needs to be told of what they see coming in. Null while there is no conversation yet. */
export function useSilencedToasts(threadId: string | null): void {
  const { suppressForThread, unsuppressThread } = useNotificationToast();
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused || !threadId) return;
    suppressForThread(threadId);
    return () => unsuppressThread(threadId);
  }, [threadId, isFocused, suppressForThread, unsuppressThread]);
}
