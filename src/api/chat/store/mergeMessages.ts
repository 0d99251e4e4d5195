import type { ChatMessage } from '../types';

/**
 * What a conversation shows once the server has listed its newest messages: those, and of what was shown before whatever
 * is older, still waits here or came in while the list was on its way.
 */
export function mergeMessages(shown: ChatMessage[], listed: ChatMessage[]): ChatMessage[] {
  const before = new Map(shown.map((message) => [message.id, message]));
  const times = listed.map(timeOf);
  const [oldest, newest] =
    times.length > 0 ? [Math.min(...times), Math.max(...times)] : [-Infinity, Infinity];
  const fresh = listed.map((message) => {
    const status = before.get(message.id)?.localDeliveryStatus;
    before.delete(message.id);
    // Its files are still on their way.
    return status === 'sending' || status === 'queued'
      ? { ...message, localDeliveryStatus: status }
      : message;
  });
  const others = [...before.values()].filter(
    (message) => isUnsent(message) || timeOf(message) < oldest || timeOf(message) > newest,
  );
  return [...fresh, ...others];
}

/** Whether the server hasn't got all of it. */
export function isUnsent({ localDeliveryStatus = 'synced' }: ChatMessage): boolean {
  return localDeliveryStatus !== 'synced';
}

const timeOf = ({ createdDate }: ChatMessage) => Date.parse(createdDate);
