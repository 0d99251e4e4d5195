import { DELETED_TEXT } from '@/api/chat/messageRows';
import type { AccountId } from '@/lib/ids';

/** A message as the screens that show its thread hear of it. */
export interface RealtimeMessageEvent {
  id: string;
  threadId: string;
  /** Empty when the system wrote it. */
  senderId: AccountId;
  text: string;
  createdAt: string;
}

export interface NewMessage extends RealtimeMessageEvent {
  isSystem: boolean;
}

export type MessageListener = (message: RealtimeMessageEvent) => void;

interface Listener {
  onNew: MessageListener;
  onChanged?: MessageListener;
  onMissed?: () => Promise<void>;
}

export function readMessage(row: Record<string, unknown>): NewMessage {
  return {
    id: String(row.id),
    threadId: String(row.thread_id),
    senderId: String(row.sender_id ?? ''),
    text: row.is_deleted ? DELETED_TEXT : String(row.text ?? ''),
    createdAt: String(row.created_at),
    isSystem: row.is_system === true,
  };
}

/** Hands the messages of a thread to the screens that show it. */
export function createMessageFeed() {
  const listeners = new Map<string, Set<Listener>>();

  function tell({ isSystem: _, ...message }: NewMessage, how: 'onNew' | 'onChanged'): boolean {
    const heard = listeners.get(message.threadId);
    heard?.forEach((listener) => listener[how]?.(message));
    return heard !== undefined;
  }

  return {
    /** False when no screen shows the thread. */
    tellNew: (message: NewMessage) => tell(message, 'onNew'),
    tellChanged: (message: NewMessage) => tell(message, 'onChanged'),
    /** Call this when messages, or changes of them, may have been missed. Resolves when all have loaded them. */
    tellMissed: () =>
      Promise.all(
        [...listeners.values()].flatMap((ofThread) => [...ofThread].map(({ onMissed }) => onMissed?.())),
      ),
    /**
     * Listens to a thread's messages until the returned function is called. `onChanged` hears of messages that were edited
     * or deleted, or got a reaction or a file. `onMissed` is called when some of this may not have been heard, so the
     * messages must be loaded again. While somebody listens, the thread's messages don't count as unread.
     */
    listen(
      threadId: string,
      onNew: MessageListener,
      onChanged?: MessageListener,
      onMissed?: () => Promise<void>,
    ): () => void {
      const listener = { onNew, onChanged, onMissed };
      const ofThread = listeners.get(threadId) ?? new Set();
      listeners.set(threadId, ofThread.add(listener));
      return () => {
        ofThread.delete(listener);
        if (ofThread.size === 0 && listeners.get(threadId) === ofThread) listeners.delete(threadId);
      };
    },
  };
}
