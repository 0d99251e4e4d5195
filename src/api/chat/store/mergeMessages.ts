import type { ChatMessage } from '../types';

/**
 * A conversation's messages after the server has listed the newest ones. Of those shown before, messages stay if they are
 * older, still wait to be sent, or came in while the list was being loaded.
 */
export function mergeMessages(shown: ChatMessage[], listed: ChatMessage[]): ChatMessage[] {
  const before = new Map(shown.map((message) => [message.id, message]));
  const times = listed.map(timeOf);
  const [oldest, newest] =
    times.length > 0 ? [Math.min(...times), Math.max(...times)] : [-Infinity, Infinity];
  const fresh = listed.map((message) => {
    const status = before.get(message.id)?.localDeliveryStatus;
    before.delete(message.id);
    // Files of the message may still have to be sent.
    return status === 'sending' || status === 'queued'
      ? { ...message, localDeliveryStatus: status }
      : message;
  });
  const others = [...before.values()].filter(
    (message) => isUnsent(message) || timeOf(message) < oldest || timeOf(message) > newest,
  );
  return [...fresh, ...others];
}

/** Also true while files of the message are still to be sent. */
export function isUnsent({ localDeliveryStatus = 'synced' }: ChatMessage): boolean {
  return localDeliveryStatus !== 'synced';
}

const timeOf = ({ createdDate }: ChatMessage) => Date.parse(createdDate);
