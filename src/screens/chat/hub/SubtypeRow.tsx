/*
 * Draws a pressable row for a kind of conversations: a label with a badge, a line of detail and,
 * if given, previews of unread threads. The detail is the subtitle if there is one, else the
 * number with new messages, else the total. With 4 unread of 12 it reads "4 with new messages";
 * with none unread it gives the 12 threads.
 */
import type { ChatThread } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon, type IconName } from '@/components/basics/Icon';
import { IconDisc } from '@/components/basics/IconDisc';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { PersonPicture } from '@/components/conversation/PersonPicture';
import { countOf } from '@/lib/text/countOf';

interface SubtypeRowProps {
  icon: IconName;
  label: string;
  /** The number in the badge, such as that of unread threads or unresolved texts. */
  unread: number;
  /**
   * Equals unread when left out. It shows only if there is no subtitle and nothing is unread.
   */
  total?: number;
  /** Shown in place of the number of conversations. */
  subtitle?: string;
  /** The latest unread conversations. */
  unreadPreviews?: ChatThread[];
  onPress: () => void;
}

/** One kind of conversations, with the number of those that want attention. */
export function SubtypeRow({
  icon,
  label,
  unread,
  total = unread,
  subtitle,
  unreadPreviews = [],
  onPress,
}: SubtypeRowProps) {
  const threads = countOf(total, 'thread');
  // What the previews leave out: 7 unread with 3 previews gives "+4 more". This holds only if the
  // previews are among the counted threads. Without previews the line is hidden, as it would
  // merely repeat the badge.
  const others = unread - unreadPreviews.length;
  return (
    <Touchable onPress={onPress}>
      <Row gap={12} pad={12}>
        <IconDisc icon={icon} color="iconSecondary" size={40} />
        <Column fill gap={2}>
          <Row wrap gap="sm">
            <Text weight="semiBold" style={{ flexGrow: 1, flexShrink: 1 }}>
              {label}
            </Text>
            <CountBadge count={unread} />
          </Row>
          <Text size="note" color="textQuiet">
            {subtitle ?? (unread > 0 ? `${unread} with new messages` : threads)}
          </Text>
          {unreadPreviews.map((thread) => (
            <Preview key={thread.id} {...thread} />
          ))}
          {unreadPreviews.length > 0 && others > 0 && (
            <Text size="note" color="textQuiet">{`+${others} more`}</Text>
          )}
        </Column>
        <Icon name="chevron-forward" color="textQuiet" />
      </Row>
    </Touchable>
  );
}

function Preview({ name, lastSenderName, lastSenderAvatarUrl, lastMessage }: ChatThread) {
  // An empty sender name falls back to the name of the thread too, so the picture and the bold
  // text have the same name to show.
  const sender = lastSenderName || name;
  return (
    <Row gap={6} style={{ paddingTop: 4 }}>
      <PersonPicture name={sender} avatarUrl={lastSenderAvatarUrl} size={22} />
      <Text fill size="note" color="textSecondary" numberOfLines={1}>
        <Text size="note" weight="bold">
          {sender}
        </Text>
        {lastMessage && `: ${lastMessage}`}
      </Text>
    </Row>
  );
}
