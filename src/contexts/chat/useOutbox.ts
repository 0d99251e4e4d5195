import { useEffect } from 'react';
import { AppState } from 'react-native';

import { deletions } from '@/api/chat/store/deletions';
import { watchDeliveries, type Delivery } from '@/api/chat/store/deliveries';
import { flushChatOutbox } from '@/api/chat/store/delivery';
import { postHeld } from '@/api/chat/store/post';
import { initChatOfflineStorage } from '@/api/chat/store/storage';
import type { AccountId } from '@/lib/ids';
import { afterStart } from '@/lib/state/afterStart';
import { messageOf } from '@/lib/text/errorText';
import { showAlert } from '@/services/alert';
import { whenConnected } from '@/services/connection';
import { announceLeft } from '@/services/push/messagePush';

/** Sends what was written without a network as soon as there is one, whatever the user looks at by then. */
export function useOutbox(userId: AccountId | null): void {
  useEffect(() => {
    if (!userId) return;
    const send = () => {
      deletions.sendAll();
      void initChatOfflineStorage(userId)
        .then(() => postHeld(userId))
        .then(() => flushChatOutbox(userId))
        .catch((error) => console.warn('[ChatContext] Failed to send what waits:', messageOf(error)));
    };
    const endings = [
      deletions.follow(userId),
      afterStart(send),
      afterStart(() => void announceLeft(userId).catch(() => {})),
      whenConnected(send),
      watchDeliveries(tellLoss),
    ];
    // Sends also when the user returns to the app, or leaves it so early that nothing was sent yet.
    const listener = AppState.addEventListener('change', send);
    return () => {
      endings.forEach((end) => end());
      listener.remove();
    };
  }, [userId]);
}

function tellLoss(delivery: Delivery): void {
  if (delivery.kind === 'shutOut') {
    const written = delivery.text && `\n\n“${delivery.text}”`;
    return showAlert(
      'Message Not Sent',
      `You are no longer in the conversation that it was meant for.${written}`,
    );
  }
  if (delivery.kind !== 'lostFile' && delivery.kind !== 'lostMessage') return;
  const outcome =
    delivery.kind === 'lostFile'
      ? 'Your message was sent, but the attachment could not be uploaded.'
      : 'Your message was not sent, since its attachment could not be uploaded.';
  showAlert('Upload Failed', `${outcome}\n\nError: ${delivery.reason || 'Unknown error'}`);
}
