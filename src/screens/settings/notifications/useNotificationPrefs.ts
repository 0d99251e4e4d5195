import { useState } from 'react';

import {
  updateNotificationPrefs,
  withPrefs,
  type NotificationPrefs,
  type PrefChanges,
} from '@/api/notifications/preferences';
import { explainError } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';

export type SavePrefs = (changes: PrefChanges) => Promise<void>;

/** The user's notification preferences, including changes that are still being sent. */
export function useNotificationPrefs(stored: NotificationPrefs) {
  const [chosen, setChosen] = useState<PrefChanges[]>([]);

  /** Shows a change at once, and takes it back if it can't be saved. */
  const save: SavePrefs = async (changes) => {
    setChosen((held) => [...held, changes]);
    try {
      await updateNotificationPrefs(changes);
    } catch (error) {
      setChosen((held) => held.filter((one) => one !== changes));
      showAlert('Error', explainError(error, 'Failed to update preference'));
    }
  };

  return { prefs: chosen.reduce(withPrefs, stored), save };
}
