import { AppState } from 'react-native';

import { kindOf } from '@/lib/notifications/kinds';
import type { NotificationPayload } from '@/lib/notifications/notificationPayload';
import { HANDLED_TYPES } from '@/lib/notifications/toastContent';

export interface ToastHandlerState {
  /** Whether somebody draws the app's own toasts. */
  enabled: boolean;
  /** What the user is reading right now needs no announcement. */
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
  // Behind its own full-screen film or picture editor the app can tell nothing, though it still counts as in front.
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
