/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { setShiftInterestGroup } from '@/api/marketplace/interest';
import { backend, signIn } from '@/testing/backend';
import { openScreen } from '@/testing/openScreen';
import { setShifts } from '@/testing/shifts';

/**
 * Must be the same account for signing in and for opening the screen, since the bids are made in
 * its name.
 */
const MAYAS_MAIL = 'maya@sentrova.test';

test('two bids that are withdrawn one after the other are both withdrawn, and each only once', async () => {
  const ids = Object.values(await setShifts({ bubble_id: 'a' }, { bubble_id: 'b', at: 48 }));
  await signIn(MAYAS_MAIL);
  // One call for each shift, so that the screen lists two separate bids and not one pool of two.
  for (const id of ids) await setShiftInterestGroup({ poolShiftIds: [id] });
  await openScreen(MAYAS_MAIL, 'ShiftsTab', { initialCategory: 'my_responses' });
  const bids = () => screen.queryAllByRole('button', { name: /^Autumn Fair/ });
  await waitFor(() => expect(bids()).toHaveLength(2));
  const path = '/rpc/clear_shift_response';
  // Slows every withdrawal, so that the second press and the second bid come while a request can
  // still be on its way.
  await backend.fault({ kind: 'slow', path, times: null, delayMs: 3_000 });
  // Set up after the bids are placed, so that only requests from here on are counted.
  const requests = jest.spyOn(global, 'fetch');

  // `left` is how many bids the list must still show after each withdrawal.
  for (const left of [1, 0]) {
    fireEvent.press(bids()[0]!);
    const withdraw = await screen.findByRole('button', { name: 'Withdraw my bid' });
    fireEvent.press(withdraw);
    // The second press on the same button must not send a second request.
    fireEvent.press(withdraw);
    await waitFor(() => expect(bids()).toHaveLength(left));
  }
  const stored = () => backend.serviceClient().from('shift_interest').select('id');
  // The backend must have lost both bids before the requests are counted: two bids, four presses,
  // two calls.
  await waitFor(async () => expect((await stored()).data).toEqual([]));
  expect(requests.mock.calls.filter(([address]) => String(address).includes(path))).toHaveLength(2);
});
