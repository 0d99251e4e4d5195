import { blankMessage } from '@/api/chat/blankMessage';
import type { ChatMessage } from '@/api/chat/types';

/** A message of Owen's with nothing in it, for tests to change. */
export function messageOf(parts: Partial<ChatMessage>): ChatMessage {
  return blankMessage({
    id: 'a message',
    threadId: 'a thread',
    senderId: 'owen',
    senderName: 'Owen Reid',
    createdDate: '2026-07-04T22:05:00Z',
    ...parts,
  });
}
