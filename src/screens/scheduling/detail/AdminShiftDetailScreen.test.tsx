/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { changeShift, readShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

const SOFIA = 'sofia@sentrova.test';
/**
 * Changes data directly, beside what the signed-in scheduler does on the screen.
 */
const service = backend.serviceClient();

// A test that fails halfway would otherwise leave its faults to the next one.
afterEach(() => backend.liftFaults());

/**
 * Bids on all given shifts in one call, as the named user. The client is returned so that a test
 * can later read what this bidder gets to see.
 */
async function bid(who: string, ...shiftIds: (string | undefined)[]) {
  const client = await backend.signedIn(`${who}@sentrova.test`);
  await client.rpc('express_interest_group', { p_shift_ids: shiftIds }).throwOnError();
  return client;
}

async function pick(name: RegExp) {
  fireEvent.press(await screen.findByRole('checkbox', { name }));
}

test('one of two bidders gets the shift, as a draft that tells nobody yet', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await bid('maya', a);
  const hana = await bid('hana', a);
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await screen.findByText('Interested in this shift (2)');
  await screen.findByText('No one assigned');

  // Both are picked in turn, and the later pick is the one that counts: the shift goes to Maya.
  await pick(/Hana Wells/);
  await pick(/Maya Torres/);
  // The first attempt fails on purpose. The second press below picks nobody anew, so the choice
  // must have survived the failure.
  await backend.fault({ kind: 'fail', path: '/rpc/rpc_shift_update_with_audit' });
  await press('Assign to this shift');
  await screen.findByText('Assign failed');
  await press('OK');
  await backend.liftFaults();

  await press('Assign to this shift');
  await screen.findByText('Maya Torres has been assigned to this shift. Publish it to notify them.');
  await press('OK');
  await screen.findByText('Draft');
  // The shift has its provider, but stays unpublished.
  expect(await readShift('a')).toMatchObject({ provider: MAYA, status: 'Unpublished' });
  // Read as Hana, who wasn't chosen: her response still looks undecided, so the draft gives
  // nothing away.
  const { data } = await hana.rpc('my_shift_responses').throwOnError();
  expect(data).toMatchObject([{ shift_status: 'pending', admin_outcome: null }]);
});

test('who already has the shift is not replaced without a question, nor by who isn’t authorized there', async () => {
  const { a, b } = await setShifts({ bubble_id: 'a' }, { bubble_id: 'b' });
  // The state of the event decides whether the question about authorization comes up, so the test
  // switches it on and off through this.
  const moveFair = (state: string | null) =>
    service.from('events').update({ state }).eq('bubble_id', 'fair').throwOnError();
  await moveFair('NJ');
  await bid('hana', a, b);
  // Changed only after the bids, so that Hana is a bidder on a shift that is already taken.
  await changeShift('a', { provider: MAYA, status: 'Assigned' });
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await pick(/Hana Wells/);
  await press('Assign to this shift');
  await screen.findByText("Hana Wells isn't authorized in New Jersey.");
  await press('Go back');
  await press('Assign to this shift');
  // Agreeing to the missing authorization isn't enough. The second question, about replacing Maya,
  // still follows.
  await press('Assign anyway');
  await screen.findByText('Replace Maya Torres?');
  await press('Keep');
  expect(await readShift('a')).toMatchObject({ provider: MAYA });
  // Without a state there is nothing to be authorized for, so the next press leads straight to the
  // question about replacing.
  await moveFair(null);
  await press('Assign to this shift');
  await press('Replace');
  await screen.findByText('Hana Wells has been assigned to this shift.');
  // Unlike in the draft above, the shift had already been assigned and keeps that status with its
  // new provider.
  expect(await readShift('a')).toMatchObject({ provider: HANA, status: 'Assigned' });
});

