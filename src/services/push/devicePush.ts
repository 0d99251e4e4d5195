import { isDevice } from 'expo-device';
import type { Notification, NotificationChannelInput, NotificationResponse } from 'expo-notifications';
import { Platform } from 'react-native';

import { messageOf } from '@/lib/text/errorText';
import { payloadOf, type PushMessage } from '@/lib/notifications/notificationPayload';
import { withTimeLimit } from '@/lib/time/timeLimit';

import { readStoredJson, storeJson } from '../storedJson';

import { presentationOf } from './foregroundPresentation';

type Notifications = typeof import('expo-notifications');

type Channel = Omit<NotificationChannelInput, 'importance'> & { importance: 'MAX' | 'HIGH' };

const BUZZ = [0, 250, 250, 250];

/** Android's notification channels. Each push from the back end names one by its id. */
const CHANNELS: Record<string, Channel> = {
  chat: {
    name: 'Chat Messages',
    importance: 'MAX',
    vibrationPattern: BUZZ,
    lightColor: '#C8102E',
  },
  sms: {
    name: 'SMS Alerts',
    description: 'Inbound SMS messages from external contacts',
    importance: 'MAX',
    vibrationPattern: BUZZ,
    lightColor: '#2659D2',
  },
  general: {
    name: 'General Notifications',
    description: 'Shift reminders, certifications, announcements, and more',
    importance: 'HIGH',
    vibrationPattern: BUZZ,
    lightColor: '#3ECF8E',
  },
  shifts: {
    name: 'Shift Notifications',
    description: 'New shift postings, bid approvals, and assignment updates',
    importance: 'HIGH',
    vibrationPattern: BUZZ,
    lightColor: '#2659D2',
  },
  ops: {
    name: 'Ops Tasks',
    description: 'Operations task queue updates and assignments',
    importance: 'MAX',
    vibrationPattern: BUZZ,
    lightColor: '#3B82F6',
  },
  dispatch: {
    name: 'Dispatch Alerts',
    description: 'Incident assignments and dispatch notifications',
    importance: 'MAX',
    vibrationPattern: [0, 400, 200, 400, 200, 400],
    lightColor: '#C22026',
    sound: 'dispatch_alert.wav',
  },
};

/** Android drops all further notices of an app that shows 50 of them, on some older phones 25. */
const MOST_CALL_NOTICES = 5;
const MOST_OTHER_NOTICES = 10;
const CLEARED_WITHIN_MS = 2_000;

/**
 * The titles of all pushes for the channel `dispatch`. What comes while the app isn't in front is shown by Firebase, and of
 * such a notice the phone tells the app only the texts.
 */
const CALL_TITLES = ['INCIDENT ASSIGNED', 'Physician consult'];

/** The phone's storage has the ids of the last notifications that have opened the app. */
const FOLLOWED_KEY = 'sentrova_followed_notifications';
const MOST_FOLLOWED = 20;

/** Loads the module only when it is needed, so that the first screen shows sooner. */
const load = (): Promise<Notifications> => import('expo-notifications');

const ADDRESS_LIMIT_MS = 30_000;

/** This phone's address for pushes, or null when it can't or may not get any. Never throws. */
export async function registerForPushNotifications({ mayAsk }: { mayAsk: boolean }): Promise<string | null> {
  if (!isDevice) {
    console.log('[Push] Push notifications require a physical device');
    return null;
  }
  try {
    const notifications = await load();
    await createChannels(notifications);
    const { granted } = await notifications.getPermissionsAsync();
    if (!granted && !(mayAsk && (await notifications.requestPermissionsAsync()).granted)) {
      console.log('[Push] Permission not granted');
      return null;
    }
    // Android sets no limit of its own, and each later try waits for this one.
    return (await withTimeLimit(notifications.getExpoPushTokenAsync(), ADDRESS_LIMIT_MS, 'Push address'))
      .data;
  } catch (error) {
    console.error('[Push] Registration error:', messageOf(error));
    return null;
  }
}

/** Nothing to end: a phone's pushes come through the system, and only while the server has its address. */
export function stopReceiving(): void {}

/**
 * Creates Android's notification channels. A push for a channel that is missing lands under "Miscellaneous", without its
 * sound.
 */
