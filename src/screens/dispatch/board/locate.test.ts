import * as Location from 'expo-location';

import { waitingAlerts } from '@/services/alertQueue';

import { locate } from './locate';

jest.mock('expo-location');

test('a place that crews are sent to takes no approximate position', async () => {
  const allow = (accuracy: 'fine' | 'coarse') =>
    jest
      .mocked(Location.requestForegroundPermissionsAsync)
      .mockResolvedValue({ granted: true, android: { accuracy } } as Location.LocationPermissionResponse);
  const coords = { latitude: 40, longitude: -74 };
  jest.mocked(Location.getCurrentPositionAsync).mockResolvedValue({ coords } as Location.LocationObject);
  allow('coarse');
  expect(await locate()).toBeNull();
  expect(waitingAlerts()).toMatchObject([{ title: 'Precise location needed' }]);
  allow('fine');
  expect(await locate()).toEqual(coords);
});
