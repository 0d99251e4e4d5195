/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

const threadNamed = async (name: string) => {
  const service = backend.serviceClient();
  const { data } = await service.from('threads').select('id, icon').eq('name', name).single().throwOnError();
  return data as { id: string; icon: string | null };
};

test('a channel takes its changes, and a refused icon is put back', async () => {
  const { id } = await threadNamed('new-york');
  await openScreen('ada@sentrova.test', 'ChannelSettings', { threadId: id });
  fireEvent.press(await screen.findByRole('button', { name: 'Edit' }));
  const name = screen.getByLabelText('Name');
  fireEvent.changeText(name, '  ');
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  fireEvent.press(await screen.findByRole('button', { name: 'OK' }));
  fireEvent.changeText(name, ' ny-crews ');
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  expect(await screen.findByRole('header', { name: 'ny-crews' })).toBeOnTheScreen();

  const body = { code: '42501', message: 'You are not allowed to do this' };
  await backend.fault({ kind: 'refuse', path: '/rpc/update_channel', body });
  fireEvent.press(screen.getByRole('button', { name: 'Choose an icon' }));
  fireEvent.press(await screen.findByRole('radio', { name: 'rocket' }));
  expect(await screen.findByText("You don't have permission to do that.")).toBeOnTheScreen();
  fireEvent.press(screen.getByRole('button', { name: 'OK' }));
  fireEvent.press(screen.getByRole('button', { name: 'Choose an icon' }));
  expect(await screen.findByRole('radio', { name: 'location' })).toBeChecked();
});

test('managers look on, but can put a group away', async () => {
  const { id } = await threadNamed('Prairie Wind Weekender');
  await openScreen('marcus@sentrova.test', 'ChannelSettings', { threadId: id });
  expect(await screen.findByText('Marcus Hale (you)')).toBeOnTheScreen();
  expect(screen.queryByRole('button', { name: 'Edit' })).toBeNull();
  fireEvent.press(screen.getByRole('button', { name: 'Archive Group' }));
  fireEvent.press(await screen.findByRole('button', { name: 'Archive' }));
  await waitFor(() => expect(screen.queryByText('Channel Settings')).not.toBeOnTheScreen());
  const { data } = await backend.serviceClient().from('threads').select('is_archived').eq('id', id).single();
  expect(data).toEqual({ is_archived: true });
});
