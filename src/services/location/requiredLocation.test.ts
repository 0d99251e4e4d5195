import * as Location from 'expo-location';

import { showAlert } from '../alert';

import { actionsUnderWay, getRequiredLocation } from './requiredLocation';

jest.mock('expo-location');
jest.mock('../alert');
let mockAsker = {};
jest.mock('../supabaseData', () => ({ whoAsks: () => mockAsker }));

const location = jest.mocked(Location);
const permission = (granted: boolean) => ({ granted }) as Location.LocationPermissionResponse;
const fixAt = (latitude: number) =>
  ({ coords: { latitude, longitude: -74, accuracy: 12 } }) as Location.LocationObject;

beforeEach(() => {
  jest.resetAllMocks();
  location.getForegroundPermissionsAsync.mockResolvedValue(permission(true));
});

test('with permission there is a fix and no question', async () => {
  location.getCurrentPositionAsync.mockResolvedValue(fixAt(40));
  expect(await getRequiredLocation('check in')).toEqual({ latitude: 40, longitude: -74, accuracy: 12 });
  expect(location.requestForegroundPermissionsAsync).not.toHaveBeenCalled();
  expect(showAlert).not.toHaveBeenCalled();
});

test('who refuses is shown the way to the settings', async () => {
  location.getForegroundPermissionsAsync.mockResolvedValue(permission(false));
  location.requestForegroundPermissionsAsync.mockResolvedValue(permission(false));
  expect(await getRequiredLocation('check out')).toBeNull();
  expect(showAlert).toHaveBeenCalledWith(
    'Location Required',
    'Location access is required to check out. Please enable location services in your device settings.',
    [{ text: 'Cancel', style: 'cancel' }, expect.objectContaining({ text: 'Open Settings' })],
  );
});

test('a phone that finds no position within 15 seconds says so', async () => {
  jest.useFakeTimers();
  location.getCurrentPositionAsync.mockReturnValue(new Promise(() => {}));
  const fix = getRequiredLocation('check in');
  await jest.advanceTimersByTimeAsync(14_999);
  expect(showAlert).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(1);
  expect(await fix).toBeNull();
  expect(showAlert).toHaveBeenCalledWith(
    'Location Unavailable',
    'Could not determine your location. Please ensure location services are enabled and try to check in again.',
  );
  jest.useRealTimers();
});

test.each([
  ['is found', async () => fixAt(40)],
  ['isn’t', () => Promise.reject(new Error('No signal'))],
])('a position that %s after a sign-out does nothing for the next person', async (_, end) => {
  let locate = () => {};
  const search = new Promise<void>((resolve) => (locate = resolve)).then(end);
  location.getCurrentPositionAsync.mockReturnValue(search);
  const answered = jest.fn();
  void getRequiredLocation('check out').then(answered);
  expect(actionsUnderWay()).toEqual(['check out']);
  mockAsker = {};
  expect(actionsUnderWay()).toEqual([]);
  locate();
  await new Promise((resolve) => setTimeout(resolve, 20));
  expect(answered).not.toHaveBeenCalled();
  expect(showAlert).not.toHaveBeenCalled();
});
