import type { ChatMessage } from '@/api/chat/types';
import type { IconName } from '@/components/basics/Icon';

import type { MessageActionsProps } from '../types';

export interface ActionRow {
  label: string;
  icon: IconName;
  onPress: (message: ChatMessage) => void;
  isDestructive?: boolean;
}

/** What the user can do with a message, from the most usual to the last. */
export function actionRowsFor(
  message: ChatMessage,
  actions: Omit<MessageActionsProps, 'message'>,
): ActionRow[] {
  const { currentUserId, canPin, isPinned, onPin, onReply } = actions;
  const isSaved = message.savedByUserIds.includes(currentUserId);
  const rows: ActionRow[] = [
    { label: 'Copy Text', icon: 'copy-outline', onPress: actions.onCopy },
    {
      label: isSaved ? 'Remove Bookmark' : 'Save for Later',
      icon: isSaved ? 'bookmark' : 'bookmark-outline',
      onPress: actions.onSave,
    },
    { label: 'Forward', icon: 'arrow-redo-outline', onPress: actions.onForward },
  ];
  if (onReply) rows.unshift({ label: 'Reply', icon: 'arrow-undo-outline', onPress: onReply });
  if (canPin && onPin) {
    rows.push({
      label: isPinned ? 'Unpin Message' : 'Pin Message',
      icon: isPinned ? 'pin' : 'pin-outline',
      onPress: onPin,
    });
  }
  if (message.editHistory.length > 0) {
    rows.push({ label: 'View Edit History', icon: 'time-outline', onPress: actions.onViewHistory });
  }
  if (message.senderId === currentUserId) {
    rows.push(
      { label: 'Edit Message', icon: 'create-outline', onPress: actions.onEdit },
      { label: 'Delete Message', icon: 'trash-outline', onPress: actions.onDelete, isDestructive: true },
    );
  }
  return rows;
}
