/** @jest-environment ./src/testing/withBackend.ts */
import { NavigationContainer } from '@react-navigation/native';
import { createNativeStackNavigator } from '@react-navigation/native-stack';
import { act, renderHook, waitFor } from '@testing-library/react-native';
import type { ReactNode } from 'react';

import { cacheEventLocations } from '@/api/dispatch/eventLocations';
import { backend, signIn } from '@/testing/backend';

import { useEventLocations } from './useEventLocations';

const EVENT = 'fair';
const Stack = createNativeStackNavigator();

/**
 * Puts the hook inside a screen of a real navigator, so that navigation hooks below it find the
 * screen they depend on.
 */
function OnScreen({ children }: { children: ReactNode }) {
  return (
    <NavigationContainer>
      <Stack.Navigator>
        <Stack.Screen name="Map">{() => children}</Stack.Screen>
      </Stack.Navigator>
    </NavigationContainer>
  );
}

test('the map that the phone has kept shows until the server answers, and stays when it does not', async () => {
  const service = backend.serviceClient();
  await service.from('events').insert({ bubble_id: EVENT }).throwOnError();
  const gate = { event: EVENT, name: 'Gate 4', lat: 1, lng: 2, location_type: 'access' };
  await service.from('incident_locations').insert(gate).throwOnError();
  await signIn('dario@sentrova.test');
  // The kept copy differs from the server's row in its name, which tells the sources apart below.
  await cacheEventLocations(EVENT, [{ ...gate, name: 'Old gate' } as never], []);

  await backend.fault({ kind: 'refuse', path: 'cad_reference_locations' });
  const { result, unmount } = renderHook(() => useEventLocations(EVENT), { wrapper: OnScreen });
  const names = () => result.current.locations.map(({ name }) => name);
  // The hook prefers loaded data to the kept copy, so the old name can show only while no load has
  // succeeded.
  await waitFor(() => expect(names()).toEqual(['Old gate']));
  expect(result.current.loading).toBe(false);
  await waitFor(async () => {
    // A failed sync is swallowed here, so that waitFor tries again until the server's name shows.
    await act(() => result.current.sync().catch(() => {}));
    expect(names()).toEqual(['Gate 4']);
  });

  await backend.fault({ kind: 'refuse', path: 'incident_locations' });
  // This sync has to reject, yet leave the map alone and end the syncing state.
  await act(() => expect(result.current.sync()).rejects.toBeTruthy());
  expect(result.current.syncing).toBe(false);
  expect(names()).toEqual(['Gate 4']);
  unmount();
});
