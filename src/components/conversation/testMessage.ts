import type { ChatMessage } from '../../api/chat/types';

/** A message of Owen's with nothing in it, for tests to change. */
export function messageOf(parts: Partial<ChatMessage>): ChatMessage {
  return {
    id: 'a message',
    threadId: 'a thread',
    senderId: 'owen',
    senderName: 'Owen Reid',
    senderRole: null,
    senderAvatarUrl: null,
    senderLastSeenAt: null,
    text: '',
    createdDate: '2026-07-04T22:05:00Z',
    reactions: [],
    isEdited: false,
    isSystem: false,
    isDeleted: false,
    savedByUserIds: [],
    readByUserIds: [],
    editHistory: [],
    attachments: [],
    replyTo: null,
    replyCount: 0,
    ...parts,
  };
}
