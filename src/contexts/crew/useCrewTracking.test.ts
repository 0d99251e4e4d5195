/*
 * Checks that the tracking hook asks for tracking once when it mounts and once more when the app
 * regains focus, with the location service's methods replaced by spies.
 */
import { renderHook } from '@testing-library/react-native';
import { AppState } from 'react-native';

import type { LegacyUserId } from '@/lib/ids';
import { LocationService } from '@/services/location/LocationService';

import { useCrewTracking } from './useCrewTracking';

test("a crew that switches the phone's location off or on over the open app is looked at again", async () => {
  const ensure = jest.spyOn(LocationService.getInstance(), 'ensureTracking').mockResolvedValue(true);
  jest.spyOn(LocationService.getInstance(), 'recoverIfNeeded').mockResolvedValue();
  const member = { userId: 'maya' as LegacyUserId, shiftId: 's1' } as Parameters<typeof useCrewTracking>[0];
  renderHook(() => useCrewTracking(member, 'Available'));
  expect(ensure).toHaveBeenCalledTimes(1);
  const focus = jest.mocked(AppState.addEventListener).mock.calls.filter(([event]) => event === 'focus');
  focus.forEach(([, tell]) => tell('active'));
  // The second request runs only after recoverIfNeeded has resolved, so a microtask must pass
  // before the count is checked.
  await Promise.resolve();
  expect(ensure).toHaveBeenCalledTimes(2);
});
