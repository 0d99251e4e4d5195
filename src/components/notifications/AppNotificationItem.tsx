import { View } from 'react-native';

import type { AppNotification } from '../../api/notifications/appNotifications';
import { isUrgentNotification } from '../../api/notifications/kinds';
import { useAppSettings } from '../../theme/AppSettings';
import { tint } from '../../theme/tint';
import { colors, spacing } from '../../theme/tokens';
import { Column, Row } from '../Box';
import { Icon } from '../Icon';
import { Text } from '../Text';
import { Touchable } from '../Touchable';
import { formatTimestamp, getNotificationColor, getNotificationIcon } from './notificationLooks';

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
  const age = formatTimestamp(createdAt);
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
        <Column fill style={{ gap: 2 }}>
          <Row gap="sm">
            <Text
              numberOfLines={1}
              weight={read ? 'medium' : 'semiBold'}
              color={isUrgent ? colors.hvRed : 'textPrimary'}
              style={{ flex: 1 }}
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

function NotificationAvatar({ notification, color, isUrgent }: NotificationAvatarProps) {
  const { theme } = useAppSettings();
  const icon = getNotificationIcon(notification);
  return (
    <Column
      aria-hidden
      align="center"
      justify="center"
      background={tint(color, isUrgent ? '25' : '20')}
      style={{ width: 40, height: 40, borderRadius: 20 }}
    >
      {icon === '#' ? (
        <Text color={color} allowFontScaling={false} style={{ fontSize: 16, fontWeight: '800' }}>
          #
        </Text>
      ) : (
        <Icon name={icon} size={18} color={color} />
      )}
      {!notification.read && (
        <View
          style={{
            position: 'absolute',
            top: 0,
            right: 0,
            width: 10,
            height: 10,
            borderRadius: 5,
            backgroundColor: isUrgent ? colors.hvRed : theme.primary,
          }}
        />
      )}
    </Column>
  );
}
