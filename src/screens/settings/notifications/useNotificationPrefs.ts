import { useState } from 'react';

import { updateNotificationPrefs, type NotificationPrefs } from '@/api/notifications/preferences';
import { attempt } from '@/services/attempt';

export type SavePref = <Key extends keyof NotificationPrefs>(
  key: Key,
  value: NotificationPrefs[Key],
) => Promise<void>;

/** How the user wants to be told of things: as stored, with what they have just chosen. */
export function useNotificationPrefs(stored: NotificationPrefs) {
  const [chosen, setChosen] = useState<Partial<NotificationPrefs>>({});

  /** Shows the choice at once, and the former one again if the server refuses. */
  const save: SavePref = async (key, value) => {
    const before = chosen[key];
    setChosen((held) => ({ ...held, [key]: value }));
    const isSaved = await attempt(() => updateNotificationPrefs({ [key]: value }), {
      failureTitle: 'Error',
      failureMessage: 'Failed to update preference',
    });
    if (isSaved) return;
    // Unless another one has been chosen since.
    setChosen((held) => (held[key] === value ? { ...held, [key]: before ?? stored[key] } : held));
  };

  return { prefs: { ...stored, ...chosen }, save };
}
