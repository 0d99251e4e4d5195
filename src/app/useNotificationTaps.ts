import { useEffect } from 'react';

import { routeNotification } from '../api/notifications/routing';
import type { PushMessage } from '../lib/notifications/notificationPayload';
import {
  addNotificationResponseListener,
  presentInForeground,
  takeOpeningNotification,
} from '../services/push/devicePush';
import { whenSignedIn } from './showingScreens';

const logFailure = (error: unknown) => console.error('[App] Notification listener setup failed:', error);

// The app says how to present notifications before anything is drawn: one that arrives earlier is never shown.
presentInForeground().catch(logFailure);

/** Opens what a tapped notification is about, also when the tap started the app. */
export function useNotificationTaps(): void {
  useEffect(() => {
    const taps = addNotificationResponseListener(open);
    takeOpeningNotification()
      .then((message) => message && open(message))
      .catch(logFailure);
    return () => taps.remove();
  }, []);
}

/** A notification that doesn't say what it is about only brings the app to the front. */
function open({ data }: PushMessage): void {
  if (Object.keys(data).length > 0) whenSignedIn(() => routeNotification(data));
}
