import { useEffect } from 'react';
import { AppState } from 'react-native';

import { getUnreadAppNotificationCount } from '../../api/notifications/appNotifications';
import { createStore, useStore } from '../../lib/state/store';
import { addNotificationReceivedListener } from '../../services/push/devicePush';

import { useAuth } from '../session/AuthProvider';

const RECOUNTED_EVERY_MS = 60_000;

/** One count for every bell. Whoever signs in next starts with none. */
const unread = createStore({ userId: '', count: 0 });

export const setUnreadCount = (count: number) => unread.change({ count });

/**
 * How many notifications the signed-in user hasn't read. Counted at once and whenever `place` changes, with every push,
 * on the return to the app and every minute.
 */
export function useUnreadNotifications(place?: string): number {
  const { user } = useAuth();
  const userId = user?.chatToken ? user.chatUserId : null;
  const held = useStore(unread);
  useEffect(() => {
    if (!userId) return;
    let isWanted = true;
    const recount = () =>
      void getUnreadAppNotificationCount().then((count) => isWanted && unread.change({ userId, count }));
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
  return held.userId === userId ? held.count : 0;
}
