import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

import { useNotificationToast } from '../../../components/notifications/NotificationToastProvider';

/** Nobody needs to be told of what they see coming in. */
export function useSilencedToasts(threadId: string): void {
  const { suppressForThread, unsuppressThread } = useNotificationToast();
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused) return;
    suppressForThread(threadId);
    return () => unsuppressThread(threadId);
  }, [threadId, isFocused, suppressForThread, unsuppressThread]);
}
