import type { AccountId } from '@/lib/ids';
import { makeSharedEvent } from '@/services/device/sharedEvent';

import type { ChatMessage, ToggleReactionPayload } from '../types';

import { getStoreOwner } from './storage';

/** What has become of something that was written on this phone. */
export type Delivery = { threadId: string } & (
  | { kind: 'message'; message: ChatMessage }
  /** The server doesn't take it, so it has to go from the screen. */
  | { kind: 'refusedReaction'; reaction: ToggleReactionPayload }
  /** The message has arrived without this file. */
  | { kind: 'lostFile'; messageId: string; reason: string }
  /** Nothing is left of the message: it had only files. Nobody gets it. */
  | { kind: 'lostMessage'; messageId: string; reason: string }
  /** It was given up, and its writer no longer has the conversation that would show so. */
  | { kind: 'shutOut'; text: string }
);

const deliveries = makeSharedEvent<{ by: AccountId | null; delivery: Delivery }>('sentrova-chat-deliveries');

export function tellDelivery(delivery: Delivery): void {
  deliveries.tell({ by: getStoreOwner(), delivery });
}

/** Tells of all conversations until the returned function is called. */
export function watchDeliveries(listener: (delivery: Delivery) => void): () => void {
  // Another tab may be somebody else's.
  return deliveries.listen(({ by, delivery }) => by === getStoreOwner() && listener(delivery));
}
