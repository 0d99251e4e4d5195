import { screen } from '@testing-library/react-native';
import { Platform } from 'react-native';
import * as maps from 'react-native-maps';

import { renderInApp } from '@/testing/render';

import { DestinationMap } from './DestinationMap';

const mockExtra = { hasGoogleMaps: false };
jest.mock('expo', () => ({ isRunningInExpoGo: () => false }));
jest.mock('expo-constants', () => ({
  __esModule: true,
  default: {
    get expoConfig() {
      return { extra: mockExtra };
    },
  },
}));
const { camera } = maps as unknown as typeof import('@/testing/__mocks__/react-native-maps');

test.each([true, false])('an Android app draws a map only with a key for it: %s', async (hasKey) => {
  jest.replaceProperty(Platform, 'OS', 'android');
  mockExtra.hasGoogleMaps = hasKey;
  camera.animateToRegion.mockClear();
  await renderInApp(
    <DestinationMap destination={{ lat: 40.7, lng: -74 }} ownPosition={null} pinColor="#1A7C3E" />,
  );
  expect(camera.animateToRegion).toHaveBeenCalledTimes(hasKey ? 1 : 0);
  expect(screen.queryAllByText('Open map')).toHaveLength(hasKey ? 0 : 1);
});