async function createChannels(notifications: Notifications): Promise<void> {
  if (Platform.OS !== 'android') return;
  await Promise.all(
    Object.entries(CHANNELS).map(([id, { importance, ...channel }]) =>
      notifications.setNotificationChannelAsync(id, {
        ...channel,
        importance: notifications.AndroidImportance[importance],
      }),
    ),
  );
}

export interface Subscription {
  remove(): void;
}

/** Has the system ask the app, from now on, how to present what arrives while the app is in front. */
export async function presentInForeground(): Promise<void> {
  const notifications = await load();
  notifications.setNotificationHandler({
    handleNotification: async (notification) => presentationOf(messageIn(notification).data),
  });
}

/** Calls the listener for every notification that arrives while the app is in front, however it is presented. */
export function addNotificationReceivedListener(listener: (message: PushMessage) => void): Subscription {
  return listen((notifications) =>
    notifications.addNotificationReceivedListener((notification) => listener(messageIn(notification))),
  );
}

/** Calls the listener for every notification that the user taps while the app runs. */
export function addNotificationResponseListener(listener: (message: PushMessage) => void): Subscription {
  return listen((notifications) =>
    notifications.addNotificationResponseReceivedListener(async (response) => {
      const message = await takeTapped(notifications, response);
      if (message) listener(message);
    }),
  );
}

/** The notification whose tap started the app. It is handed out once. */
export async function takeOpeningNotification(): Promise<PushMessage | null> {
  const notifications = await load();
  const response = notifications.getLastNotificationResponse();
  return response && takeTapped(notifications, response);
}

/**
 * Null if the notification has opened the app before. When Android has ended the app, it restarts it with the tap that first
 * opened it, even if the user has now tapped another notification (expo 49117, 49254).
 */
async function takeTapped(
  notifications: Notifications,
  { notification }: NotificationResponse,
): Promise<PushMessage | null> {
  notifications.clearLastNotificationResponse();
  const { identifier } = notification.request;
  const followed = (await readStoredJson<string[]>(FOLLOWED_KEY)) ?? [];
  if (followed.includes(identifier)) return null;
  await storeJson(FOLLOWED_KEY, [identifier, ...followed].slice(0, MOST_FOLLOWED));
  return messageIn(notification);
}

/** Shows a notification that the app has made itself. */
export async function showNotice({ title, body, data }: PushMessage): Promise<void> {
  const notifications = await load();
  await createChannels(notifications);
  await notifications.scheduleNotificationAsync({
    content: { title, body, data, sound: true },
    trigger: { channelId: 'shifts' },
  });
}

/** The number on the app's icon. With 0 the phone also takes away the notices that it still shows. */
export async function showUnreadOnIcon(count: number): Promise<void> {
  await (await load()).setBadgeCountAsync(count);
  await clearOldNotices();
}

/** Takes away old notices, so that the next call shows and rings. Never throws. */
export async function clearOldNotices(): Promise<void> {
  try {
    await withTimeLimit(keepLatestNotices(), CLEARED_WITHIN_MS, 'Old notices');
  } catch (error) {
    console.warn('[Push] Old notices stay:', messageOf(error));
  }
}

async function keepLatestNotices(): Promise<void> {
  const notifications = await load();
  const shown = await notifications.getPresentedNotificationsAsync();
  const newestFirst = [...shown].sort((one, other) => other.date - one.date);
  const isOfCall = ({ request }: Notification) => CALL_TITLES.includes(request.content.title ?? '');
  const old = [
    ...newestFirst.filter(isOfCall).slice(MOST_CALL_NOTICES),
    ...newestFirst.filter((notice) => !isOfCall(notice)).slice(MOST_OTHER_NOTICES),
  ];
  await Promise.all(old.map(({ request }) => notifications.dismissNotificationAsync(request.identifier)));
}

function listen(attach: (notifications: Notifications) => Subscription): Subscription {
  let isWanted = true;
  let subscription: Subscription | undefined;
  load()
    .then((notifications) => {
      if (isWanted) subscription = attach(notifications);
    })
    .catch((error) => console.error('[App] Notification listener setup failed:', messageOf(error)));
  return {
    remove() {
      isWanted = false;
      subscription?.remove();
    },
  };
}

function messageIn({ request: { content } }: Notification): PushMessage {
  return { title: content.title ?? '', body: content.body ?? '', data: payloadOf(content.data) };
}
