import * as Location from 'expo-location';

import { showAlert } from '../alert';

import { askToTrack } from './positionUpdates';

jest.mock('expo-location');
jest.mock('../alert');

const location = jest.mocked(Location);
const answer = (granted: boolean, canAskAgain = true) =>
  ({ granted, canAskAgain }) as Location.PermissionResponse as Location.LocationPermissionResponse;

test.each([
  { before: answer(false), agrees: true, explained: 1, asked: 1, result: true },
  { before: answer(false), agrees: false, explained: 1, asked: 0, result: false },
  { before: answer(false), agrees: true, isExplained: true, explained: 0, asked: 1, result: true },
  { before: answer(true), agrees: true, explained: 0, asked: 0, result: true },
])('what the position is for is told before the system asks: %j', async (row) => {
  jest.resetAllMocks();
  const order: string[] = [];
  location.requestForegroundPermissionsAsync.mockResolvedValue(answer(true));
  location.getBackgroundPermissionsAsync.mockResolvedValue(row.before);
  location.hasServicesEnabledAsync.mockResolvedValue(true);
  location.requestBackgroundPermissionsAsync.mockImplementation(async () => {
    order.push('asked');
    return answer(true);
  });
  jest.mocked(showAlert).mockImplementation((_title, message, buttons) => {
    expect(message).toContain('even when the app is closed or not in use');
    order.push('explained');
    buttons!.find(({ text }) => text === (row.agrees ? 'Continue' : 'Not now'))!.onPress!();
  });
  expect(await askToTrack({ isExplained: row.isExplained })).toBe(row.result);
  expect(order).toEqual([...Array(row.explained).fill('explained'), ...Array(row.asked).fill('asked')]);
});
