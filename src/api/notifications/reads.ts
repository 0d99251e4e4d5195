import type { AccountId } from '@/lib/ids';
import type { Read } from '@/services/data/reads';

import {
  fetchNotificationPrefs,
  fetchNotificationVisibility,
  type NotificationPrefs,
  type NotificationVisibility,
} from './preferences';
import { fetchSmsNotificationPrefs, type SmsNotificationPrefs } from './smsReminders';

export interface NotificationSettings {
  prefs: NotificationPrefs;
  visibility: NotificationVisibility;
  /** Null if the user has never changed these settings. */
  smsReminders: SmsNotificationPrefs | null;
}

/** What the user can choose about notifications. */
export const notificationSettings = (userId: AccountId, level: number): Read<NotificationSettings> => ({
  name: ['notificationSettings', userId, level],
  async load() {
    const [prefs, visibility, smsReminders] = await Promise.all([
      fetchNotificationPrefs(userId),
      fetchNotificationVisibility(userId, level),
      fetchSmsNotificationPrefs(userId),
    ]);
    return { prefs, visibility, smsReminders };
  },
});
