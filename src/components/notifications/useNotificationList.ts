import { useEffect, useEffectEvent, useRef, useState } from 'react';

import {
  fetchAppNotifications,
  getUnreadAppNotificationCount,
  markAllNotificationsAsRead,
  markNotificationAsRead,
  notificationFeed,
  type AppNotification,
} from '@/api/notifications/appNotifications';
import { useLive } from '@/contexts/data/useLive';
import type { AccountId } from '@/lib/ids';
import { messageOf } from '@/lib/text/errorText';

interface NotificationListOptions {
  /** Loads and reloads only while somebody looks. */
  visible: boolean;
  accessToken: string | undefined;
  userId: AccountId | null | undefined;
  onUnreadCountChange?: (count: number) => void;
}

export function useNotificationList({
  visible,
  accessToken,
  userId,
  onUnreadCountChange,
}: NotificationListOptions) {
  const [notifications, setNotifications] = useState<AppNotification[] | null>(null);
  const [hasFailed, setFailed] = useState(false);
  const [loadedAt, setLoadedAt] = useState<Date | null>(null);
  const [isRetrying, setRetrying] = useState(false);
  /** An answer from before the latest change would take that change back. */
  const changes = useRef(0);
  /** On a bad signal a question may be answered, or fail, after a later one. */
  const asked = useRef(0);
  const answered = useRef(0);

  function load(): Promise<void> {
    const changesBefore = changes.current;
    const question = ++asked.current;
    const isOutdated = () => question < answered.current;
    return Promise.all([fetchAppNotifications(), getUnreadAppNotificationCount()]).then(
      ([rows, unread]) => {
        if (isOutdated()) return;
        answered.current = question;
        setFailed(false);
        setLoadedAt(new Date());
        if (changes.current !== changesBefore) return;
        setNotifications(rows);
        onUnreadCountChange?.(unread);
      },
      (error) => {
        console.error('[NotificationsPanel] Failed to load notifications:', messageOf(error));
        if (!isOutdated()) setFailed(true);
      },
    );
  }

  async function retry() {
    setRetrying(true);
    await load();
    setRetrying(false);
  }

  const reload = useEffectEvent(() => void load());
  useEffect(() => {
    if (!visible || !accessToken) return;
    reload();
  }, [visible, accessToken]);
  useLive(visible && accessToken && userId ? { ...notificationFeed(userId), reload: load } : null);

  /** Shows them as read at once, and as before if the server refuses. */
  async function markRead(rows: AppNotification[], send: () => Promise<void>) {
    if (!accessToken || rows.length === 0) return;
    const marked = new Set(rows.map(({ id }) => id));
    const unread = (notifications ?? []).filter(({ id, read }) => !read && !marked.has(id)).length;
    const mark = (read: boolean) => {
      changes.current++;
      const readAt = read ? new Date().toISOString() : null;
      setNotifications(
        (held) => held && held.map((row) => (marked.has(row.id) ? { ...row, read, read_at: readAt } : row)),
      );
      onUnreadCountChange?.(read ? unread : unread + marked.size);
    };
    mark(true);
    try {
      await send();
    } catch {
      mark(false);
    }
  }

  const unreadRows = (notifications ?? []).filter(({ read }) => !read);
  return {
    notifications,
    hasFailed,
    /** When they were loaded, if there may be others since. */
    oldSince: hasFailed ? loadedAt : null,
    isRetrying,
    retry,
    hasUnread: unreadRows.length > 0,
    markAsRead: (row: AppNotification) =>
      markRead(row.read ? [] : [row], () => markNotificationAsRead(row.id)),
    markAllAsRead: () => markRead(unreadRows, markAllNotificationsAsRead),
  };
}
