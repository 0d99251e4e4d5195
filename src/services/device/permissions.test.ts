import * as Audio from 'expo-audio';
import * as ImagePicker from 'expo-image-picker';
import * as Location from 'expo-location';
import * as Notifications from 'expo-notifications';

import { readPermissions } from './permissions';

jest.mock('expo-audio', () => ({ getRecordingPermissionsAsync: jest.fn() }));
jest.mock('expo-image-picker', () => ({
  getCameraPermissionsAsync: jest.fn(),
  getMediaLibraryPermissionsAsync: jest.fn(),
}));
jest.mock('expo-location', () => ({
  getForegroundPermissionsAsync: jest.fn(),
  getBackgroundPermissionsAsync: jest.fn(),
}));
jest.mock('expo-notifications', () => ({ getPermissionsAsync: jest.fn() }));

const answer = (status: string, canAskAgain = true) => ({ status, canAskAgain }) as never;

beforeEach(() => {
  jest.mocked(Audio.getRecordingPermissionsAsync).mockResolvedValue(answer('granted'));
  jest.mocked(ImagePicker.getCameraPermissionsAsync).mockResolvedValue(answer('denied'));
  jest.mocked(ImagePicker.getMediaLibraryPermissionsAsync).mockResolvedValue(answer('granted'));
  jest.mocked(Location.getForegroundPermissionsAsync).mockResolvedValue(answer('granted'));
  jest.mocked(Location.getBackgroundPermissionsAsync).mockResolvedValue(answer('undetermined'));
  jest.mocked(Notifications.getPermissionsAsync).mockResolvedValue(answer('granted'));
});

test('what the phone refuses to tell hides none of the others', async () => {
  jest.mocked(Location.getBackgroundPermissionsAsync).mockRejectedValue(new Error('Not in the manifest'));
  jest.mocked(Notifications.getPermissionsAsync).mockImplementation(() => {
    throw new Error('Not in Expo Go');
  });
  expect(await readPermissions()).toEqual({
    notifications: 'undetermined',
    location: 'granted',
    locationBackground: 'undetermined',
    camera: 'denied',
    microphone: 'granted',
    photoLibrary: 'granted',
  });
});

test.each([
  { status: 'denied', canAskAgain: true, state: 'undetermined' },
  { status: 'denied', canAskAgain: false, state: 'denied' },
  { status: 'granted', canAskAgain: true, state: 'granted' },
])('notifications that are $status read as $state when asking is possible: $canAskAgain', async (row) => {
  jest.mocked(Notifications.getPermissionsAsync).mockResolvedValue(answer(row.status, row.canAskAgain));
  expect((await readPermissions()).notifications).toBe(row.state);
});
