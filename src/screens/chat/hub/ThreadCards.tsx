/*
 * Draws a conversation in two sizes for the strips of the hub: a card with preview, time and
 * unread count, and a small chip with just picture and title. Both get their texts from the shared
 * helpers in threadTexts and grow in width with the text scale.
 */
import { memo } from 'react';

import { formatRelativeTime } from '@/api/chat/relativeTime';
import type { ChatThread } from '@/api/chat/types';
import { Column, Row } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { CountBadge } from '@/components/basics/CountBadge';
import { Icon } from '@/components/basics/Icon';
import { Text } from '@/components/basics/Text';
import { Touchable } from '@/components/basics/Touchable';
import { useNow } from '@/lib/time/useNow';
import { colors } from '@/theme/tokens';

import { ThreadAvatar } from '../lists/ThreadAvatar';
import { previewOf, spokenOf, titleOf } from '../lists/threadTexts';
import { useTextScale } from '../lists/useTextScale';

/**
 * Width at a scale of 1. At 1.25 a card is 168 × 1.25 = 210 wide.
 */
const CAROUSEL_CARD_WIDTH = 168;
const RECENT_CHIP_WIDTH = 72;

/**
 * Shared with the screen that holds the strip, which snaps by this width. A card that set its own
 * would drift away from the snap points.
 */
export const useCardWidth = () => CAROUSEL_CARD_WIDTH * useTextScale();

interface ThreadCardProps {
  item: ChatThread;
  /**
   * Gets the conversation itself, so one handler can serve a whole strip.
   */
  onPress: (item: ChatThread) => void;
}

/** A conversation with something unread or, in a channel of texts, unresolved. */
export const ThreadCarouselCard = memo(function ThreadCarouselCard({ item, onPress }: ThreadCardProps) {
  const { isPinned, isStarred, lastMessageAt, unreadCount } = item;
  const width = useCardWidth();
  // There is room for one mark, and the pin wins: a thread both pinned and starred shows only the
  // pin.
  const mark = isPinned ? 'pin' : isStarred ? 'star' : null;
  return (
    <Touchable accessibilityLabel={spokenOf(item)} onPress={() => onPress(item)} style={{ width }}>
      <Card fill gap={6}>
        <Row justify="between" align="start">
          <ThreadAvatar thread={item} size={40} isRound showsLock />
          {mark && <Icon name={mark} size={16} color={colors.hvRed} />}
        </Row>
        <Text weight="semiBold" numberOfLines={1}>
          {titleOf(item)}
        </Text>
        <Text fill size="note" color="textSecondary" numberOfLines={2}>
          {previewOf(item)}
        </Text>
        <Row justify="between" gap="xs">
          <Text shrink size="caption" color="textQuiet">
            {formatRelativeTime(lastMessageAt, useNow())}
          </Text>
          <CountBadge count={unreadCount} />
        </Row>
      </Card>
    </Touchable>
  );
});

/** The short way back into a conversation. */
export const RecentChip = memo(function RecentChip({ item, onPress }: ThreadCardProps) {
  // Serves as caption and as accessibility label. The caption is cut to one line, while the label
  // keeps the full title.
  const title = titleOf(item);
  const width = RECENT_CHIP_WIDTH * useTextScale();
  return (
    <Touchable accessibilityLabel={title} onPress={() => onPress(item)} style={{ width }}>
      <Column align="center" gap={6}>
        <ThreadAvatar thread={item} size={52} showsLock />
        <Text size="caption" align="center" numberOfLines={1} style={{ maxWidth: '100%' }}>
          {title}
        </Text>
      </Column>
    </Touchable>
  );
});
