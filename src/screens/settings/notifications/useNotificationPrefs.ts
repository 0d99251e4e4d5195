import { useEffect, useState } from 'react';

import {
  DEFAULT_NOTIFICATION_PREFS,
  fetchNotificationPrefs,
  fetchNotificationVisibility,
  updateNotificationPrefs,
  type NotificationPrefs,
  type NotificationVisibility,
} from '../../../api/notifications/preferences';
import { explainError } from '../../../lib/errorText';
import { showAlert } from '../../../services/alert';

interface Loaded {
  prefs: NotificationPrefs;
  visibility: NotificationVisibility;
}

export type SavePref = <Key extends keyof NotificationPrefs>(
  key: Key,
  value: NotificationPrefs[Key],
) => Promise<void>;

/** How the user wants to be told of things. `null` until that has been read. */
export function useNotificationPrefs(userId: string, userLevel: number) {
  const [loaded, setLoaded] = useState<Loaded | null>(null);

  useEffect(() => {
    let isWanted = true;
    void Promise.all([fetchNotificationPrefs(userId), fetchNotificationVisibility(userId, userLevel)]).then(
      ([prefs, visibility]) => isWanted && setLoaded({ prefs, visibility }),
    );
    return () => {
      isWanted = false;
    };
  }, [userId, userLevel]);

  const prefs = loaded?.prefs ?? DEFAULT_NOTIFICATION_PREFS;

  /** Shows the choice at once, and the former one again if the server refuses. */
  const save: SavePref = async (key, value) => {
    const show = (shown: typeof value) =>
      setLoaded((held) => held && { ...held, prefs: { ...held.prefs, [key]: shown } });
    show(value);
    try {
      await updateNotificationPrefs({ [key]: value });
    } catch (error) {
      show(prefs[key]);
      showAlert('Error', explainError(error, 'Failed to update preference'));
    }
  };

  return { isLoading: loaded === null, prefs, visibility: loaded?.visibility, save };
}
