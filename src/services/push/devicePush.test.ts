import { Platform } from 'react-native';

import {
  clearOldNotices,
  registerForPushNotifications,
  showNotice,
  showUnreadOnIcon,
  takeOpeningNotification,
} from './devicePush';

jest.mock('expo-device', () => ({ isDevice: true }));
let mockGranted = true;
let mockTapped = '';
const mockCalls: string[] = [];
let mockReadNotices: () => Promise<object[]>;
const mockCall = (name: string, answer?: unknown) => async (id?: unknown) => {
  mockCalls.push(typeof id === 'string' || typeof id === 'number' ? `${name} ${id}` : name);
  return answer;
};
jest.mock('expo-notifications', () => ({
  AndroidImportance: {},
  getPermissionsAsync: async () => ({ granted: mockGranted }),
  requestPermissionsAsync: mockCall('question', { granted: false }),
  setNotificationChannelAsync: mockCall('channel'),
  getExpoPushTokenAsync: mockCall('token', { data: 'ExponentPushToken[1]' }),
  scheduleNotificationAsync: mockCall('notice'),
  setBadgeCountAsync: mockCall('unread'),
  getPresentedNotificationsAsync: () => mockReadNotices(),
  dismissNotificationAsync: mockCall('clear'),
  getLastNotificationResponse: () => ({
    notification: { request: { identifier: mockTapped, content: { title: mockTapped } } },
  }),
  clearLastNotificationResponse() {},
}));

test('channels are there before anything can come for them, and nobody is asked at any time', async () => {
  jest.replaceProperty(Platform, 'OS', 'android');
  const channels = ['chat', 'sms', 'general', 'shifts', 'ops', 'dispatch'].map((id) => `channel ${id}`);
  expect(await registerForPushNotifications({ mayAsk: true })).toBe('ExponentPushToken[1]');
  expect(mockCalls.splice(0)).toEqual([...channels, 'token']);
  await showNotice({ title: "You're on site", body: '', data: {} });
  expect(mockCalls.splice(0)).toEqual([...channels, 'notice']);

  mockGranted = false;
  for (const mayAsk of [true, false]) expect(await registerForPushNotifications({ mayAsk })).toBeNull();
  expect(mockCalls).toEqual([...channels, 'question', ...channels]);
});

test('a push opens the app once, also when Android restarts the app with an old tap', async () => {
  const tap = (id: string) => {
    mockTapped = id;
    return takeOpeningNotification();
  };
  expect(await tap('Consult A')).toMatchObject({ title: 'Consult A' });
  expect(await tap('Consult A')).toBeNull();
  expect(await tap('Consult B')).toMatchObject({ title: 'Consult B' });
  expect(await tap('Consult A')).toBeNull();
});

test('the latest notices stay, of calls and of all else, and the icon has its number even if that fails', async () => {
  const notice = (date: number, title: string) => ({
    date,
    request: { identifier: `${title} ${date}`, content: { title }, trigger: null },
  });
  // Android lists them in any order.
  const calls = [3, 6, 1, 7, 4, 2, 5].map((date) =>
    notice(date, date % 2 ? 'INCIDENT ASSIGNED' : 'Physician consult'),
  );
  const messages = [...Array(12).keys()].map((index) => notice(10 + ((index * 5) % 12), 'Owen Reid'));
  mockReadNotices = async () => [...messages, ...calls];
  mockCalls.length = 0;
  await showUnreadOnIcon(17);
  expect(mockCalls.splice(0)).toEqual([
    'unread 17',
    'clear Physician consult 2',
    'clear INCIDENT ASSIGNED 1',
    'clear Owen Reid 11',
    'clear Owen Reid 10',
  ]);

  jest.spyOn(console, 'warn').mockImplementation();
  mockReadNotices = () => Promise.reject(new Error('No list'));
  await showUnreadOnIcon(3);
  jest.useFakeTimers();
  mockReadNotices = () => new Promise(() => {});
  const cleared = clearOldNotices();
  await jest.advanceTimersByTimeAsync(2_000);
  await cleared;
  jest.useRealTimers();
  expect(mockCalls).toEqual(['unread 3']);
});
