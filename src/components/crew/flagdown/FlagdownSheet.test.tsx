import { screen } from '@testing-library/react-native';
import * as Location from 'expo-location';

import type { LegacyUserId } from '@/lib/ids';
import { renderInApp } from '@/testing/render';

import { FlagdownSheet } from './FlagdownSheet';

jest.mock('expo-location');

const UNIT = { kind: 'field', unitBubbleId: 'm1', unitIdSearchable: 'M1', eventId: 'e1' } as const;
const ignore = () => {};

test('an approximate position is told, and holds up no flag-down', async () => {
  const permission = {
    granted: true,
    android: { accuracy: 'coarse' },
  } as Location.LocationPermissionResponse;
  jest.mocked(Location.getForegroundPermissionsAsync).mockResolvedValue(permission);
  const coords = { latitude: 40, longitude: -74 };
  jest.mocked(Location.getCurrentPositionAsync).mockResolvedValue({ coords } as Location.LocationObject);
  await renderInApp(
    <FlagdownSheet
      visible
      context={UNIT}
      userId={'maya' as LegacyUserId}
      userInitials="MT"
      onClose={ignore}
      onSuccess={ignore}
    />,
  );
  await screen.findByText(/only approximate/);
  expect(screen.getByRole('button', { name: 'Confirm Flag Down' })).toBeEnabled();
  expect(Location.requestForegroundPermissionsAsync).not.toHaveBeenCalled();
});
