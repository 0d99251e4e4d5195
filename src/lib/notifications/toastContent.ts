import { kindOf, notificationKinds } from './kinds';
import type { Target, ToastTier } from './kinds/kind';
import type { NotificationPayload } from './notificationPayload';

export type { ToastTier };

export interface ToastContent {
  title: string;
  body: string;
  iconType: 'emoji' | 'initials';
  iconValue: string;
  tier: ToastTier;
  badge?: string;
  /** What a tap opens: a screen, or the panel that lists all notifications. */
  navigateTo: Target | 'NotificationsPanel';
}

/**
 * While the app is in front, pushes of these types can show as a toast of its own. Most others show as the system's banner.
 */
export const HANDLED_TYPES: ReadonlySet<string> = new Set(
  [...notificationKinds].flatMap(([type, { toast, leftToSystem }]) => (toast && !leftToSystem ? [type] : [])),
);

export function getInitials(name: string): string {
  const letters = name.split(' ').map((word) => [...word][0] ?? '');
  return [...letters.join('').toUpperCase()].slice(0, 2).join('');
}

export function buildToastContent(payload: NotificationPayload): ToastContent {
  const kind = kindOf(payload);
  if (!kind?.toast) return plainToast('Notification', payload.messageText ?? '');
  const { icon, opens, ...words } = kind.toast(payload);
  const opened = opens ?? (typeof kind.open === 'function' ? kind.open(payload, 'push') : kind.open);
  return {
    ...words,
    ...('emoji' in icon
      ? { iconType: 'emoji', iconValue: icon.emoji }
      : { iconType: 'initials', iconValue: getInitials(icon.person) }),
    tier: kind.tier,
    navigateTo: typeof opened === 'object' ? opened : DASHBOARD,
  };
}

const DASHBOARD: Target = { screen: 'DashboardTab' };

/** A toast that looks the same for every kind of notification. */
export function plainToast(title: string, body: string): ToastContent {
  return { title, body, iconType: 'emoji', iconValue: '🔔', tier: 'muted', navigateTo: DASHBOARD };
}

/** A toast that counts the messages that came in while the app was in the background. */
export function buildResumeSummaryContent(messages: number, threads: number): ToastContent {
  return {
    title: `${messages} new messages in ${threads === 1 ? '1 thread' : `${threads} threads`}`,
    body: 'Tap to view notifications',
    iconType: 'emoji',
    iconValue: '🔔',
    tier: 'special',
    navigateTo: 'NotificationsPanel',
  };
}
