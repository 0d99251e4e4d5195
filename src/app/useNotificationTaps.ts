import { useEffect } from 'react';

import { routeNotification } from '../api/notifications/routing';
import type { PushMessage } from '../lib/notificationPayload';
import {
  addNotificationResponseListener,
  presentInForeground,
  takeOpeningNotification,
} from '../services/devicePush';
import { whenSignedIn } from './whenSignedIn';

const open = ({ data }: PushMessage) => whenSignedIn(() => routeNotification(data));

/** Opens what a tapped notification is about, also when the tap started the app. */
export function useNotificationTaps(): void {
  useEffect(() => {
    const taps = addNotificationResponseListener(open);
    presentInForeground()
      .then(takeOpeningNotification)
      .then((message) => message && open(message))
      .catch((error) => console.error('[App] Notification listener setup failed:', error));
    return () => taps.remove();
  }, []);
}