test('a shift that goes to somebody else while its cancellation is decided on stays theirs', async () => {
  await setShifts({ bubble_id: 'a', provider: HANA });
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await press('Cancel');
  await screen.findByText(/^This will mark.* Hana Wells will be notified/);
  // The shift changes hands while the question, which names Hana, is still open.
  await changeShift('a', { provider: MAYA });
  await press('Cancel shift');
  await screen.findByText('Somebody else has since changed this shift.');
  // Confirming must not cancel a shift that now belongs to somebody the scheduler wasn't asked
  // about.
  expect(await readShift('a')).toMatchObject({ provider: MAYA, status: 'Assigned' });
  await press('OK');
  await screen.findAllByText('Maya Torres');
  await press('Cancel');
  // The second question names the new provider, and only this one leads to the cancellation.
  await screen.findByText(/^This will mark.* Maya Torres will be notified/);
  await press('Cancel shift');
  await screen.findByText('The shift has been cancelled.');
  expect(await readShift('a')).toMatchObject({ status: 'Cancelled' });
});

test('a bidder is declined with a reason, which stays when it fails', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await bid('maya', a);
  await bid('hana', a);
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await screen.findByText('Interested in this shift (2)');
  // Both bidders have a button of this name. The first is taken, whoever it belongs to, since the
  // checks below only count.
  fireEvent.press(screen.getAllByRole('button', { name: 'Decline this bidder from the pool' })[0]!);
  const reason = await screen.findByLabelText('REASON (OPTIONAL)');
  // The spaces around the reason are there to be checked twice: the field keeps them after the
  // failure, while the saved reason comes out trimmed.
  fireEvent.changeText(reason, ' Double-booked ');
  await backend.fault({ kind: 'fail', path: '/rpc/decline_shift_group_user_tx' });
  await press('Decline');
  await screen.findByText('Decline failed');
  await press('OK');
  expect(screen.getByDisplayValue(' Double-booked ')).toBeTruthy();
  await backend.liftFaults();
  // The delay makes room for going back while the request is still running.
  await backend.fault({ kind: 'slow', path: '/rpc/decline_shift_group_user_tx', delayMs: 500 });
  await press('Decline');
  // A scheduler who goes back while the decline is being sent finds it done.
  act(() => navigationRef.goBack());
  // Checked at once, before the slow answer can have arrived: going back leads to the shift
  // without waiting for it.
  expect(navigationRef.getCurrentRoute()?.name).toBe('AdminShiftDetail');
  await screen.findByText('Interested in this shift (1)');
  // The reason had been typed in, yet leaving must not ask about it, as it is already being sent.
  expect(screen.queryByText('Discard changes?')).toBeNull();
  await press('DECLINED / UNAVAILABLE (1)');
  await screen.findByText('Declined by scheduling · Double-booked');
});

test('whoever has blocked the time stands with those who said no', async () => {
  const { a } = await setShifts({ bubble_id: 'a' });
  await bid('hana', a);
  const maya = await backend.signedIn('maya@sentrova.test');
  // The block refers to the user's row by its own id, which is looked up first, as MAYA is a
  // bubble_user_id.
  const { data: me } = await maya
    .from('users')
    .select('id')
    .eq('bubble_user_id', MAYA)
    .single()
    .throwOnError();
  // The block has to overlap the shift, whose time is left to setShifts here.
  await maya
    .from('availability_blocks')
    .insert({ user_id: me.id, starts_at: inHours(20), ends_at: inHours(40), reason: 'Wedding' })
    .throwOnError();
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  // Maya never answered, but is counted by her block alone. Hana, who did bid, isn't among them.
  await press('DECLINED / UNAVAILABLE (1)');
  await screen.findByText('Not Available · Wedding');
});

test('a request to cover the shift that could not be rejected keeps its reason, also for later', async () => {
  // Maya holds the shift and wants to give it away; Hana's request to cover it is added below.
  await setShifts({ bubble_id: 'a', provider: MAYA, trade_requested: true });
  const hana = await backend.signedIn('hana@sentrova.test');
  await hana
    .from('shift_trade_requests')
    .insert({ bubble_id: 'ask', shift: 'a', requesting_provider: HANA, request_type: 'coverage' })
    .throwOnError();
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await screen.findByText('Covering for Maya Torres');
  await press('Reject');
  fireEvent.changeText(await screen.findByLabelText('Reason for rejection'), 'Too far away');
  // The rejection fails once it is confirmed, and the reason has to be in its field still.
  await backend.fault({ kind: 'fail', path: '/rpc/reject_shift_trade_request_tx' });
  await press('Confirm Rejection');
  await screen.findByText('Error');
  await press('OK');
  expect(screen.getByDisplayValue('Too far away')).toBeTruthy();
  await backend.liftFaults();
  // A tapped notice has led to another screen.
  screen.unmount();
  // The screen is built anew, so the reason can't come from its old state. It must have been kept
  // outside of it.
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await screen.findByDisplayValue('Too far away');
  // The kept rejection has to be dropped first; then the same request can still be approved.
  await press('Cancel the rejection');
  await press('Approve');
  await screen.findByText('The trade has been approved.');
  await press('OK');
  await waitFor(() => expect(screen.queryByText('1 Pending Trade')).not.toBeOnTheScreen());
  // With the approval, Hana takes the shift over.
  await screen.findByText('Hana Wells');
});

