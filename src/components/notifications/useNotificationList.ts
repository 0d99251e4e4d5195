import { useEffect, useEffectEvent } from 'react';

import {
  getUnreadAppNotificationCount,
  fetchAppNotifications,
  markAllNotificationsAsRead,
  markNotificationAsRead,
  notificationFeed,
  type AppNotification,
} from '@/api/notifications/appNotifications';
import { useLoadedOverScreens } from '@/contexts/data/useLoaded';
import type { AccountId } from '@/lib/ids';
import { liveStore } from '@/services/data/liveStore';

interface NotificationListOptions {
  /** The list loads, and reloads, only while it is visible. */
  visible: boolean;
  accessToken: string | undefined;
  userId: AccountId | null | undefined;
  onUnreadCountChange?: (count: number) => void;
}

interface NotificationList {
  rows: AppNotification[];
  /** The number of unread notifications. Null if it couldn't be loaded. */
  unread: number | null;
}

const notificationList = (userId: AccountId) =>
  liveStore<NotificationList>({
    name: ['notifications', userId],
    feeds: notificationFeed(userId).feeds,
    async load() {
      const [rows, unread] = await Promise.all([fetchAppNotifications(), getUnreadAppNotificationCount()]);
      return { rows, unread };
    },
  });

export function useNotificationList({
  visible,
  accessToken,
  userId,
  onUnreadCountChange,
}: NotificationListOptions) {
  const list = visible && userId && accessToken ? notificationList(userId) : null;
  const { data, ...loaded } = useLoadedOverScreens(list);
  const rows = data?.rows;
  const unread = data?.unread;
  const tell = useEffectEvent((count: number) => onUnreadCountChange?.(count));
  useEffect(() => {
    if (typeof unread === 'number') tell(unread);
  }, [unread]);

  /** Shows the notifications as read at once, and as unread again if that can't be saved. */
  async function markRead(marked: AppNotification[], send: () => Promise<void>) {
    if (!list || marked.length === 0) return;
    const ids = new Set(marked.map(({ id }) => id));
    await list.changeAtOnce(withRead(ids, true), withRead(ids, false), send).catch(() => {});
  }

  const unreadRows = (rows ?? []).filter(({ read }) => !read);
  return {
    ...loaded,
    notifications: rows,
    hasUnread: unreadRows.length > 0,
    markAsRead: (row: AppNotification) =>
      markRead(row.read ? [] : [row], () => markNotificationAsRead(row.id)),
    markAllAsRead: () => markRead(unreadRows, markAllNotificationsAsRead),
  };
}

const withRead =
  (ids: Set<string>, read: boolean) =>
  (list: NotificationList): NotificationList => {
    const read_at = read ? new Date().toISOString() : null;
    const rows = list.rows.map((row) => (ids.has(row.id) ? { ...row, read, read_at } : row));
    return { rows, unread: rows.filter((row) => !row.read).length };
  };
