/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { LocationService } from '@/services/location/LocationService';
import { showUnreadOnIcon } from '@/services/push/devicePush';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

jest.mock('@/services/push/devicePush', () => ({
  ...jest.requireActual('@/services/push/devicePush'),
  showUnreadOnIcon: jest.fn(async () => {}),
}));

test('an administrator finds a person, sees the app as them, and leaves by the banner', async () => {
  const { data: ada } = await backend
    .serviceClient()
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Ada')
    .single()
    .throwOnError();
  const [start, end] = [-1, 1].map((hours) => new Date(Date.now() + hours * 3_600_000).toISOString());
  const times = { clock_in: start, shift_start_date: start, shift_end_date: end };
  await backend
    .serviceClient()
    .from('shifts')
    .insert({ bubble_id: 'adas', provider: ada.bubble_user_id, status: 'In Progress', ...times })
    .throwOnError();
  const location = LocationService.getInstance();
  const [recover, stop] = [jest.spyOn(location, 'recoverIfNeeded'), jest.spyOn(location, 'stopTracking')];
  await openScreen('ada@sentrova.test', 'ImpersonateUser');
  await waitFor(() => expect(recover).toHaveBeenCalled());
  await waitFor(() => expect(showUnreadOnIcon).toHaveBeenCalled());
  stop.mockClear();
  jest.mocked(showUnreadOnIcon).mockClear();
  const field = await screen.findByLabelText('Search users...');
  fireEvent.changeText(field, 'nobody');
  await screen.findByText('No users found');
  fireEvent.changeText(field, 'maya');
  fireEvent.press(await screen.findByText('Maya Torres'));
  fireEvent.press(await screen.findByRole('button', { name: 'Impersonate' }));

  await screen.findByText('Viewing as Maya Torres (Level 2)');
  expect(screen.getAllByText('Dashboard')).toHaveLength(2);
  expect(showUnreadOnIcon).not.toHaveBeenCalled();
  fireEvent.press(screen.getByRole('button', { name: 'Exit impersonation' }));
  await waitFor(() => expect(screen.queryByText(/Viewing as/)).not.toBeOnTheScreen());
  // Ada is on a shift, so her own position was tracked all the time.
  await waitFor(() => expect(showUnreadOnIcon).toHaveBeenCalled());
  expect(stop).not.toHaveBeenCalled();
});

test('nobody else may', async () => {
  await openScreen('elena@sentrova.test', 'ImpersonateUser');
  await screen.findByText('Access Denied');
  expect(screen.queryByLabelText('Search users...')).toBeNull();
});

test('nobody is refused while nobody can be asked', async () => {
  await backend.fault({ kind: 'refuse', path: '/rest/v1/users', times: null });
  await openScreen('marcus@sentrova.test', 'ImpersonateUser');
  await screen.findByText("Can't reach the server");
  screen.getByRole('button', { name: 'Go Back' });
  await backend.liftFaults();
  fireEvent.press(screen.getByRole('button', { name: 'Try again' }));
  await screen.findByText('Access Denied');
});
