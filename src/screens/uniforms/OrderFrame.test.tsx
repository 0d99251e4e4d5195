/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { drafts } from '@/services/drafts';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('the notes that somebody was writing on an order are forgotten once it is deleted', async () => {
  const orders = () => backend.serviceClient().from('orders');
  const { data } = await orders().select('bubble_id').limit(1).single().throwOnError();
  const orderId = (data as { bubble_id: string }).bubble_id;
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  fireEvent.press(await screen.findByRole('button', { name: /Notes/ }));
  fireEvent.changeText(await screen.findByLabelText('Order Notes'), 'Exchange for a medium');
  const kept = () => drafts.read(`orderNotes of order ${orderId}`);
  await waitFor(async () => expect(await kept()).toContain('medium'));

  await orders().delete().eq('bubble_id', orderId).throwOnError();
  await waitFor(async () => expect(await kept()).toBeNull());
});
