/*
 * Draws one row in a list of in-app notifications: an avatar, the title with its age, and the
 * beginning of the body. Urgency and colour are worked out once in the row and handed to the
 * avatar, so that the red bar, the title and the unread dot agree. A press gives the whole
 * notification back to the caller, which decides what happens next.
 */
import type { AppNotification } from '@/api/notifications/appNotifications';
import { isUrgentNotification } from '@/api/notifications/sorting';
import { useNow } from '@/lib/time/useNow';
import { useAppSettings } from '@/theme/AppSettings';
import { tint } from '@/theme/tint';
import { colors, spacing } from '@/theme/tokens';

import { Column, Disc, Row } from '../basics/Box';
import { Icon } from '../basics/Icon';
import { Text } from '../basics/Text';
import { Touchable } from '../basics/Touchable';
import { formatTimestamp, getNotificationColor, getNotificationIcon } from './notificationLooks';

/**
 * Width of the red bar at the left of an urgent row. The same width is taken off that row's left
 * padding, so that its content lines up with the rows that have no bar.
 */
const URGENT_LINE = 3;

interface AppNotificationItemProps {
  notification: AppNotification;
  onPress: (notification: AppNotification) => void;
}

export function AppNotificationItem({ notification, onPress }: AppNotificationItemProps) {
  const { theme } = useAppSettings();
  const { title, body, read, created_at: createdAt } = notification;
  const isUrgent = isUrgentNotification(notification);
  const color = tint(getNotificationColor(notification, theme), '');
  // The age is used twice: beside the title and as the last part of the accessibility label.
  const age = formatTimestamp(createdAt, useNow());
  return (
    <Touchable
      accessibilityLabel={[!read && 'Unread', title, body, age].filter(Boolean).join(', ')}
      onPress={() => onPress(notification)}
      style={[
        !read && { backgroundColor: tint(color, '08') },
        isUrgent && { borderLeftWidth: URGENT_LINE, borderLeftColor: colors.hvRed },
      ]}
    >
      <Row
        align="start"
        padX="md"
        style={[{ gap: 12, paddingVertical: 12 }, isUrgent && { paddingLeft: spacing.md - URGENT_LINE }]}
      >
        <NotificationAvatar notification={notification} color={color} isUrgent={isUrgent} />
        <Column gap={2} fill>
          <Row gap="sm">
            <Text
              fill
              numberOfLines={1}
              weight={read ? 'medium' : 'semiBold'}
              color={isUrgent ? colors.hvRed : 'textPrimary'}
            >
              {title}
            </Text>
            <Text size="caption" color="textQuiet">
              {age}
            </Text>
          </Row>
          <Text size="label" color="textQuiet" numberOfLines={2}>
            {body}
          </Text>
        </Column>
      </Row>
    </Touchable>
  );
}

interface NotificationAvatarProps {
  notification: AppNotification;
  color: `#${string}`;
  isUrgent: boolean;
}

/**
 * Hidden from screen readers, because the row's own label already says “Unread” and gives the
 * title.
 */
function NotificationAvatar({ notification, color, isUrgent }: NotificationAvatarProps) {
  // The value '#' is drawn as a character, with font scaling off so that it can't outgrow the disc
  // of 40. Other values go to Icon as names.
  const icon = getNotificationIcon(notification);
  return (
    <Disc aria-hidden size={40} background={tint(color, isUrgent ? '25' : '20')}>
      {icon === '#' ? (
        <Text color={color} allowFontScaling={false} style={{ fontSize: 16, fontWeight: '800' }}>
          #
        </Text>
      ) : (
        <Icon name={icon} size={18} color={color} />
      )}
      {!notification.read && (
        <Disc
          size={10}
          background={isUrgent ? colors.hvRed : 'primary'}
          style={{ position: 'absolute', top: 0, right: 0 }}
        />
      )}
    </Disc>
  );
}
