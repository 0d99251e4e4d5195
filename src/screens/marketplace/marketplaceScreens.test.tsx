/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { setShiftInterestGroup } from '@/api/marketplace/interest';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { changeShift, readShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

const MAYAS_MAIL = 'maya@sentrova.test';

/** Lets Maya bid on the shift "a". */
async function bid() {
  const { a } = await setShifts({ bubble_id: 'a' });
  await signIn(MAYAS_MAIL);
  await setShiftInterestGroup({ poolShiftIds: [a!] });
}

test('a moved shift that could not be confirmed is back with the reason, and goes once it is', async () => {
  await bid();
  await changeShift('a', { shift_start_date: inHours(40), shift_end_date: inHours(48) });
  await openScreen(MAYAS_MAIL, 'DashboardTab');
  await screen.findByText('A shift you bid on was rescheduled');
  await backend.fault({ kind: 'fail', path: '/rpc/reaffirm_interest_group' });
  await press('Still interested');
  await screen.findByText('Could not update');
  await press('OK');
  await backend.liftFaults();
  await press('Still interested');
  await waitFor(() => expect(screen.queryByText('A shift you bid on was rescheduled')).not.toBeOnTheScreen());
});

test('who withdraws a bid that a scheduler has just decided hears it', async () => {
  await bid();
  await openScreen(MAYAS_MAIL, 'ShiftsTab', { initialCategory: 'my_responses' });
  await press(/Autumn Fair/);
  const withdraw = await screen.findByRole('button', { name: 'Withdraw my bid' });
  await backend
    .serviceClient()
    .from('shift_interest')
    .update({ admin_outcome: 'declined_by_scheduler' })
    .not('id', 'is', null)
    .throwOnError();
  fireEvent.press(withdraw);
  await screen.findByText("Can't undo this one");
  await press('OK');
  await screen.findByRole('button', { name: 'History (1)' });
});

test('blocked times that did not load are not "available for everything"', async () => {
  await setShifts();
  await backend.fault({ kind: 'refuse', path: '/availability_blocks', times: null });
  await openScreen(MAYAS_MAIL, 'MyAvailability');
  await screen.findByText("This didn't load");
  expect(screen.queryByText(/available for everything/)).toBeNull();
  await backend.liftFaults();
  await press('Try again');
  await screen.findByText(/available for everything/);
});

test('who blocks the time of their own shifts hears that they stay theirs', async () => {
  const tomorrow = new Date();
  tomorrow.setDate(tomorrow.getDate() + 1);
  const at = (hour: number) => new Date(tomorrow.setHours(hour, 0, 0, 0)).toISOString();
  const shift = (bubble_id: string, from: number, until: number) => {
    const times = { shift_start_date: at(from), shift_end_date: at(until) };
    return { bubble_id, provider: MAYA, status: 'Confirmed', ...times };
  };
  await setShifts(shift('early', 10, 14), shift('late', 16, 23));
  await openScreen(MAYAS_MAIL, 'MyAvailability');
  await press('Block off time');
  await press('Save block');
  await screen.findByText(/^You're still on for Autumn Fair until someone takes over/);
});

test('a request that fails keeps its form, and one that arrives leaves it', async () => {
  await setShifts({ bubble_id: 'hers', provider: HANA, trade_requested: true });
  const shift = { eventName: 'Autumn Fair', startDate: inHours(24), endDate: inHours(32) };
  await openScreen(MAYAS_MAIL, 'RequestShift', { ...shift, shiftId: 'hers', requestType: 'coverage' });
  await backend.fault({ kind: 'fail', path: '/shift_trade_requests' });
  await press('Submit Coverage Request');
  await screen.findByText('Error');
  await press('OK');
  await backend.liftFaults();
  await press('Submit Coverage Request');
  await screen.findByText('Marked Interested');
  await press('OK');
  await waitFor(() => expect(screen.queryByText('Offer Coverage')).not.toBeOnTheScreen());
});

test('a posted shift can be withdrawn from the trade board', async () => {
  await setShifts({ bubble_id: 'own', provider: MAYA });
  const shift = { eventName: 'Autumn Fair', startDate: inHours(24), endDate: inHours(32) };
  await openScreen(MAYAS_MAIL, 'OfferTrade', { ...shift, shiftId: 'own' });
  await press('Post for Trade');
  await screen.findByText('Shift Posted');
  expect(await readShift('own')).toMatchObject({ trade_requested: true, provider: MAYA });

  await openScreen(MAYAS_MAIL, 'ShiftsTab', { initialCategory: 'my_upcoming' });
  await press('Withdraw from Trade');
  await press('Withdraw');
  await waitFor(async () => expect(await readShift('own')).toMatchObject({ trade_requested: false }));
  await waitFor(() => expect(screen.queryByText('Withdraw from Trade')).toBeNull());
});
