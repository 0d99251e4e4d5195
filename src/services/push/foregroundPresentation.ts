import { AppState } from 'react-native';

import { kindOf } from '@/lib/notifications/kinds';
import type { NotificationPayload } from '@/lib/notifications/notificationPayload';
import { HANDLED_TYPES } from '@/lib/notifications/toastContent';

export interface ToastHandlerState {
  /** Whether the app's own toasts are being drawn. */
  enabled: boolean;
  /** The conversations that the user is reading now, which need no announcement. */
  suppressedThreadIds: ReadonlySet<string>;
  suppressedChannelTags: ReadonlySet<string>;
}

let toasts: ToastHandlerState = {
  enabled: false,
  suppressedThreadIds: new Set(),
  suppressedChannelTags: new Set(),
};

export function setToastHandlerState(state: ToastHandlerState): void {
  toasts = state;
}

export function isSuppressed({ threadId, channelTag }: NotificationPayload): boolean {
  return (
    (threadId !== undefined && toasts.suppressedThreadIds.has(threadId)) ||
    (channelTag !== undefined && toasts.suppressedChannelTags.has(channelTag))
  );
}

/** How the system presents a notification that arrives while the app is in front. */
export function presentationOf(data: NotificationPayload) {
  // The app tells the user itself. It can't while its full-screen film or picture editor covers it, though the system still
  // takes it to be in front.
  if (kindOf(data)?.isToldByApp && AppState.currentState !== 'background') {
    return { shouldShowBanner: false, shouldShowList: false, shouldPlaySound: false, shouldSetBadge: false };
  }
  const isToast = toasts.enabled && data.type !== undefined && HANDLED_TYPES.has(data.type);
  return {
    shouldShowBanner: !isToast,
    // Android has no list without a banner: the message would show twice.
    shouldShowList: !isToast,
    shouldPlaySound: !isToast || !isSuppressed(data),
    shouldSetBadge: true,
  };
}
