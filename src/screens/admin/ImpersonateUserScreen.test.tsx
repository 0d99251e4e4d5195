/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('an administrator finds a person, sees the app as them, and leaves by the banner', async () => {
  await openScreen('ada@sentrova.test', 'ImpersonateUser');
  const field = await screen.findByLabelText('Search users...');
  fireEvent.changeText(field, 'nobody');
  await screen.findByText('No users found');
  fireEvent.changeText(field, 'maya');
  fireEvent.press(await screen.findByText('Maya Torres'));
  fireEvent.press(await screen.findByRole('button', { name: 'Impersonate' }));

  await screen.findByText('Viewing as Maya Torres (Level 2)');
  expect(screen.getAllByText('Dashboard')).toHaveLength(2);
  fireEvent.press(screen.getByRole('button', { name: 'Exit impersonation' }));
  await waitFor(() => expect(screen.queryByText(/Viewing as/)).not.toBeOnTheScreen());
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
