/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('nobody is asked for a card again whom the other has met on their own phone', async () => {
  const service = backend.serviceClient();
  const { data: maya } = await service
    .from('chat_users')
    .select('id')
    .eq('email', 'maya@sentrova.test')
    .single()
    .throwOnError();
  const hana = await backend.signedIn('hana@sentrova.test');
  await hana.rpc('create_connection', { p_other_user_id: maya.id, p_method: 'qr_scan' }).throwOnError();

  await openScreen('maya@sentrova.test', 'NewMessage');
  fireEvent.changeText(await screen.findByPlaceholderText('Search by name...'), 'Hana');
  fireEvent.press(await screen.findByRole('button', { name: 'Hana Wells' }));
  expect(await screen.findByPlaceholderText('Message Hana Wells...')).toBeOnTheScreen();
  expect(screen.queryByText('Authorization Required')).toBeNull();
});
