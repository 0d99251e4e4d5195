/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { drafts } from '@/services/drafts';
import { backend } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';

test('the notes that somebody was writing on an order wait while it can’t be seen, and replace nobody else’s', async () => {
  const orders = () => backend.serviceClient().from('orders');
  const { data } = await orders().select().limit(1).single().throwOnError();
  const orderId = data.bubble_id!;
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  fireEvent.press(await screen.findByRole('button', { name: /Notes/ }));
  fireEvent.changeText(await screen.findByLabelText('Order Notes'), 'Exchange for a medium');
  const draftKey = `orderNotes of order ${orderId}`;
  await waitFor(async () => expect(await drafts.read(draftKey)).toContain('medium'));

  await orders().delete().eq('bubble_id', orderId).throwOnError();
  await screen.findByText('Order not found.', { includeHiddenElements: true });
  await orders()
    .insert({ ...data, notes: 'Paid in cash.' })
    .throwOnError();
  screen.unmount();
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  fireEvent.press(await screen.findByRole('button', { name: /Notes/ }));
  expect(await screen.findByDisplayValue(/Exchange for a medium\s+Paid in cash\./)).toBeOnTheScreen();

  await orders().update({ notes: 'Paid by card.' }).eq('bubble_id', orderId).throwOnError();
  await screen.findByText('Paid by card.', { includeHiddenElements: true });
  fireEvent.changeText(screen.getByLabelText('Order Notes'), 'Paid in cash. For Maya.');
  fireEvent.press(screen.getByRole('button', { name: 'Save' }));
  await waitFor(async () => {
    const { data } = await orders().select('notes').eq('bubble_id', orderId).single().throwOnError();
    expect(data.notes).toMatch(/For Maya/);
    expect(data.notes).toMatch(/by card/);
  });
});
