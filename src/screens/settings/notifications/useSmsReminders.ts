import { useState } from 'react';

import {
  defaultSmsPrefs,
  setQuietHours,
  setRemindersMuted,
  snoozeReminders,
  type SmsNotificationPrefs,
} from '@/api/notifications/smsReminders';
import type { AccountId } from '@/lib/ids';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

const SNOOZE_HOURS = 12;

/** When the reminders about unanswered texts stay quiet. Nothing shows before the server has taken it. */
export function useSmsReminders(userId: AccountId, stored: SmsNotificationPrefs | null) {
  const [changed, setChanged] = useState<Partial<SmsNotificationPrefs>>({});
  const [isBusy, setBusy] = useState(false);
  const prefs = { ...(stored ?? defaultSmsPrefs(userId)), ...changed };

  async function change(
    send: () => Promise<Partial<SmsNotificationPrefs>>,
    failure: string,
  ): Promise<boolean> {
    setBusy(true);
    try {
      const changes = await send();
      setChanged((held) => ({ ...held, ...changes }));
      return true;
    } catch (error) {
      showAlert('Error', explainError(error, failure));
      return false;
    } finally {
      setBusy(false);
    }
  }

  return {
    prefs,
    isBusy,
    mute: (remindersMuted: boolean) =>
      change(async () => {
        await setRemindersMuted(userId, remindersMuted);
        return { remindersMuted, remindersSnoozedUntil: null };
      }, 'Failed to update preference'),
    async snooze() {
      const isSnoozed = await change(
        async () => ({ remindersSnoozedUntil: await snoozeReminders(userId, SNOOZE_HOURS) }),
        'Failed to snooze reminders',
      );
      if (isSnoozed) showAlert('Snoozed', `SMS reminders snoozed for ${SNOOZE_HOURS} hours.`);
    },
    keepQuietHours: (quietHoursEnabled: boolean) =>
      change(async () => {
        await setQuietHours(userId, quietHoursEnabled);
        return { quietHoursEnabled };
      }, 'Failed to update quiet hours'),
  };
}
