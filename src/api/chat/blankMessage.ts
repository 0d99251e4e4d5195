import type { ChatMessage } from './types';

/** A message with these parts, and without reactions, replies or files, for example one that was just written. */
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
