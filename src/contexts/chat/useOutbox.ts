import { useEffect } from 'react';

import { watchDeliveries, type Delivery } from '@/api/chat/store/deliveries';
import { flushChatOutbox } from '@/api/chat/store/delivery';
import { initChatOfflineStorage } from '@/api/chat/store/storage';
import type { AccountId } from '@/lib/ids';
import { afterStart } from '@/lib/state/afterStart';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { watchAppReturn } from '@/services/appReturn';
import { whenConnected } from '@/services/connection';

/** Sends what was written without a network as soon as there is one, whatever the user looks at by then. */
export function useOutbox(userId: AccountId | null): void {
  useEffect(() => {
    if (!userId) return;
    const send = () =>
      void initChatOfflineStorage(userId)
        .then(() => flushChatOutbox(userId))
        .catch((error) => console.warn('[ChatContext] Failed to send what waits:', messageOf(error)));
    const endings = [
      afterStart(send),
      whenConnected(send),
      watchAppReturn(send),
      watchDeliveries(tellLostFile),
    ];
    return () => endings.forEach((end) => end());
  }, [userId]);
}

function tellLostFile(delivery: Delivery): void {
  if (delivery.kind !== 'lostFile') return;
  showAlert(
    'Upload Failed',
    `Your message was sent, but the attachment could not be uploaded.\n\nError: ${delivery.reason || 'Unknown error'}`,
  );
}
