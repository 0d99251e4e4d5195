import { View } from 'react-native';

import type { NotificationPref } from '@/api/chat/types';
import type { AccountId } from '@/lib/ids';
import { countOf } from '@/lib/text/countOf';
import { colors } from '@/theme/tokens';

import { Column, Row } from '../basics/Box';
import { CountBadge } from '../basics/CountBadge';
import { Icon, type IconName } from '../basics/Icon';
import { IconButton } from '../basics/IconButton';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import type { ColorValue } from '../basics/useColor';

import { ConversationBar } from './ConversationBar';
import { isOnline, peerOf } from './people';
import { PersonPicture } from './PersonPicture';
import { getThreadIcon } from './threadLooks';
import { ThreadPicture } from './ThreadPicture';
import type { ThreadDetail } from './types';

const PICTURE = 28;

const BELLS: Record<NotificationPref, { icon: IconName; color: ColorValue; says: string }> = {
  all: { icon: 'notifications', color: 'primary', says: 'all messages' },
  muted_8h: { icon: 'notifications-off', color: 'textMuted', says: 'muted' },
  default: { icon: 'notifications-outline', color: 'textPrimary', says: 'default alerts' },
};

interface ConversationHeaderProps {
  threadDetail: ThreadDetail;
  currentUserId: AccountId;
  onBack: () => void;
  onStarToggle: () => void;
  /** For a direct message. */
  onPinToggle?: () => void;
  onNotificationPress: () => void;
  onPressSettings?: () => void;
  otherThreadsUnread?: number;
}

export function ConversationHeader({
  threadDetail: thread,
  onBack,
  otherThreadsUnread = 0,
  ...actions
}: ConversationHeaderProps) {
  return (
    <ConversationBar>
      <BackButton unread={otherThreadsUnread} onPress={onBack} />
      <Title thread={thread} {...actions} />
      <ThreadMarks thread={thread} {...actions} />
    </ConversationBar>
  );
}

function BackButton({ unread, onPress }: { unread: number; onPress: () => void }) {
  return (
    <Touchable
      accessibilityLabel={unread > 0 ? `Back, ${unread} unread elsewhere` : 'Back'}
      onPress={onPress}
    >
      <Row aria-hidden gap={2} style={{ minWidth: 44 }} justify="center">
        <Icon name="arrow-back" size={24} color="textPrimary" />
        <CountBadge count={unread} />
      </Row>
    </Touchable>
  );
}

type TitleProps = Pick<ConversationHeaderProps, 'currentUserId' | 'onPressSettings'> & {
  thread: ThreadDetail;
};

function Title({ thread, currentUserId, onPressSettings }: TitleProps) {
  const isDm = thread.type === 'dm';
  const opens = !isDm && onPressSettings !== undefined;
  const peer = peerOf(thread, currentUserId);
  const name = thread.chartId ? thread.chartEventName || 'Care Team' : thread.name;
  const { text: subtitle, color } = describe(thread, peer);
  const content = (
    <Row gap="sm">
      {isDm ? (
        <PersonPicture
          name={peer?.name || thread.name}
          avatarUrl={peer?.avatarUrl}
          lastSeenAt={peer?.lastSeenAt}
          size={PICTURE + 8}
        />
      ) : (
        <ThreadPicture thread={thread} icon={getThreadIcon(thread)} size={PICTURE + 8} />
      )}
      {/* The bar keeps its height without a second line, which may be loaded later. */}
      <Column fill justify="center" style={{ minHeight: PICTURE + 8 }}>
        <Text size="action" weight="semiBold" numberOfLines={1} heading={1} maxFontSizeMultiplier={1.5}>
          {name}
        </Text>
        {subtitle ? (
          <Row gap={2}>
            <Text shrink size="caption" color={color} numberOfLines={1} maxFontSizeMultiplier={1.5}>
              {subtitle}
            </Text>
            {opens && <Icon name="chevron-forward" size={12} color="textMuted" />}
          </Row>
        ) : null}
      </Column>
    </Row>
  );
  if (!opens) return <View style={{ flex: 1 }}>{content}</View>;
  return (
    <Touchable accessibilityLabel={`${name}, settings`} onPress={onPressSettings} style={{ flex: 1 }}>
      {content}
    </Touchable>
  );
}

function describe(
  { type, participants, memberCount = participants.length }: ThreadDetail,
  peer: ThreadDetail['participants'][number] | undefined,
): { text: string | null | undefined; color: ColorValue } {
  if (type !== 'dm') {
    // Before the members are loaded, their count is zero.
    const members = memberCount > 0 && countOf(memberCount, 'member');
    return { text: members || null, color: 'textMuted' };
  }
  return isOnline(peer?.lastSeenAt)
    ? { text: 'Online', color: 'success' }
    : { text: peer?.role, color: 'textMuted' };
}

type MarksProps = Pick<ConversationHeaderProps, 'onStarToggle' | 'onPinToggle' | 'onNotificationPress'> & {
  thread: ThreadDetail;
};

function ThreadMarks({ thread, onStarToggle, onPinToggle, onNotificationPress }: MarksProps) {
  const { type, isPinned, isStarred, notificationPref } = thread;
  const bell = BELLS[notificationPref];
  if (type === 'dm') {
    return (
      onPinToggle && (
        <IconButton
          icon={isPinned ? 'pin' : 'pin-outline'}
          label={isPinned ? 'Unpin' : 'Pin'}
          color={isPinned ? 'primary' : 'textMuted'}
          onPress={onPinToggle}
        />
      )
    );
  }
  return (
    <Row>
      {['event', 'channel'].includes(type) && (
        <IconButton
          icon={bell.icon}
          label={`Notifications: ${bell.says}`}
          color={bell.color}
          onPress={onNotificationPress}
        />
      )}
      <IconButton
        icon={isStarred ? 'star' : 'star-outline'}
        label={isStarred ? 'Remove star' : 'Star'}
        color={isStarred ? colors.hvRed : 'textMuted'}
        onPress={onStarToggle}
      />
    </Row>
  );
}
