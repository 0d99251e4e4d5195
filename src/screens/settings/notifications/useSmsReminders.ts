import { useEffect, useState } from 'react';

import {
  defaultSmsPrefs,
  fetchSmsNotificationPrefs,
  setQuietHours,
  setRemindersMuted,
  snoozeReminders,
  type SmsNotificationPrefs,
} from '../../../api/notifications/smsReminders';
import { explainError } from '../../../lib/errorText';
import { showAlert } from '../../../services/alert';

const SNOOZE_HOURS = 12;

/** When the reminders about unanswered texts stay quiet. Nothing shows before the server has taken it. */
export function useSmsReminders(userId: string) {
  const [prefs, setPrefs] = useState(() => defaultSmsPrefs(userId));
  const [isBusy, setBusy] = useState(true);

  useEffect(() => {
    let isWanted = true;
    void fetchSmsNotificationPrefs(userId).then((stored) => {
      if (!isWanted) return;
      if (stored) setPrefs(stored);
      setBusy(false);
    });
    return () => {
      isWanted = false;
    };
  }, [userId]);

  async function change(
    send: () => Promise<Partial<SmsNotificationPrefs>>,
    failure: string,
  ): Promise<boolean> {
    setBusy(true);
    try {
      const changes = await send();
      setPrefs((held) => ({ ...held, ...changes }));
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
