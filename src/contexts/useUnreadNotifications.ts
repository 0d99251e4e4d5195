import { useEffect, useSyncExternalStore } from 'react';
import { AppState } from 'react-native';

import { getUnreadAppNotificationCount } from '../api/notifications/appNotifications';
import { createStore } from '../lib/store';
import { addNotificationReceivedListener } from '../services/devicePush';

import { useAuth } from './AuthProvider';

const RECOUNTED_EVERY_MS = 60_000;

/** One count for every bell: each tab has one of its own. */
const unread = createStore({ count: 0 });

export const setUnreadCount = (count: number) => unread.change({ count });
const recount = () => void getUnreadAppNotificationCount().then(setUnreadCount);

/** Counts at once, with every push and every minute, while the calling component is there and the app in front. */
export function useUnreadNotifications() {
  const { user } = useAuth();
  const token = user?.chatToken;
  const { count } = useSyncExternalStore(unread.subscribe, unread.current, unread.current);
  useEffect(() => {
    if (!token) return;
    recount();
    const timer = setInterval(() => AppState.currentState === 'active' && recount(), RECOUNTED_EVERY_MS);
    const pushes = addNotificationReceivedListener(recount);
    return () => {
      clearInterval(timer);
      pushes.remove();
    };
  }, [token]);
  return { unreadCount: token ? count : 0, setUnreadCount };
}
