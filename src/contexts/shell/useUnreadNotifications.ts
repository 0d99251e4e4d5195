import { useEffect, useEffectEvent, useRef } from 'react';

import { getUnreadAppNotificationCount, notificationFeed } from '@/api/notifications/appNotifications';
import type { AccountId } from '@/lib/ids';
import { createStore, useStore } from '@/lib/state/store';
import { addNotificationReceivedListener } from '@/services/push/devicePush';

import { useLive } from '../data/useLive';
import { useAuth } from '../session/AuthProvider';

const RECOUNTED_EVERY_MS = 60_000;

/** The number of unread notifications, which all bells share. The next user starts without one. */
const unread = createStore({ userId: '', count: 0 });

export const setUnreadCount = (count: number) => unread.change({ count });

/**
 * The last count for the bells. Each count is a new object, even if the number stays the same. Null until the server has
 * answered.
 */
export function useUnreadCount(userId: AccountId | null): { count: number } | null {
  const held = useStore(unread);
  return held.userId === userId ? held : null;
}

/**
 * How many notifications the signed-in user hasn't read. Counted at once and whenever `place` changes, with every push and
 * every change, and on the return to the app if a change may have been missed.
 */
export function useUnreadNotifications(place?: string): number {
  const { user } = useAuth();
  const userId = user?.chatToken ? user.chatUserId : null;
  const asked = useRef<AccountId | null>(null);
  const recount = async () => {
    const count = await getUnreadAppNotificationCount();
    if (userId && count !== null && asked.current === userId) unread.change({ userId, count });
  };
  const recountNow = useEffectEvent(() => void recount());
  useEffect(() => {
    asked.current = userId;
    if (!userId) return;
    recountNow();
    const pushes = addNotificationReceivedListener(() => recountNow());
    return () => {
      asked.current = null;
      pushes.remove();
    };
  }, [userId, place]);
  useLive(userId ? { ...notificationFeed(userId), reload: recount, pollMs: RECOUNTED_EVERY_MS } : null);
  return useUnreadCount(userId)?.count ?? 0;
}
