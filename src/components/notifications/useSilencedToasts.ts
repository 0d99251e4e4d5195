import { useEffect } from 'react';

import { useIsInFront } from '@/contexts/shell/useIsInFront';

import { useNotificationToast } from './NotificationToastProvider';

/**
 * Silences the toasts of the open conversation, whose messages the user sees anyway. `threadId` is null while there is no
 * conversation yet.
 */
export function useSilencedToasts(threadId: string | null): void {
  const { suppressForThread, unsuppressThread } = useNotificationToast();
  useSilence(threadId, suppressForThread, unsuppressThread);
}

/** Silences the toasts of the open channel for text messages with phones outside the app. */
export function useSilencedChannel(channelTag: string): void {
  const { suppressForChannel, unsuppressChannel } = useNotificationToast();
  useSilence(channelTag, suppressForChannel, unsuppressChannel);
}

function useSilence(id: string | null, begin: (id: string) => void, end: (id: string) => void): void {
  const isInFront = useIsInFront();
  useEffect(() => {
    if (!isInFront || !id) return;
    begin(id);
    return () => end(id);
  }, [id, isInFront, begin, end]);
}
