import type { ChatMessage } from './types';

/** A message that the server doesn't know, or not yet: just written, and nothing hangs on it. */
export function blankMessage(parts: Partial<ChatMessage>): ChatMessage {
  return {
    id: '',
    threadId: '',
    senderId: '',
    senderName: '',
    senderRole: null,
    senderAvatarUrl: null,
    senderLastSeenAt: null,
    text: '',
    createdDate: new Date().toISOString(),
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
