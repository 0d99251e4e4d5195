import type { AccountId } from '@/lib/ids';
import { makeSharedEvent } from '@/services/device/sharedEvent';

import type { ChatMessage, ToggleReactionPayload } from '../types';

import { getStoreOwner } from './storage';

/** What has become of something that was written on this phone. */
export type Delivery = { threadId: string } & (
  | { kind: 'message'; message: ChatMessage }
  /** The server has rejected the reaction, so it must disappear from the screen. */
  | { kind: 'refusedReaction'; reaction: ToggleReactionPayload }
  /** The message has arrived without this file. */
  | { kind: 'lostFile'; messageId: string; reason: string }
  /** The message had only files, and all of them are lost. Nobody gets it. */
  | { kind: 'lostMessage'; messageId: string; reason: string }
  /** The message was given up, and its writer is no longer in the conversation that would show this. */
  | { kind: 'shutOut'; text: string }
);

const deliveries = makeSharedEvent<{ by: AccountId | null; delivery: Delivery }>('sentrova-chat-deliveries');

export function tellDelivery(delivery: Delivery): void {
  deliveries.tell({ by: getStoreOwner(), delivery });
}

/** Reports the deliveries of all conversations until the returned function is called. */
export function watchDeliveries(listener: (delivery: Delivery) => void): () => void {
  // Somebody else may be signed in in another browser tab.
  return deliveries.listen(({ by, delivery }) => by === getStoreOwner() && listener(delivery));
}
