/*
 * Runs the flag-down sheet inside a real stack navigator, while location, the report to the server
 * and alerts are mocked. Before each test the sheet is opened and its position awaited, so every
 * test begins at the confirm step. The tests follow an approximate position, the id that a
 * repeated report carries, and an alert that comes after the user has moved on.
 */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { createNavigationContainerRef, NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import * as Location from 'expo-location';
import * as network from 'expo-network';
import { useState } from 'react';
import { Button } from 'react-native';

import { generateFlagdown } from '@/api/crew/flagdown';
import type { LegacyUserId } from '@/lib/ids';
import { showAlert } from '@/services/alert';
import { writeAs } from '@/services/unsent/drafts';
import { pressOnceThere as press } from '@/testing/press';
import { renderInApp } from '@/testing/render';

import { FlagdownSheet } from './FlagdownSheet';

jest.mock('expo-location');
jest.mock('@/api/crew/flagdown');
jest.mock('@/services/alert');
/** The server's answer to whether a report has arrived, after the answer to the report itself got lost. */
const mockHasArrived = jest.fn<Promise<{ data: boolean }>, []>();
// Only the data client is replaced, and the rest of the module stays real. The fake `rpc` ignores
// which function is called, so every such call gets the answer of `mockHasArrived`.
jest.mock('@/services/supabaseData', () => ({
  ...jest.requireActual<object>('@/services/supabaseData'),
  // Jest lifts this factory above the constant that it uses. That works because the mock is looked
  // up only when a call is made, and because its name starts with "mock".
  getDataClient: () => ({ rpc: () => ({ throwOnError: () => mockHasArrived() }) }),
}));

/**
 * The cast makes `setNetwork` visible, which the mock has in addition to what the real module
 * exports.
 */
const { setNetwork } = network as unknown as typeof import('@/testing/__mocks__/expo-network');

const UNIT = { kind: 'field', unitBubbleId: 'm1', unitIdSearchable: 'M1', eventId: 'e1' } as const;
const ignore = () => {};
const Stack = createNativeStackNavigator();
/**
 * Lets a test change the screen from outside the rendered tree.
 */
const navigation = createNavigationContainerRef<{ Home: undefined; Charts: undefined }>();

/**
 * Owns `isOpen` as the real parent does, so a test can cancel the sheet and open it again.
 */
function Crew() {
  const [isOpen, setOpen] = useState(false);
  return (
    <>
      <Button title="Flag Down" onPress={() => setOpen(true)} />
      <FlagdownSheet
        visible={isOpen}
        context={UNIT}
        userId={'maya' as LegacyUserId}
        userInitials="MT"
        onClose={() => setOpen(false)}
        onSuccess={ignore}
      />
    </>
  );
}

/** Opens the sheet and waits for the position, without which a report can't be confirmed. */
async function openSheet() {
  await press('Flag Down');
  await waitFor(() => expect(screen.getByRole('button', { name: 'Confirm Flag Down' })).toBeEnabled());
}

beforeEach(async () => {
  // Storage would otherwise carry what one test has kept into the next.
  await AsyncStorage.clear();
  // Permission is granted, but only for a coarse position, so all tests here run with an
  // approximate one.
  const permission = {
    granted: true,
    android: { accuracy: 'coarse' },
  } as Location.LocationPermissionResponse;
  jest.mocked(Location.getForegroundPermissionsAsync).mockResolvedValue(permission);
  const coords = { latitude: 40, longitude: -74 };
  jest.mocked(Location.getCurrentPositionAsync).mockResolvedValue({ coords } as Location.LocationObject);
  await renderInApp(
    <NavigationContainer ref={navigation}>
      <Stack.Navigator>
        <Stack.Screen name="Home" component={Crew} />
        <Stack.Screen name="Charts">{() => null}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>,
  );
  await openSheet();
});

test('an approximate position is told, and holds up no flag-down', async () => {
  await screen.findByText(/only approximate/);
  expect(screen.getByRole('button', { name: 'Confirm Flag Down' })).toBeEnabled();
  // Permission was there from the start, so nobody may be asked for it again.
  expect(Location.requestForegroundPermissionsAsync).not.toHaveBeenCalled();
});

test('a patient who is reported anew after a lost answer is the same one, unless the crew says otherwise', async () => {
  // The same id as the `userId` that `Crew` gives to the sheet.
  writeAs('maya' as never);
  // Without a network, a report isn't sent again automatically.
  setNetwork(false);
  const reports = jest.mocked(generateFlagdown).mockRejectedValue(new TypeError('Network request failed'));
  // The ids of all reports so far, in the order in which they were sent.
  const ids = () => reports.mock.calls.map(([{ id }]) => id);
  // Waits for one more request, and then for the button to get its label back. While sending, the
  // button carries the label of the phase, so the next press wouldn't find it.
  const report = async () => {
    const before = ids().length;
    await press('Create Incident');
    await waitFor(() => expect(ids()).toHaveLength(before + 1));
    await waitFor(() => expect(screen.getByRole('button', { name: 'Create Incident' })).toBeEnabled());
  };
  // The server hasn't got the report, so the same entry may be sent once more.
  mockHasArrived.mockResolvedValue({ data: false });
  await press('Confirm Flag Down');
  await report();
  await press('Cancel');
  await openSheet();
  await press('Confirm Flag Down');
  await report();
  // Cancel and reopening have mounted a new form, yet the entry is unchanged and keeps its id.
  // With a new id, the same patient would count as two.
  expect(ids()[1]).toBe(ids()[0]);

  // A change of how the crew reaches the patient must not get lost. It is sent as a report of its own, or the crew reads why
  // not.
  fireEvent.press(screen.getByRole('radio', { name: /^Already with patient/ }));
  await report();
  expect(ids()[2]).not.toBe(ids()[1]);
  // Now the earlier report did arrive. The changed one isn't sent: the crew is told about the
  // earlier entry instead, and the number of requests stays at three.
  mockHasArrived.mockResolvedValue({ data: true });
  fireEvent.press(screen.getByRole('radio', { name: /^Being escorted/ }));
  await press('Create Incident');
  await waitFor(() => expect(jest.mocked(showAlert).mock.lastCall?.[0]).toBe('Earlier entry saved'));
  expect(ids()).toHaveLength(3);
});

test('that no unit is on the call reaches whoever has gone on to another screen', async () => {
  // Holds the answer back until the test calls `arrive`, which is set only once the request has
  // been made. The test therefore waits for it before it changes the screen.
  let arrive!: (call: object) => void;
  jest.mocked(generateFlagdown).mockImplementation(() => new Promise((done) => (arrive = done as never)));
  await press('Confirm Flag Down');
  await press('Create Incident');
  await waitFor(() => expect(arrive).toBeDefined());
  // The new screen goes on top of Home, which stays mounted underneath, so the pending report can
  // still finish.
  act(() => navigation.navigate('Charts'));
  // "Pending" is the status that brings up the alert. With any other, the sheet would close
  // without a word.
  await act(async () => arrive({ incidentNum: 7, status: 'Pending' }));
  await waitFor(() =>
    expect(showAlert).toHaveBeenCalledWith(
      'Patient reported',
      expect.stringContaining('#7 is with dispatch'),
    ),
  );
});
