import { useIsFocused } from '@react-navigation/native';
import { useEffect } from 'react';

import { useNotificationToast } from './NotificationToastProvider';

/** Nobody needs to be told of what they see coming in. Null while there is no conversation yet. */
export function useSilencedToasts(threadId: string | null): void {
  const { suppressForThread, unsuppressThread } = useNotificationToast();
  useSilence(threadId, suppressForThread, unsuppressThread);
}

/** The same for a channel of outside texts. */
export function useSilencedChannel(channelTag: string): void {
  const { suppressForChannel, unsuppressChannel } = useNotificationToast();
  useSilence(channelTag, suppressForChannel, unsuppressChannel);
}

function useSilence(id: string | null, begin: (id: string) => void, end: (id: string) => void): void {
  const isFocused = useIsFocused();
  useEffect(() => {
    if (!isFocused || !id) return;
    begin(id);
    return () => end(id);
  }, [id, isFocused, begin, end]);
}
