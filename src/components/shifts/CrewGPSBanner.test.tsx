import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { findHindrance } from '@/services/location/positionUpdates';
import { LocationService } from '@/services/location/LocationService';
import { renderInApp } from '@/testing/render';

import { CrewGPSBanner, isUnseenByDispatch } from './CrewGPSBanner';

jest.mock('@/services/location/positionUpdates');
jest.mock('@/contexts/session/AuthProvider', () => ({ useAuth: () => ({ user: { userId: 'u1' } }) }));
jest.mock('@/contexts/shifts/ShiftProvider', () => ({
  useShift: () => ({ activeShift: { shiftId: 's1' } }),
}));

test('dispatch misses only crews that are at work on a unit in service', () => {
  const unseen = { isCheckedIn: true, isTracking: false, unitStatus: 'Available', showReadyUp: false };
  expect(isUnseenByDispatch(unseen)).toBe(true);
  for (const unitStatus of ['Start of Shift', 'OOS - Meal Break', null]) {
    expect(isUnseenByDispatch({ ...unseen, unitStatus })).toBe(false);
  }
  expect(isUnseenByDispatch({ ...unseen, isTracking: true })).toBe(false);
  expect(isUnseenByDispatch({ ...unseen, isCheckedIn: false })).toBe(false);
  expect(isUnseenByDispatch({ ...unseen, showReadyUp: true })).toBe(false);
});

test.each([
  ['not always', '"Allow all the time"', 'Open Settings'],
  ['approximate', '"Use precise location"', 'Open Settings'],
  ['switched off', "your phone's location turned on", 'Enable GPS →'],
] as const)('starts tracking, or tells what it needs: %s', async (hindrance, needed, button) => {
  const start = jest.spyOn(LocationService.getInstance(), 'startTracking').mockResolvedValue(false);
  jest.mocked(findHindrance).mockResolvedValue(hindrance);
  await renderInApp(<CrewGPSBanner />);
  fireEvent.press(screen.getByRole('button', { name: 'Enable GPS →' }));
  await screen.findByText(`GPS needs ${needed} to track your unit.`);
  expect(screen.getByRole('button', { name: button })).toBeEnabled();
  expect(start).toHaveBeenCalledWith('u1', 's1');
  screen.unmount();

  start.mockResolvedValue(true);
  await renderInApp(<CrewGPSBanner />);
  fireEvent.press(screen.getByRole('button', { name: 'Enable GPS →' }));
  await waitFor(() => expect(screen.queryByRole('button')).not.toBeOnTheScreen());
});
