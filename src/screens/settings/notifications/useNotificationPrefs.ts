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

/** How the user wants to be told of things: as stored, with what they have just chosen. */
export function useNotificationPrefs(stored: NotificationPrefs) {
  const [chosen, setChosen] = useState<PrefChanges[]>([]);

  /** Shows the choice at once, and what was there without it if the server refuses. */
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
