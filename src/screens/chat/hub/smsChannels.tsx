import type { ChatThread } from '@/api/chat/types';
import type { SmsChannelSummary } from '@/api/texting/channels';

import { SubtypeRow } from './SubtypeRow';

const PREFIX = '__sms__';

/** Makes a channel of texts look like a thread of the chat, so that it can stand among them. */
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

/** The tag of the channel of texts that this thread stands for; null for a thread of the chat. */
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
