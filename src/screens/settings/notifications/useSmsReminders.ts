/*
 * Lays the changes made here over the stored SMS preferences and offers three actions that ask the
 * server first. Each action goes through `change`, which awaits the request and then merges what
 * it returned into `changed`, so a failed request leaves `prefs` as it was.
 */
import { useState } from 'react';

import {
  defaultSmsPrefs,
  setQuietHours,
  setRemindersMuted,
  snoozeReminders,
  type SmsNotificationPrefs,
} from '@/api/notifications/smsReminders';
import { useSending } from '@/components/forms/useSending';
import type { AccountId } from '@/lib/ids';

const SNOOZE_HOURS = 12;

/** When the reminders about unanswered texts stay quiet. A change shows only once the server has stored it. */
export function useSmsReminders(userId: AccountId, stored: SmsNotificationPrefs | null) {
  const [changed, setChanged] = useState<Partial<SmsNotificationPrefs>>({});
  const { isSending: isBusy, run } = useSending();
  // Later spreads win: defaults stand in while `stored` is null, and a changed field hides the
  // stored one.
  const prefs = { ...(stored ?? defaultSmsPrefs(userId)), ...changed };

  const change = (
    send: () => Promise<Partial<SmsNotificationPrefs>>,
    failureMessage: string,
    success?: () => readonly [string, string],
  ) =>
    run(
      async () => {
        const changes = await send();
        setChanged((held) => ({ ...held, ...changes }));
      },
      { failureTitle: 'Error', failureMessage, success },
    );

  return {
    prefs,
    isBusy,
    mute: (remindersMuted: boolean) =>
      change(async () => {
        await setRemindersMuted(userId, remindersMuted);
        // Muting and unmuting both clear the snooze in the shown preferences, so an earlier snooze
        // doesn't linger there after either switch.
        return { remindersMuted, remindersSnoozedUntil: null };
      }, 'Failed to update preference'),
    snooze: () =>
      change(
        async () => ({ remindersSnoozedUntil: await snoozeReminders(userId, SNOOZE_HOURS) }),
        'Failed to snooze reminders',
        () => ['Snoozed', `SMS reminders snoozed for ${SNOOZE_HOURS} hours.`],
      ),
    keepQuietHours: (quietHoursEnabled: boolean) =>
      change(async () => {
        await setQuietHours(userId, quietHoursEnabled);
        return { quietHoursEnabled };
      }, 'Failed to update quiet hours'),
  };
}
