import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { LocationService } from '@/services/location/LocationService';
import { renderInApp } from '@/testing/render';

import { CrewGPSBanner, isUnseenByDispatch } from './CrewGPSBanner';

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

test('starts tracking, or leads to the settings where that is refused', async () => {
  const start = jest.spyOn(LocationService.getInstance(), 'startTracking').mockResolvedValue(false);
  await renderInApp(<CrewGPSBanner />);
  fireEvent.press(screen.getByRole('button', { name: 'Enable GPS →' }));
  await screen.findByRole('button', { name: 'Open Settings' });
  expect(start).toHaveBeenCalledWith('u1', 's1');
  screen.unmount();

  start.mockResolvedValue(true);
  await renderInApp(<CrewGPSBanner />);
  fireEvent.press(screen.getByRole('button', { name: 'Enable GPS →' }));
  await waitFor(() => expect(screen.queryByRole('button')).not.toBeOnTheScreen());
});
