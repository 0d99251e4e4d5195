/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { findUnsavedTexts } from '@/components/editors/unsavedText';
import { queries } from '@/services/data/reads';
import { drafts } from '@/services/unsent/drafts';
import { backend } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { press, pressOnceThere } from '@/testing/press';

test('the notes that somebody was writing on an order wait while it can’t be seen, and replace nobody else’s', async () => {
  const orders = () => backend.serviceClient().from('orders');
  const { data } = await orders().select().limit(1).single().throwOnError();
  const orderId = data.bubble_id!;
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  fireEvent.press(await screen.findByRole('button', { name: /Notes/ }));
  fireEvent.changeText(await screen.findByLabelText('Order Notes'), 'Exchange for a medium');
  const draftKey = `text of order ${orderId}: notes`;
  await waitFor(async () => expect(await drafts.read(draftKey)).toContain('medium'));

  await orders().delete().eq('bubble_id', orderId).throwOnError();
  // Phones don't hear of a deleted order, as nobody can delete one in the app.
  void queries.invalidateQueries();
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

test('what is out of stock can still come back or be refunded, and a cancelled order tells what it owes its buyer', async () => {
  const orderId = 'stripe_pi_demo_owen';
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  await pressOnceThere(/More options: Cargo Pants/);
  press(/Mark Unavailable/);
  await screen.findByText('Unavailable');
  await pressOnceThere(/More options: Cargo Pants/);
  await screen.findByRole('button', { name: /Refund this item/ });
  for (const gone of [/Change Size/, /Swap Item/, /Mark Unavailable/, /Stop store orders/]) {
    expect(screen.queryByRole('button', { name: gone })).toBeNull();
  }
  press(/Set to Pending/);
  await waitFor(() => expect(screen.queryByText('Unavailable')).toBeNull());

  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  const setStatus = (status: string) =>
    backend.serviceClient().from('orders').update({ status }).eq('bubble_id', orderId).throwOnError();
  await setStatus('Cancelled');
  const owed = (await screen.findByText(/^Not refunded: \$\d+\.\d\d$/)).props.children;
  expect(screen.getByRole('button', { name: 'Issue full refund' })).toBeEnabled();
  screen.unmount();
  await openScreen('marcus@sentrova.test', 'UniformOrderList', { section: 'history' });
  expect(await screen.findByText(owed)).toBeOnTheScreen();
  await setStatus('Acknowledged');
});

test('whoever would write over the status or address that a colleague has just given an order is asked', async () => {
  const orderId = 'stripe_pi_demo_owen';
  const orders = () => backend.serviceClient().from('orders');
  const change = (to: object) => orders().update(to).eq('bubble_id', orderId).throwOnError();
  const stored = async () =>
    (await orders().select('status, shipping_address').eq('bubble_id', orderId).single().throwOnError()).data;
  await openScreen('marcus@sentrova.test', 'UniformStatusPicker', { orderId, currentStatus: 'Acknowledged' });
  const onHold = await screen.findByRole('radio', { name: 'On Hold' });
  await change({ status: 'Cancelled' });
  fireEvent.press(onHold);
  await screen.findByText(/Somebody else has changed this/);
  expect(await stored()).toMatchObject({ status: 'Cancelled' });
  press('Save mine');
  await waitFor(async () => expect(await stored()).toMatchObject({ status: 'On Hold' }));
  await change({ status: 'Acknowledged' });
  screen.unmount();

  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  await pressOnceThere(/^Ship to/);
  fireEvent.changeText(await screen.findByLabelText('Shipping Address'), '7 New Road\nAlbany, NY 12201');
  const theirs = '9 Old Road\nTroy, NY 12180';
  await change({ shipping_address: theirs });
  await screen.findByText(theirs, { includeHiddenElements: true });
  press('Save');
  await screen.findByText(/Somebody else has changed this/);
  press('Cancel');
  expect(await stored()).toMatchObject({ shipping_address: theirs });
  // The typed address stays until the user discards it.
  await screen.findByRole('button', { name: 'Save' });
  expect(screen.getByLabelText('Shipping Address')).toHaveDisplayValue(/7 New Road/);
  fireEvent.press(screen.getAllByRole('button', { name: 'Back' }).at(-1)!);
  await pressOnceThere('Discard');

  // The user is also asked if the typed address was kept on the phone as a draft.
  const openAddress = async (shown: string) => {
    await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
    fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
    await screen.findByText(shown);
    await pressOnceThere(/^Ship to/);
    return screen.findByLabelText('Shipping Address');
  };
  screen.unmount();
  const mine = '7 New Road\nAlbany, NY 12201';
  fireEvent.changeText(await openAddress(theirs), mine);
  await waitFor(async () =>
    expect(await drafts.read(`text of order ${orderId}: address`)).toContain('New Road'),
  );
  screen.unmount();
  await change({ shipping_address: '3 Last Lane' });
  await openAddress('3 Last Lane');
  await screen.findByDisplayValue(mine);
  const save = screen.getByRole('button', { name: 'Save' });
  // Two taps at once must ask only once.
  act(() => {
    fireEvent.press(save);
    fireEvent.press(save);
  });
  await screen.findByText(/It now says:\s+Shipping Address: 3 Last Lane/);
  press('Cancel');
  await pressOnceThere('Save');
  await screen.findByText(/It now says:\s+Shipping Address: 3 Last Lane/);
  press('Save mine');
  await waitFor(async () => expect(await stored()).toMatchObject({ shipping_address: mine }));
});

test('a note that could not be saved is still in its editor, for another try', async () => {
  const orderId = 'stripe_pi_demo_owen';
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  for (const [button, title, table, method] of [
    [/^Notes/, 'Order Notes', 'orders', 'PATCH'],
    [/^Add a manual log entry/, 'Add Note', 'order_logs', 'POST'],
  ] as const) {
    await pressOnceThere(button);
    fireEvent.changeText(await screen.findByLabelText(title), 'Called Owen.');
    await backend.fault({ kind: 'fail', path: `/rest/v1/${table}`, method });
    press('Save');
    await pressOnceThere('OK');
    await screen.findByRole('button', { name: 'Save' });
    expect(screen.getByLabelText(title)).toHaveDisplayValue('Called Owen.');
    press('Save');
    await waitFor(() => expect(screen.queryByLabelText(title)).toBeNull());
  }
  await waitFor(() => expect(screen.getAllByText('Called Owen.')).toHaveLength(2));
});

const notesSaying = async (log: string) =>
  (await backend.serviceClient().from('order_logs').select('id').eq('log', log).throwOnError()).data;

test('a note whose editor is left and opened again while it is on its way stands there once', async () => {
  const orderId = 'stripe_pi_demo_owen';
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  await pressOnceThere(/^Add a manual log entry/);
  fireEvent.changeText(await screen.findByLabelText('Add Note'), 'Owen called back.');
  await backend.fault({ kind: 'slow', path: '/rest/v1/order_logs', method: 'POST' });
  press('Save');
  await screen.findByLabelText('Saving');
  fireEvent.press(screen.getAllByRole('button', { name: 'Back' }).at(-1)!);
  await waitFor(() => expect(screen.queryByLabelText('Add Note')).toBeNull());
  await screen.findByText(/^Your text is not saved yet/);
  await pressOnceThere(/^Add a manual log entry/);
  await screen.findByDisplayValue('Owen called back.');
  await waitFor(() => expect(screen.queryByLabelText('Add Note')).not.toBeOnTheScreen(), { timeout: 5000 });
  expect(await notesSaying('Owen called back.')).toHaveLength(1);
  await waitFor(() => expect(screen.queryByText(/^Your text is not saved yet/)).toBeNull());
});

test('a note that was stored, though nobody heard so, stands there once, and no longer waits when its order is opened anew', async () => {
  const orderId = 'stripe_pi_demo_owen';
  const openDetails = async () => {
    await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
    fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  };
  const send = async (note: string) => {
    await pressOnceThere(/^Add a manual log entry/);
    fireEvent.changeText(await screen.findByLabelText('Add Note'), note);
    loseAnswer('order_logs', 3);
    await backend.fault({ kind: 'refuse', path: '/rest/v1/order_logs', method: 'GET' });
    press('Save');
    await screen.findByText('Error', {}, { timeout: 10_000 });
    press('OK');
  };
  await openDetails();
  await send('Owen wants a medium.');
  fireEvent.changeText(screen.getByLabelText('Add Note'), 'Owen wants a medium. Today.');
  await pressOnceThere('Save');
  await screen.findByText('Earlier entry saved');
  press('Keep editing');
  await screen.findByRole('button', { name: 'Save' });
  fireEvent.changeText(screen.getByLabelText('Add Note'), 'Owen wants a medium.');
  await pressOnceThere('Save');
  await waitFor(() => expect(screen.queryByLabelText('Add Note')).not.toBeOnTheScreen());
  expect(await notesSaying('Owen wants a medium.')).toHaveLength(1);

  await send('Owen wants a large.');
  screen.unmount();
  const [notes, shipping_address] = ['For Maya.', '5 New Road'];
  const keep = (name: string, mine: object) =>
    drafts.keep(`text of order ${orderId}: ${name}`, JSON.stringify({ ...mine, over: '' }));
  await keep('notes', { text: notes });
  await keep('address', { text: shipping_address, wholeAs: 'Shipping Address' });
  const orders = backend.serviceClient().from('orders');
  await orders.update({ notes, shipping_address }).eq('bubble_id', orderId).throwOnError();
  await openDetails();
  await waitFor(async () => expect((await findUnsavedTexts()).size).toBe(0));
  expect(await notesSaying('Owen wants a large.')).toHaveLength(1);
});

test('a manager reads at once that somebody else has to refund or cancel their own order', async () => {
  const service = backend.serviceClient();
  const { data: marcus } = await service
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Marcus')
    .single()
    .throwOnError();
  const orderId = 'stripe_pi_demo_owen';
  const give = { customer: marcus.bubble_user_id };
  await service.from('orders').update(give).eq('bubble_id', orderId).throwOnError();
  await openScreen('marcus@sentrova.test', 'UniformOrderDetail', { orderId });
  await pressOnceThere(/More options: Cargo Pants/);
  const reason = "You can't refund or cancel your own order.";
  await screen.findByText(reason);
  expect(screen.getByRole('button', { name: /Refund this item/ })).toBeDisabled();
  press(/Change Size/);
  press('Cancel');
  fireEvent.press(await screen.findByRole('tab', { name: 'Details' }));
  await screen.findByText(reason);
  for (const name of ['Issue full refund', 'Cancel order']) {
    expect(screen.getByRole('button', { name })).toBeDisabled();
  }
});
