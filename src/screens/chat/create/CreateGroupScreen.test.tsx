/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('a private group is made of whom one has found', async () => {
  await openScreen('elena@sentrova.test', 'CreateGroup');
  fireEvent.press(await screen.findByRole('radio', { name: /^Private/ }));
  fireEvent.changeText(screen.getByLabelText('Group Name *'), 'Night leads');
  fireEvent.press(screen.getByRole('button', { name: 'Next' }));
  expect(screen.getByRole('button', { name: 'Create Group' })).toBeDisabled();

  // Everybody's address contains this text, but Elena can't add herself.
  fireEvent.changeText(screen.getByPlaceholderText('Search by name...'), 'sentrova');
  fireEvent.press(await screen.findByRole('button', { name: 'Owen Reid' }));
  expect(screen.queryByRole('button', { name: 'Elena Brooks' })).toBeNull();
  fireEvent.press(screen.getByRole('button', { name: 'Uma Fields' }));
  fireEvent.press(screen.getByRole('button', { name: 'Marcus Hale' }));
  fireEvent.press(screen.getByRole('button', { name: 'Remove Marcus Hale' }));
  fireEvent.press(screen.getByRole('button', { name: 'Create Group' }));
  await waitFor(() => expect(screen.queryByText('New Group')).not.toBeOnTheScreen());

  const { data } = await backend
    .serviceClient()
    .from('threads')
    .select('visibility_type, thread_members!thread_members_thread_id_fkey (chat_users (first_name))')
    .eq('name', 'Night leads')
    .single()
    .throwOnError();
  const members = data.thread_members as unknown as { chat_users: { first_name: string } }[];
  expect(members.map((member) => member.chat_users.first_name).sort()).toEqual(['Elena', 'Owen', 'Uma']);
});
