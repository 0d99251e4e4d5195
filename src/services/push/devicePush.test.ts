import { Platform } from 'react-native';

import { registerForPushNotifications, showNotice, takeOpeningNotification } from './devicePush';

jest.mock('expo-device', () => ({ isDevice: true }));
let mockGranted = true;
let mockTapped = '';
const mockCalls: string[] = [];
const mockCall = (name: string, answer?: unknown) => async (id?: unknown) => {
  mockCalls.push(typeof id === 'string' ? `${name} ${id}` : name);
  return answer;
};
jest.mock('expo-notifications', () => ({
  AndroidImportance: {},
  getPermissionsAsync: async () => ({ granted: mockGranted }),
  requestPermissionsAsync: mockCall('question', { granted: false }),
  setNotificationChannelAsync: mockCall('channel'),
  getExpoPushTokenAsync: mockCall('token', { data: 'ExponentPushToken[1]' }),
  scheduleNotificationAsync: mockCall('notice'),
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
