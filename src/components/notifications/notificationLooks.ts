import Ionicons from '@expo/vector-icons/Ionicons';

import type { AppNotification } from '@/api/notifications/appNotifications';
import { isChartNotification, isSmsNotification, isUrgentNotification } from '@/api/notifications/sorting';
import { formatDay } from '@/lib/time/days';
import { kindOf } from '@/lib/notifications/kinds';
import { colors, type ThemeColors } from '@/theme/tokens';

import type { IconName } from '../basics/Icon';

/** The icon of a notification. A number sign stands for text messages from phones outside the app. */
export function getNotificationIcon(notification: AppNotification): IconName | '#' {
  const { category, data } = notification;
  if (isSmsNotification(notification)) return '#';
  if (isChartNotification(notification)) return 'medkit';
  if (category === 'chat' && data.threadType === 'event') return 'calendar';
  if (category === 'chat' && data.threadType === 'channel') return channelIcon(data.threadIcon);
  return kindOf(data, category)?.icon ?? 'notifications';
}

/** A channel may have a picture in place of an icon, or the name of an icon that the font doesn't know. */
function channelIcon(name: string | undefined): IconName {
  return name && Object.hasOwn(Ionicons.glyphMap, name) ? (name as IconName) : 'megaphone';
}

export function getNotificationColor(notification: AppNotification, theme: ThemeColors): string {
  if (isUrgentNotification(notification)) return colors.hvRed;
  if (isChartNotification(notification)) return colors.hvBlue;
  return getCategoryColor(notification.category, theme);
}

function getCategoryColor(category: string, theme: ThemeColors): string {
  switch (category) {
    case 'shift':
    case 'opportunity':
    case 'chat':
      return theme.primary;
    case 'certification':
      return theme.accent;
    case 'announcement':
    case 'feed':
      return colors.hvBlue;
    case 'team':
      return colors.hvNavyBlue;
    default:
      return theme.textMuted;
  }
}

const MINUTE_MS = 60_000;

/** How long ago the notification came, or after a week its day. */
export function formatTimestamp(createdAt: string, now = Date.now()): string {
  const minutes = Math.floor((now - Date.parse(createdAt)) / MINUTE_MS);
  if (minutes < 1) return 'now';
  if (minutes < 60) return `${minutes}m`;
  if (minutes < 24 * 60) return `${Math.floor(minutes / 60)}h`;
  if (minutes < 7 * 24 * 60) return `${Math.floor(minutes / (24 * 60))}d`;
  return formatDay(createdAt, 'Jan 5');
}