test('a late provider shows, and who is checked in can be taken back, but not deleted', async () => {
  // The negative offset puts the start in the past, and there is no check-in, so the provider is
  // late.
  await setShifts({ bubble_id: 'a', at: -1, provider: MAYA, status: 'Confirmed' });
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await screen.findByText("Maya Torres hasn't checked in. Scheduled start has passed.");
  // Without a check-in there is nothing to reset.
  expect(screen.queryByRole('button', { name: 'Reset Check-In' })).toBeNull();

  // Written behind the open screen, which has to follow by itself: the warning goes without the
  // shift being opened again.
  await changeShift('a', { clock_in: inHours(-0.5), status: 'In Progress' });
  await waitFor(() => expect(screen.queryByText(/Scheduled start has passed/)).not.toBeOnTheScreen());

  await press('More');
  await press('Delete shift…');
  await screen.findByText(/^This shift has an assigned provider \(Maya Torres\)\. This removes/);
  // The question warns of the assigned provider but can be confirmed. The deletion itself is then
  // refused, as Maya is checked in.
  await press('Delete');
  await screen.findByText('Could not delete shift');
  await press('OK');

  await press('Reset Check-In');
  // The date, time and zone depend on when the test runs, so only their form is checked.
  await screen.findByText(
    /discards the open timesheet, including all hours since \w+ \d+, \d\d:\d\d \w+\. Maya/,
  );
  await press('Reset check-in');
  await screen.findByText('The check-in has been cleared.');
  await press('OK');
  // The shift is back to the state before the check-in, and the provider can be clocked in again.
  await screen.findByRole('button', { name: 'Clock In Provider' });
});

test('whoever was deactivated is known not to come, until that is taken back', async () => {
  await setShifts({ bubble_id: 'a', provider: MAYA, status: 'Confirmed' });
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'a' });
  await screen.findByText('Confirmed');
  // Takes the new value as an argument, since the test both deactivates Maya and takes it back.
  const setDisabled = (disabled: boolean) =>
    backend.serviceClient().from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
  await setDisabled(true);
  await screen.findByText('Maya Torres is no longer active staff. Reassign this shift.');
  // The status on the screen changes too, although the shift itself wasn't touched.
  expect(screen.getByText("Can't Come")).toBeOnTheScreen();
  await setDisabled(false);
  await waitFor(() => expect(screen.queryByText(/no longer active staff/)).not.toBeOnTheScreen());
});

test('what did not load is not "nothing there"', async () => {
  const { unread } = await setShifts({ bubble_id: 'unread' });
  await bid('maya', unread);
  // Both lists are refused, so that each has to report its own failure. The refusals have to last
  // until liftFaults, or a repeated request could hide them.
  for (const path of ['/rpc/pending_approval_groups', '/rpc/shift_responses_for_shift']) {
    await backend.fault({ kind: 'refuse', path, times: null });
  }
  await openScreen(SOFIA, 'AdminShiftDetail', { shiftId: 'unread' });
  await screen.findByText("The responses didn't load.");
  await screen.findByText("The bidders didn't load.");
  // An empty list would be a false statement here, as Maya has bid on the shift.
  expect(screen.queryByText('No responses yet.')).toBeNull();
  await backend.liftFaults();
  // Each failed list has its own button, and all of them are pressed.
  for (const again of screen.getAllByRole('button', { name: 'Try again' })) fireEvent.press(again);
  await screen.findByText('Interested in this shift (1)');

  // A shift that is really gone is the opposite case: the open screen says so, and not that
  // loading failed.
  await service.from('shifts').delete().eq('bubble_id', 'unread').throwOnError();
  await screen.findByText('Shift not found.');
});
