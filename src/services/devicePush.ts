import { isDevice } from 'expo-device';
import type { NotificationChannelInput } from 'expo-notifications';
import { Platform } from 'react-native';

import { messageOf } from '../lib/errorText';

type Channel = Omit<NotificationChannelInput, 'importance'> & { importance: 'MAX' | 'HIGH' };

const BUZZ = [0, 250, 250, 250];

/** The back end's pushes choose a channel by its id. */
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

/** This phone's address for pushes, or null when it can't or may not get any. Never fails. */
export async function registerForPushNotifications(): Promise<string | null> {
  if (!isDevice) {
    console.log('[Push] Push notifications require a physical device');
    return null;
  }
  try {
    // Not before it is needed: the first screen shows without it.
    const notifications = await import('expo-notifications');
    const { granted } = await notifications.getPermissionsAsync();
    if (!granted && !(await notifications.requestPermissionsAsync()).granted) {
      console.log('[Push] Permission not granted');
      return null;
    }
    const { data: token } = await notifications.getExpoPushTokenAsync();
    if (Platform.OS === 'android') await createChannels(notifications);
    return token;
  } catch (error) {
    console.error('[Push] Registration error:', messageOf(error));
    return null;
  }
}

async function createChannels(notifications: typeof import('expo-notifications')): Promise<void> {
  await Promise.all(
    Object.entries(CHANNELS).map(([id, { importance, ...channel }]) =>
      notifications.setNotificationChannelAsync(id, {
        ...channel,
        importance: notifications.AndroidImportance[importance],
      }),
    ),
  );
}
