import { screen } from '@testing-library/react-native';
import Constants from 'expo-constants';
import { Platform } from 'react-native';
import * as maps from 'react-native-maps';

import { renderInApp } from '../../testing/render';
import { DestinationMap } from './DestinationMap';

const { camera } = maps as unknown as typeof import('../../testing/__mocks__/react-native-maps');

test.each([true, false])('an Android app draws a map only with a key for it: %s', async (hasGoogleMaps) => {
  jest.replaceProperty(Platform, 'OS', 'android');
  jest.replaceProperty(Constants, 'expoConfig', { name: '', slug: '', extra: { hasGoogleMaps } });
  camera.animateToRegion.mockClear();
  await renderInApp(
    <DestinationMap destination={{ lat: 40.7, lng: -74 }} ownPosition={null} pinColor="#1A7C3E" />,
  );
  expect(camera.animateToRegion).toHaveBeenCalledTimes(hasGoogleMaps ? 1 : 0);
  expect(screen.queryAllByText('Open map')).toHaveLength(hasGoogleMaps ? 0 : 1);
});
