import type { NotificationPayload } from './notificationPayload';

export type ToastTier = 'muted' | 'attention' | 'special' | 'urgent';

export interface ToastContent {
  title: string;
  body: string;
  iconType: 'emoji' | 'initials';
  iconValue: string;
  tier: ToastTier;
  badge?: string;
  /** What a tap opens: a screen, or the panel that lists all notifications. */
  navigateTo: ToastTarget | 'NotificationsPanel';
}

export type ToastTarget =
  | {
      screen: 'Conversation';
      params: { threadId: string; threadName: string; threadType: string; chartId?: string };
    }
  | { screen: 'SmsThread'; params: { channelTag: string; phoneNumber: string } }
  | { screen: 'MyTravel' | 'MyPickups' | 'DashboardTab'; params?: undefined };

export const TYPE_TO_TIER: Readonly<Record<string, ToastTier>> = {
  chat_message: 'muted',
  reaction: 'muted',
  sms_inbound: 'attention',
  sms_callout: 'urgent',
  sms_escalation: 'urgent',
  travel_lodging_assigned: 'attention',
  travel_pickup_assigned: 'attention',
  travel_pickup_driver_assigned: 'attention',
};

/** Pushes of these types show as a toast of the app's own while it is in front; the others as the system's banner. */
export const HANDLED_TYPES: ReadonlySet<string> = new Set(Object.keys(TYPE_TO_TIER));

export function getInitials(name: string): string {
  const letters = name.split(' ').map((word) => [...word][0] ?? '');
  return [...letters.join('').toUpperCase()].slice(0, 2).join('');
}

const MAX_CHAT_TEXT_LENGTH = 100;
const MAX_TEXT_LENGTH = 120;

export function buildToastContent(payload: NotificationPayload): ToastContent {
  const text = payload.messageText;
  switch (payload.type) {
    case 'travel_lodging_assigned':
      return travel(
        '🛏️',
        'Lodging assigned',
        text ?? 'Your lodging has been set — check My Travel for details.',
      );
    case 'travel_pickup_assigned':
      return travel('🚐', 'Airport ride assigned', text ?? 'Your ride is set — check My Travel for details.');
    case 'travel_pickup_driver_assigned':
      return travel(
        '🚐',
        'New airport pickup',
        text ?? 'You have been assigned an airport pickup — check My Pickups for details.',
        'MyPickups',
      );
    case 'travel_booked':
      return travel('✈️', 'Travel Booked', text ?? 'Your travel has been booked.');
    case 'travel_request_created':
      return travel('✈️', 'Travel Request', text ?? 'A travel request was created.');
    case 'chat_message':
      return chatMessage(payload);
    case 'reaction':
      return reaction(payload);
    case 'sms_inbound':
      return sms(payload, '💬', payload.fromNumber ?? 'Unknown', 'New SMS received');
    case 'sms_callout':
      return sms(payload, '🚨', 'Shift Callout Detected', 'A shift callout was detected');
    case 'sms_escalation':
      return sms(payload, '🚨', 'Escalation', 'An escalation was flagged');
    default:
      return plainToast('Notification', text ?? '');
  }
}

/** For what the app has no words of its own for. */
export function plainToast(title: string, body: string): ToastContent {
  return {
    title,
    body,
    iconType: 'emoji',
    iconValue: '🔔',
    tier: 'muted',
    navigateTo: { screen: 'DashboardTab' },
  };
}

/** What came in while the app was away. */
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

function travel(
  iconValue: string,
  title: string,
  text: string,
  screen: 'MyTravel' | 'MyPickups' = 'MyTravel',
): ToastContent {
  return {
    title,
    body: text.slice(0, MAX_TEXT_LENGTH),
    iconType: 'emoji',
    iconValue,
    tier: 'attention',
    navigateTo: { screen },
  };
}

function chatMessage(payload: NotificationPayload): ToastContent {
  const sender = payload.senderName || 'Someone';
  const { threadName, threadType, chartId } = payload;
  const badge = threadType === 'dm' ? 'DM' : threadName;
  return {
    title: sender,
    body: (payload.messageText || 'Sent a message').slice(0, MAX_CHAT_TEXT_LENGTH),
    iconType: 'initials',
    iconValue: getInitials(sender),
    tier: 'muted',
    ...(badge && { badge }),
    navigateTo: { screen: 'Conversation', params: { ...threadOf(payload), ...(chartId && { chartId }) } },
  };
}

function reaction(payload: NotificationPayload): ToastContent {
  const sender = payload.senderName || 'Someone';
  return {
    title: `${sender} reacted`,
    body: `${payload.emoji ?? '👍'} to your message`,
    iconType: 'initials',
    iconValue: getInitials(sender),
    tier: 'muted',
    navigateTo: { screen: 'Conversation', params: threadOf(payload) },
  };
}

function threadOf({ threadId = '', threadName = '', threadType = 'channel' }: NotificationPayload) {
  return { threadId, threadName, threadType };
}

function sms(payload: NotificationPayload, iconValue: string, title: string, textless: string): ToastContent {
  const { type = '', channelTag = '', fromNumber = '', messageText } = payload;
  return {
    title,
    body: (messageText || textless).slice(0, MAX_TEXT_LENGTH),
    iconType: 'emoji',
    iconValue,
    tier: TYPE_TO_TIER[type] ?? 'muted',
    ...(channelTag && { badge: `#${channelTag.toUpperCase()}` }),
    navigateTo: { screen: 'SmsThread', params: { channelTag, phoneNumber: fromNumber } },
  };
}
