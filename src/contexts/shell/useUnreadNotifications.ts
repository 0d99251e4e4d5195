import { useEffect } from 'react';
import { AppState } from 'react-native';

import { countUnread } from '../../api/notifications/appNotifications';
import type { AccountId } from '../../lib/ids';
import { createStore, useStore } from '../../lib/state/store';
import { addNotificationReceivedListener } from '../../services/push/devicePush';

import { useAuth } from '../session/AuthProvider';

const RECOUNTED_EVERY_MS = 60_000;

/** One count for every bell. Whoever signs in next starts with none. */
const unread = createStore({ userId: '', count: 0 });

export const setUnreadCount = (count: number) => unread.change({ count });

/** As last counted for a bell. */
export function useUnreadCount(userId: AccountId | null): number {
  const held = useStore(unread);
  return held.userId === userId ? held.count : 0;
}

/**
 * How many notifications the signed-in user hasn't read. Counted at once and whenever `place` changes, with every push,
 * on the return to the app and every minute.
 */
export function useUnreadNotifications(place?: string): number {
  const { user } = useAuth();
  const userId = user?.chatToken ? user.chatUserId : null;
  useEffect(() => {
    if (!userId) return;
    let isWanted = true;
    const recount = () =>
      void countUnread().then((count) => {
        if (isWanted && count !== null) unread.change({ userId, count });
      });
    const recountInFront = () => AppState.currentState === 'active' && recount();
    recount();
    const timer = setInterval(recountInFront, RECOUNTED_EVERY_MS);
    const listeners = [
      addNotificationReceivedListener(recount),
      AppState.addEventListener('change', recountInFront),
    ];
    return () => {
      isWanted = false;
      clearInterval(timer);
      listeners.forEach((listener) => listener.remove());
    };
  }, [userId, place]);
  return useUnreadCount(userId);
}
