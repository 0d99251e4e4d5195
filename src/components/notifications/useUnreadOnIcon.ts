import { useEffect } from 'react';

import { countUnread } from '../../api/notifications/appNotifications';
import { messageOf } from '../../lib/text/errorText';
import { watchAppReturn } from '../../services/appReturn';
import { showUnreadOnIcon } from '../../services/push/devicePush';

/** Pushes bring a number for the app's icon, and nothing takes it away again: it is put right as the app comes to the front. */
export function useUnreadOnIcon(isSignedIn: boolean): void {
  useEffect(() => {
    if (!isSignedIn) return;
    const correct = () =>
      void countUnread()
        .then(async (count) => {
          if (count !== null) await showUnreadOnIcon(count);
        })
        .catch((error) => console.warn('[Push] The number on the icon stays:', messageOf(error)));
    correct();
    return watchAppReturn(correct);
  }, [isSignedIn]);
}
