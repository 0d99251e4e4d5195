import { eventChats } from '@/api/chat/reads';
import { formatRelativeTime } from '@/api/chat/relativeTime';
import type { EventChatSummary } from '@/api/chat/types';
import { Card } from '@/components/basics/Card';
import { Spinner } from '@/components/basics/Spinner';
import { useLoaded } from '@/contexts/data/useLoaded';
import { countOf } from '@/lib/text/countOf';
import { useNow } from '@/lib/time/useNow';

import { Column, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { IconText } from '../basics/IconText';
import { IconDisc } from '../basics/IconDisc';
import { Text } from '../basics/Text';
import { TextButton } from '../basics/TextButton';
import { Touchable } from '../basics/Touchable';
import { RowGroup } from '../lists/RowGroup';

interface EventChatListProps {
  /** The event's hosted id. Without one there are no chats. */
  supabaseEventId: string | null;
  onPressChat: (chat: EventChatSummary) => void;
  emptyHint?: string;
}

/** The event's chats that the user may see, the latest first. */
export function EventChatList({
  supabaseEventId,
  onPressChat,
  emptyHint = 'No event chats yet',
}: EventChatListProps) {
  const { data, failed, refresh } = useLoaded(supabaseEventId ? eventChats(supabaseEventId) : null);
  if (data?.length) {
    return (
      <RowGroup>
        {data.map((chat) => (
          <ChatRow key={chat.threadId} chat={chat} onPress={() => onPressChat(chat)} />
        ))}
      </RowGroup>
    );
  }
  return (
    <Card center style={{ minHeight: 60 }}>
      {failed ? (
        <TextButton label="Chats didn't load. Try again" size="body" onPress={refresh} />
      ) : supabaseEventId && !data ? (
        <Spinner label="Loading chats" />
      ) : (
        <IconText icon="chatbubbles-outline" color="textQuiet">
          {emptyHint}
        </IconText>
      )}
    </Card>
  );
}

function ChatRow({ chat, onPress }: { chat: EventChatSummary; onPress: () => void }) {
  const { name, chatMode, memberCount, lastMessageAt, lastMessageText } = chat;
  const isAllStaff = chatMode === 'all_staff';
  const members = countOf(memberCount, 'member');
  const now = useNow();
  return (
    <Touchable onPress={onPress}>
      <Row gap={12} padX="md" padY={10}>
        <IconDisc icon={isAllStaff ? 'people' : 'settings'} color="iconSecondary" size={40} />
        <Column fill gap={2}>
          <Row gap="sm">
            <Text fill weight="semiBold" numberOfLines={1}>
              {name}
            </Text>
            {lastMessageAt && (
              <Text size="note" color="textQuiet">
                {formatRelativeTime(lastMessageAt, now).replace(' ago', '')}
              </Text>
            )}
          </Row>
          <Text size="note" color="textQuiet">
            {`${isAllStaff ? 'Auto-synced' : 'Custom Ops'} · ${members}`}
          </Text>
          {lastMessageText ? (
            <Text size="label" color="textSecondary" numberOfLines={1}>
              {lastMessageText}
            </Text>
          ) : null}
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}
