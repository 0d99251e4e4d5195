import { useEffect } from 'react';
import { AppState } from 'react-native';

import { watchDeliveries, type Delivery } from '@/api/chat/store/deliveries';
import { flushChatOutbox } from '@/api/chat/store/delivery';
import { initChatOfflineStorage } from '@/api/chat/store/storage';
import type { AccountId } from '@/lib/ids';
import { afterStart } from '@/lib/state/afterStart';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { whenConnected } from '@/services/connection';

/** Sends what was written without a network as soon as there is one, whatever the user looks at by then. */
export function useOutbox(userId: AccountId | null): void {
  useEffect(() => {
    if (!userId) return;
    const send = () =>
      void initChatOfflineStorage(userId)
        .then(() => flushChatOutbox(userId))
        .catch((error) => console.warn('[ChatContext] Failed to send what waits:', messageOf(error)));
    const endings = [afterStart(send), whenConnected(send), watchDeliveries(tellLostFile)];
    // Whoever comes back, and whoever leaves before the start has come to it.
    const listener = AppState.addEventListener('change', send);
    return () => {
      endings.forEach((end) => end());
      listener.remove();
    };
  }, [userId]);
}

function tellLostFile(delivery: Delivery): void {
  if (delivery.kind !== 'lostFile') return;
  showAlert(
    'Upload Failed',
    `Your message was sent, but the attachment could not be uploaded.\n\nError: ${delivery.reason || 'Unknown error'}`,
  );
}
