import { makeSharedEvent } from '../../../services/device/sharedEvent';
import type { ChatMessage, ToggleReactionPayload } from '../types';

/** What has become of something that was written on this phone. */
export type Delivery = { threadId: string } & (
  | { kind: 'message'; message: ChatMessage }
  /** The server doesn't take it, so it has to go from the screen. */
  | { kind: 'refusedReaction'; reaction: ToggleReactionPayload }
  /** The message has arrived without this file. */
  | { kind: 'lostFile'; messageId: string; reason: string }
);

const deliveries = makeSharedEvent<Delivery>('sentrova-chat-deliveries');

export const tellDelivery = deliveries.tell;

/** Tells of all conversations until the returned function is called. */
export const watchDeliveries = deliveries.listen;
