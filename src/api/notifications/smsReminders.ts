/*
 * Reads and writes one user's row of SMS reminder settings, translating between the table's column
 * names and the shape that callers use. Reading passes through toPrefs, which fills gaps from the
 * defaults. The setters build a partial change and hand it to save, which upserts it under the
 * user's id. A change names just the columns it touches, so the other settings of an existing row
 * stay as they are.
 */
import type { Database } from '@sentrova/api';

import type { AccountId } from '@/lib/ids';
import { sendAgainIfLost } from '@/services/unsent/lostAnswer';
import { getDataClient } from '@/services/supabaseData';

type Row = Database['public']['Tables']['sms_notification_preferences'];

/** When the reminders about unread and unanswered texts stay quiet. */
export interface SmsNotificationPrefs {
  userId: AccountId;
  remindersMuted: boolean;
  /**
   * Null means no snooze. A time that has already passed is returned as it is, since nothing here
   * compares it with the clock.
   */
  remindersSnoozedUntil: string | null;
  quietHoursEnabled: boolean;
  /** Hours of the day. */
  quietHoursStart: number;
  /**
   * May be smaller than the start: the defaults, 23 and 6, span midnight.
   */
  quietHoursEnd: number;
  updatedAt: string;
}

const HOUR_MS = 60 * 60 * 1000;

export function defaultSmsPrefs(userId: AccountId): SmsNotificationPrefs {
  return {
    userId,
    remindersMuted: false,
    remindersSnoozedUntil: null,
    quietHoursEnabled: false,
    quietHoursStart: 23,
    quietHoursEnd: 6,
    updatedAt: new Date().toISOString(),
  };
}

/** Null if the user has never changed these settings. */
export async function fetchSmsNotificationPrefs(userId: AccountId): Promise<SmsNotificationPrefs | null> {
  const { data, error } = await getDataClient()
    .from('sms_notification_preferences')
    .select(
      'user_id, reminders_muted, reminders_snoozed_until, quiet_hours_enabled, quiet_hours_start, quiet_hours_end, updated_at',
    )
    .eq('user_id', userId)
    .limit(1)
    .maybeSingle();
  // Throwing here keeps null free to mean that there is no row.
  if (error) throw error;
  return data && toPrefs(data);
}

function toPrefs(row: Row['Row']): SmsNotificationPrefs {
  const defaults = defaultSmsPrefs(row.user_id);
  return {
    userId: row.user_id,
    remindersMuted: row.reminders_muted ?? defaults.remindersMuted,
    remindersSnoozedUntil: row.reminders_snoozed_until,
    quietHoursEnabled: row.quiet_hours_enabled ?? defaults.quietHoursEnabled,
    quietHoursStart: row.quiet_hours_start ?? defaults.quietHoursStart,
    quietHoursEnd: row.quiet_hours_end ?? defaults.quietHoursEnd,
    updatedAt: row.updated_at,
  };
}

/** Ends a snooze as well. */
export async function setRemindersMuted(userId: AccountId, muted: boolean): Promise<void> {
  // The snooze is cleared for either value of muted, so unmuting doesn't leave an older snooze in
  // force.
  await save(userId, { reminders_muted: muted, reminders_snoozed_until: null }, 'update reminder mute');
}

/** Returns the end of the snooze. */
export async function snoozeReminders(userId: AccountId, hours: number): Promise<string> {
  // With 8 hours at 22:00Z, this gives 06:00Z on the next day.
  const until = new Date(Date.now() + hours * HOUR_MS).toISOString();
  await save(userId, { reminders_snoozed_until: until }, 'snooze reminders');
  return until;
}

export async function setQuietHours(
  userId: AccountId,
  enabled: boolean,
  start?: number,
  end?: number,
): Promise<void> {
  // The hours are compared with undefined because 0, midnight, is a valid hour that a truth test
  // would drop. Spreading false adds no column, so an hour left out keeps its stored value.
  const changes = {
    quiet_hours_enabled: enabled,
    ...(start !== undefined && { quiet_hours_start: start }),
    ...(end !== undefined && { quiet_hours_end: end }),
  };
  await save(userId, changes, 'update quiet hours');
}

async function save(userId: AccountId, changes: Row['Update'], attempt: string): Promise<void> {
  // Built once, outside the callback, so a repeated attempt sends the same row with the same time.
  const row = { ...changes, user_id: userId, updated_at: new Date().toISOString() };
  await sendAgainIfLost(async () => {
    const { error } = await getDataClient()
      .from('sms_notification_preferences')
      .upsert(row, { onConflict: 'user_id' });
    // The client returns its error instead of throwing it, so it is thrown here for
    // sendAgainIfLost and the caller to see.
    if (error) throw new Error(`Failed to ${attempt}: ${error.message}`);
  });
}
