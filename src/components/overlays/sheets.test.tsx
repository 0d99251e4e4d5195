/*
 * Checks the sheets from the outside: which links and map movements `NavigationSheet` causes, when
 * `BottomSheetModal` reports that it has gone, whether `SheetModal` keeps its content's state, and
 * how wide the margins of the column are. Alerts, device class and position are mocked, so each
 * test decides whether it runs on a tablet and where the user is.
 */
import { act, fireEvent, renderHook, screen, waitFor } from '@testing-library/react-native';
import { useState } from 'react';
import { Dimensions, Linking } from 'react-native';
import * as maps from 'react-native-maps';

import { showAlert } from '@/services/alert';
import { isTabletDevice } from '@/services/device/deviceClass';
import { getPositionIfAllowed } from '@/services/location/foregroundPosition';
import { renderInApp } from '@/testing/render';

import { BottomSheetModal } from './BottomSheetModal';
import { SheetModal } from './SheetModal';
import { useSheetColumnInset } from './sheetColumn';

import { NavigationSheet } from '../maps/NavigationSheet';

jest.mock('@/services/alert');
jest.mock('@/services/device/deviceClass');
jest.mock('@/services/location/foregroundPosition');

/**
 * The map is a mock too, and `camera` holds the functions that record how it was moved.
 */
const { camera } = maps as unknown as typeof import('@/testing/__mocks__/react-native-maps');
const arena = {
  visible: true,
  onClose: jest.fn(),
  label: 'SHIFT VENUE',
  title: 'Arena',
  location: { lat: -33.86789, lng: 151.20732 },
};

beforeEach(() => {
  jest.clearAllMocks();
  // `clearAllMocks` forgets calls but keeps implementations, so the position that one test sets up
  // has to be replaced here for the next.
  jest.mocked(getPositionIfAllowed).mockResolvedValue(null);
});

test('opens the way to a destination in the apps that its caller offers', async () => {
  const open = jest.spyOn(Linking, 'openURL').mockResolvedValue(true);
  // The two answers serve the two taps on Waze: first it can be opened, then the question itself
  // fails, which must end in the alert and not in an unhandled error.
  const canOpen = jest
    .spyOn(Linking, 'canOpenURL')
    .mockResolvedValueOnce(true)
    .mockRejectedValueOnce(new Error());
  await renderInApp(
    <NavigationSheet {...arena} distanceText="1.2 mi" apps={['waze', 'googleMaps', 'appleMaps']} />,
  );
  screen.getByText('1.2 mi · 33.8679° S, 151.2073° E');
  // Of the three apps named, Apple Maps gets no link here.
  expect(screen.getAllByRole('link')).toHaveLength(2);

  fireEvent.press(screen.getByText('Google Maps'));
  // The asynchronous `act` waits until `canOpenURL` has answered, because the link is opened only
  // after that.
  await act(async () => fireEvent.press(screen.getByText('Waze')));
  expect(open.mock.calls.flat()).toEqual([
    'https://www.google.com/maps/dir/?api=1&destination=-33.86789,151.20732',
    'https://waze.com/ul?ll=-33.86789,151.20732&navigate=yes',
  ]);

  await act(async () => fireEvent.press(screen.getByText('Waze')));
  // Both calls belong to Waze, so Google Maps is opened without asking first.
  expect(canOpen).toHaveBeenCalledTimes(2);
  expect(showAlert).toHaveBeenCalledWith('Waze not available', 'Please install Waze to use this option.');
  expect(open).toHaveBeenCalledTimes(2);
});

test('the map shows the destination, and the way to it at each showing once the position is known', async () => {
  // The first showing finds a position and the second finds none, so the second proves that the
  // position is asked for again and not remembered.
  const positions = [{ lat: -33.9, lng: 151.1 }, null];
  jest.mocked(getPositionIfAllowed).mockImplementation(async () => positions.shift()!);
  const { rerender } = await renderInApp(<NavigationSheet {...arena} />);
  await waitFor(() => expect(camera.fitToCoordinates).toHaveBeenCalledTimes(1));
  const place = { latitude: -33.86789, longitude: 151.20732 };
  expect(camera.fitToCoordinates.mock.lastCall[0]).toEqual([{ latitude: -33.9, longitude: 151.1 }, place]);

  rerender(<NavigationSheet {...arena} visible={false} />);
  camera.animateToRegion.mockClear();
  rerender(<NavigationSheet {...arena} />);
  // Lets the promise of the position settle before the camera is looked at.
  await act(async () => undefined);
  expect(camera.animateToRegion).toHaveBeenCalledWith(expect.objectContaining(place), 350);
  expect(camera.fitToCoordinates).toHaveBeenCalledTimes(1);
});

test('a sheet tells when it has gone, and only then', async () => {
  jest.useFakeTimers();
  const onDismiss = jest.fn();
  const sheet = (visible: boolean) => (
    <BottomSheetModal visible={visible} onClose={jest.fn()} onDismiss={onDismiss}>
      {null}
    </BottomSheetModal>
  );
  const { rerender } = await renderInApp(sheet(true));
  jest.runAllTimers();
  expect(onDismiss).not.toHaveBeenCalled();
  rerender(sheet(false));
  // Hiding only begins the exit; `onDismiss` comes once the timers have run.
  expect(onDismiss).not.toHaveBeenCalled();
  jest.runAllTimers();
  expect(onDismiss).toHaveBeenCalledTimes(1);
  jest.useRealTimers();
});

test('a sheet keeps what was typed into it when the browser is turned on its side', async () => {
  const begin = jest.fn();
  function Form() {
    // React calls the initializer once for each mount, so `begin` counts how often the form
    // started afresh and lost its state.
    useState(begin);
    return null;
  }
  const sheet = () => (
    <SheetModal visible onRequestClose={jest.fn()}>
      <Form />
    </SheetModal>
  );
  jest.mocked(isTabletDevice).mockReturnValue(false);
  const { rerender } = await renderInApp(sheet());
  // A browser turned on its side can change from phone to tablet. The sheet may change its looks,
  // but must keep the same `Form` mounted.
  jest.mocked(isTabletDevice).mockReturnValue(true);
  rerender(sheet());
  expect(begin).toHaveBeenCalledTimes(1);
});

// The margin is half of what 500 leaves free: (1024 - 500) / 2 = 262. At 480 that would be -10,
// which is held at 0, and a phone gets 0 at any width.
test.each([
  ['a tablet', true, 1024, 262],
  ['a tablet in a narrow window', true, 480, 0],
  ['a phone on its side', false, 844, 0],
])('on %s the column of sheets leaves its margins free', (_, isTablet, width, inset) => {
  jest.mocked(isTabletDevice).mockReturnValue(isTablet);
  const window = { width, height: 700, scale: 2, fontScale: 1 };
  Dimensions.set({ window, screen: window });
  expect(renderHook(useSheetColumnInset).result.current).toBe(inset);
});
