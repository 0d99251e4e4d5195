import type { ChatThread } from '@/api/chat/types';
import type { SmsChannelSummary } from '@/api/texting/channels';

import { SubtypeRow } from './SubtypeRow';

const PREFIX = '__sms__';

/** Among the conversations of the chat, a channel of texts looks like one of them. */
export function threadOfChannel(channel: SmsChannelSummary): ChatThread {
  const { tag, lastMessageAt, lastMessagePreview, unresolvedCount } = channel;
  return {
    id: PREFIX + tag,
    name: `#${tag}`,
    type: 'channels',
    icon: 'chatbox-outline',
    lastMessage: lastMessagePreview,
    lastMessageAt: lastMessageAt ?? '',
    lastMessageTimestamp: lastMessageAt ? Date.parse(lastMessageAt) : 0,
    timestamp: '',
    unreadCount: unresolvedCount,
    isGroup: true,
    isStarred: false,
    isPinned: false,
    isArchived: false,
    memberCount: 0,
  };
}

/** Null for a conversation of the chat. */
export function channelOfThread({ id }: ChatThread): string | null {
  return id.startsWith(PREFIX) ? id.slice(PREFIX.length) : null;
}

interface SmsChannelRowProps {
  channel: SmsChannelSummary;
  onPress: (tag: string) => void;
}

export function SmsChannelRow({ channel, onPress }: SmsChannelRowProps) {
  const { tag, unresolvedCount } = channel;
  return (
    <SubtypeRow
      icon="chatbox-outline"
      label={`#${tag}`}
      unread={unresolvedCount}
      subtitle={unresolvedCount > 0 ? `${unresolvedCount} unresolved` : 'All caught up'}
      onPress={() => onPress(tag)}
    />
  );
}
