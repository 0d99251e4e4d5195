/*
 * Draws a conversation as one row: its picture, its name with marks, the time, a line about the
 * chart if there is one, and the last message with the unread count. The wording comes from
 * `threadTexts`, and screen readers get `spokenOf` as a single label for the row. As the row is
 * memoized, callers should pass the same functions from one render to the next, or it draws again
 * each time.
 */
import { memo } from 'react';

import { formatRelativeTime } from '@/api/chat/relativeTime';
import type { ChatThread } from '@/api/chat/types';
import { Badge } from '@/components/basics/Badge';
import { Column, Row } from '@/components/basics/Box';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { PreviewLine } from '@/components/conversation/PreviewLine';
import { useNow } from '@/lib/time/useNow';
import { colors } from '@/theme/tokens';

import { ThreadAvatar } from './ThreadAvatar';
import { kindMarkOf, previewOf, spokenOf, titleOf } from './threadTexts';
import { useTextScale } from './useTextScale';

/**
 * How many milliseconds a press must last to count as a long one.
 */
const HELD_MS = 400;
/** The least width of a name beside the time. */
const NAME_WIDTH = 110;

interface ThreadListItemProps {
  item: ChatThread;
  onPress: (item: ChatThread) => void;
  /**
   * Without it, as in archived rows, Touchable gets undefined and not a handler that does nothing.
   */
  onLongPress?: (item: ChatThread) => void;
}

/** One conversation in a list. */
export const ThreadListItem = memo(function ThreadListItem({
  item,
  onPress,
  onLongPress,
}: ThreadListItemProps) {
  const { chartId, chartChiefComplaint, chartEventName, isStarred, unreadCount, lastMessageAt } = item;
  const isUnread = unreadCount > 0;
  // Widens the room that the name asks for along with its letters. At a scale of 1.5 that is 110 *
  // 1.5 = 165, and when the time no longer fits beside it, the row wraps and the time moves below.
  const scale = useTextScale(2);
  // Its fields are spread into Badge as props, so renaming one in `KindMark` would break the
  // badge.
  const mark = kindMarkOf(item);
  // A missing part leaves no stray dot: with only a complaint, the line is that complaint. A chart
  // with neither gives an empty string, which the check below turns into null, as React Native
  // can't draw a bare string outside a Text.
  const subtitle = chartId && [chartChiefComplaint, chartEventName].filter(Boolean).join(' · ');
  return (
    <Touchable
      accessibilityLabel={spokenOf(item)}
      delayLongPress={HELD_MS}
      onPress={() => onPress(item)}
      onLongPress={onLongPress && (() => onLongPress(item))}
    >
      <Row gap={12} pad={12}>
        <ThreadAvatar thread={item} size={48} showsOnline />
        <Column fill gap={2}>
          <Row wrap align="start" style={{ columnGap: 8 }}>
            <Row
              wrap
              style={{ flexGrow: 1, flexShrink: 1, flexBasis: NAME_WIDTH * scale, columnGap: 6, rowGap: 2 }}
            >
              {isStarred && <Icon name="star" size={14} color={colors.hvRed} />}
              <Text shrink weight={isUnread ? 'bold' : 'medium'} numberOfLines={1}>
                {titleOf(item)}
              </Text>
              {mark && <Badge {...mark} />}
            </Row>
            <Text size="caption" color="textQuiet" style={{ lineHeight: 20 }}>
              {formatRelativeTime(lastMessageAt, useNow())}
            </Text>
          </Row>
          {subtitle ? (
            <Text size="note" color="textSecondary" numberOfLines={1}>
              {subtitle}
            </Text>
          ) : null}
          <PreviewLine text={previewOf(item)} isNew={isUnread}>
            <CountBadge count={unreadCount} most={Infinity} />
          </PreviewLine>
        </Column>
      </Row>
    </Touchable>
  );
});
