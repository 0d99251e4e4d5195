import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { payloadOf, type NotificationPayload } from '@/lib/notifications/notificationPayload';
import type { Feed } from '@/services/data/live';
import { getDataClient } from '@/services/supabaseData';

type NotificationRow = Database['public']['Tables']['app_notifications']['Row'];

/** A line of the notification center, with the columns' own names. */
export type AppNotification = Omit<NotificationRow, 'data'> & { data: NotificationPayload };

export interface NotificationQuery {
  limit?: number;
  /** Only notifications from before this time. */
  before?: string;
  category?: string;
}

/** For `useLive`: new notifications of a user, and those that the user reads on another phone. */
export const notificationFeed = (userId: AccountId) => ({
  name: `app-notifications-${userId}`,
  feeds: [
    { table: 'notice_changes', event: 'INSERT' },
    { table: 'app_notifications', event: 'UPDATE', filter: `user_id=eq.${userId}` },
  ] satisfies Feed[],
});

const MAX_COUNTED = 500;
const HIDDEN_TITLES = ['SMS in #', 'Unanswered SMS', 'Unread SMS', 'Unresolved SMS', 'CAD Sync'];

const isShown = ({ title }: { title: string }) => !HIDDEN_TITLES.some((start) => title.startsWith(start));

/** The signed-in user's notifications, newest first. */
export async function fetchAppNotifications(query: NotificationQuery = {}): Promise<AppNotification[]> {
  const { limit = 200, before, category } = query;
  let request = getDataClient().from('app_notifications').select('*');
  if (before) request = request.lt('created_at', before);
  if (category) request = request.eq('category', category);
  const { data, error } = await request.order('created_at', { ascending: false }).limit(limit);
  if (error) {
    console.error('[AppNotifications] Fetch error:', error.message);
    throw error;
  }
  return data.filter(isShown).map((row) => ({ ...row, data: payloadOf(row.data) }));
}

/** Counts at most 500 notifications. Null if they can't be read. */
export async function getUnreadAppNotificationCount(): Promise<number | null> {
  const { data, error } = await getDataClient()
    .from('app_notifications')
    .select('title')
    .eq('read', false)
    .order('created_at', { ascending: false })
    .limit(MAX_COUNTED);
  if (error) {
    console.error('[AppNotifications] Unread count error:', error.message);
    return null;
  }
  return data.filter(isShown).length;
}

export async function markNotificationAsRead(id: string): Promise<void> {
  const { error } = await getDataClient().from('app_notifications').update(readNow()).eq('id', id);
  if (!error) return;
  console.error('[AppNotifications] Mark read error:', error.message);
  throw error;
}

/** Also marks notifications that the app never lists. */
export async function markAllNotificationsAsRead(): Promise<void> {
  const { error } = await getDataClient().from('app_notifications').update(readNow()).eq('read', false);
  if (!error) return;
  console.error('[AppNotifications] Mark all read error:', error.message);
  throw error;
}

const readNow = () => ({ read: true, read_at: new Date().toISOString() });

/**
 * How many unread notifications of the categories "chat" and "admin" the user has got since this time, and from how many
 * conversations and texting channels. Texts belong to "admin".
 */
export async function fetchMissedMessages(
  userId: AccountId,
  since: string,
): Promise<{ messages: number; threads: number }> {
  const { data, error } = await getDataClient()
    .from('app_notifications')
    .select('id, data')
    .eq('user_id', userId)
    .in('category', ['chat', 'admin'])
    .eq('read', false)
    .gte('created_at', since);
  const payloads = (error ? [] : data).map((row) => payloadOf(row.data));
  const distinct = (field: 'threadId' | 'channelTag') =>
    new Set(payloads.map((payload) => payload[field]).filter(Boolean)).size;
  return { messages: payloads.length, threads: distinct('threadId') + distinct('channelTag') };
}
