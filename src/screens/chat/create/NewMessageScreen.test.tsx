/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '../../../testing/backend';
import { openScreen } from '../../../testing/openScreen';

beforeEach(() => {
  jest.spyOn(console, 'log').mockImplementation();
});

test('whoever closes the sheet while the server is asked stays where they are', async () => {
  const { data: hana } = await backend
    .serviceClient()
    .from('chat_users')
    .select('bubble_user_id')
    .eq('first_name', 'Hana')
    .single()
    .throwOnError();
  await openScreen('maya@sentrova.test', 'NewMessage');
  fireEvent.changeText(await screen.findByPlaceholderText('Search by name...'), 'Hana');
  fireEvent.press(await screen.findByRole('button', { name: 'Hana Wells' }));
  fireEvent.press(await screen.findByRole('tab', { name: 'Enter ID' }));
  fireEvent.changeText(screen.getByPlaceholderText('XXXXXXXX'), hana.bubble_user_id.slice(-8));

  await backend.fault({ kind: 'slow', delayMs: 500, path: 'create_connection' });
  fireEvent.press(screen.getByRole('button', { name: 'Verify ID' }));
  fireEvent.press(screen.getAllByRole('button', { name: 'Close' }).at(-1)!);
  await waitFor(() => expect(screen.queryByText('Authorization Required')).toBeNull());
  await act(() => new Promise((resolve) => setTimeout(resolve, 2_000)));
  expect(screen.getByText('New Message')).toBeOnTheScreen();
});
