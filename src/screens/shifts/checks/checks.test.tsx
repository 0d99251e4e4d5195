/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { AppState } from 'react-native';

import { randomUuid } from '@/lib/randomUuid';
import { navigationRef } from '@/services/navigation';
import { drafts } from '@/services/unsent/drafts';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { HANA, OWEN } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

// Gives a fixed position, so that a check-out doesn't end early for want of a location.
jest.mock('@/services/location/requiredLocation', () => ({
  getRequiredLocation: async () => ({ latitude: 40.5, longitude: -74 }),
}));

const service = backend.serviceClient();
// Timesheets go first because they can point to a shift through source_shift. Starting without
// shifts also matters to readShift, which expects a single row.
beforeEach(async () => {
  await service.from('timesheets').delete().neq('status', '').throwOnError();
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
});
// Returns the promise, so that Jest waits until the faults are gone. A fault set with times: null
// would otherwise reach into the next test.
afterEach(() => backend.liftFaults());

/**
 * Inserts a shift of Owen's at some existing event and returns its bubble_id. The defaults
 * describe somebody who checked in nine hours ago and is still checked in one hour after the end.
 */
async function addShift(fields: Record<string, unknown> = {}): Promise<string> {
  const { data: event } = await service.from('events').select('bubble_id').limit(1).single().throwOnError();
  const row = {
    bubble_id: `shift ${Date.now()}`,
    provider: OWEN,
    event: event.bubble_id,
    status: 'In Progress',
    shift_start_date: inHours(-9),
    shift_end_date: inHours(-1),
    clock_in: inHours(-9),
  };
  // The given fields win over the defaults. The id is returned from the merged row, so an
  // overridden bubble_id such as 'next' comes back correctly.
  const added = { ...row, ...fields };
  await service.from('shifts').insert(added).throwOnError();
  return added.bubble_id;
}

/**
 * Reads without a filter, and single() fails unless there is exactly one row. A test that adds a
 * second shift has to select by bubble_id afterwards.
 */
const readShift = async () => (await service.from('shifts').select().single().throwOnError()).data;

// The columns are the end of the test's name, whether the shift requires a wrap-up, and the route
// that must follow the check-out.
test.each([
  ['then sees their hours', false, 'MyTimesheets'],
  ['only then wraps up', true, 'ShiftWrapUp'],
])('who is still checked in after the end says when and why so late, and %s', async (_, owes, next) => {
  const shiftId = await addShift({ requires_wrap_up: owes });
  await openScreen('owen@sentrova.test', 'ShiftStillOnPrompt', { shiftId });
  await press('Check out now');
  await press('Confirm check-out');
  // The first attempt has no reason, so it must be refused and leave clock_out empty before the
  // second one counts.
  await screen.findByText('Reason required');
  await press('OK');
  expect((await readShift()).clock_out).toBeNull();

  fireEvent.changeText(screen.getByLabelText('Reason for check-out'), 'Patient handoff ran long');
  await press('Confirm check-out');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe(next));
  expect((await readShift()).clock_out).not.toBeNull();
});

// Each row holds a route, its own params, and the text before and after 42 minutes have passed: 8
// + 42 gives 50 min late, and 72 - 42 gives 30 min early.
test.each([
  ['OffScheduleReason', { kind: 'late_check_in', minutesOffSchedule: 8 }, '8 min late', '50 min late'],
  ['EarlyCheckInReason', { minutesUntilStart: 72, lat: 40, lng: -74 }, '1h 12m early', '30 min early'],
] as const)(
  'who is called away from %s reads afterwards how late or early it is by now',
  async (route, params, before, after) => {
    await openScreen('owen@sentrova.test', route, { shiftId: 's', ...params });
    await screen.findByText(before);
    // The inner Date.now() already runs through the spy, which still calls the real clock at that
    // moment. The result is the real time plus 42 minutes, frozen.
    const clock = jest.spyOn(Date, 'now').mockReturnValue(Date.now() + 42 * 60_000);
    // Replays the return to the foreground by calling the listeners that were registered on the
    // mocked AppState. act flushes the renders while the clock is still moved ahead.
    act(() => jest.mocked(AppState.addEventListener).mock.calls.forEach(([, tell]) => tell('active')));
    // The new text is already rendered here, so the real clock can come back before the check.
    clock.mockRestore();
    screen.getByText(after);
  },
);

test('an off-time that was still ahead can be confirmed as soon as it has come', async () => {
  // Four seconds ahead is far enough to be seen as a future time first, and near enough to pass
  // within the eight seconds that the last step waits.
  const draft = { offTime: new Date(Date.now() + 4_000).toISOString(), reason: '' };
  // The draft must be kept before the screen opens, so that the form can start from it. Its key
  // ends in the timesheetId that the route gets below.
  await drafts.keep('off-time of t', JSON.stringify(draft), await signIn('owen@sentrova.test'));
  const shift = { timesheetId: 't', scheduledEnd: inHours(1), checkInTime: inHours(-8) };
  await openScreen('owen@sentrova.test', 'MissedCheckOut', shift);
  await screen.findByText('Off-time cannot be in the future.');
  // Nothing is pressed or typed in between: the button has to become enabled just because time
  // passes.
  await waitFor(() => expect(screen.getByRole('button', { name: 'Confirm check-out' })).toBeEnabled(), {
    timeout: 8_000,
  });
});

describe('whose unit is on a call is asked first, once', () => {
  // Puts Owen on the crew of a unit that is on a call, and gives his shift a running timesheet. It
  // returns both ids because the ways to check out start from different screens.
  async function addCall(fields: Record<string, unknown> = {}) {
    const shiftId = await addShift(fields);
    const { event, id } = await readShift();
    // Clears leftovers of earlier tests, units before the incidents they can point to. Charts go
    // too, so none of them can affect the check-out.
    for (const table of ['cad_units', 'cad_incidents', 'charts']) {
      await service.from(table).delete().not('id', 'is', null).throwOnError();
    }
    const call = { id: randomUuid(), event_id: event, incident_num: 7, call_type: 'HEAT' };
    await service.from('cad_incidents').insert(call).throwOnError();
    const unit = { bubble_id: 'out', event_id: event, crew_1: OWEN, unit_id_searchable: 'CART 9' };
    await service.from('cad_units').insert(unit).throwOnError();
    // The unit is inserted first and gets its status and incident in a separate update, which
    // needs the incident's row to exist already.
    const onCall = { status: 'On Scene', active_incident_id: call.id };
    await service.from('cad_units').update(onCall).eq('bubble_id', 'out').throwOnError();
    // The timesheet names its contractor by auth_user_id, while the shift and the crew use OWEN,
    // so the one has to be looked up from the other.
    const { data: owen } = await service.from('users').select().eq('bubble_user_id', OWEN).single();
    const hours = { type: 'shift', task: 'Shift', status: 'In Progress', contractor: owen.auth_user_id };
    // source_shift takes the shift's id, not the bubble_id that the screens are opened with.
    const { data: entry } = await service
      .from('timesheets')
      .insert({ ...hours, source_shift: id, time_start: inHours(-9), timesheet_date: inHours(-9) })
      .select('id')
      .single()
      .throwOnError();
    return { shiftId, entryId: entry.id as string };
  }

  // Each row is a name and a function that goes one way up to the first confirmation. The shared
  // body below takes over from there.
  test.each<[string, () => Promise<void>]>([
    [
      'by the reminder',
      async () => {
        await addCall({ last_nudged_at: inHours(-0.5) });
        await openScreen('owen@sentrova.test', 'DashboardTab');
        await screen.findByText("You're Still Clocked In");
        await press('Check Out');
        await press(/^Confirm Check Out at/);
      },
    ],
    [
      'by "Check Out Now"',
      async () => {
        const { shiftId } = await addCall();
        await openScreen('owen@sentrova.test', 'ShiftStillOnPrompt', { shiftId });
        await press('Check out now');
        fireEvent.changeText(
          await screen.findByLabelText('Reason for check-out'),
          'Patient handoff ran long',
        );
        await press('Confirm check-out');
      },
    ],
    [
      'by "Log Checkout Time"',
      async () => {
        const { entryId } = await addCall();
        await openScreen('owen@sentrova.test', 'TimesheetDetail', { entryId });
        await press('Log Checkout Time');
        fireEvent.changeText(
          await screen.findByLabelText('Reason for check-out'),
          'Patient handoff ran long',
        );
        await press('Confirm check-out');
      },
    ],
  ])('%s', async (_, leave) => {
    // Declining must leave the provider checked in, and the form must still be there for a second
    // confirmation.
    await leave();
    await screen.findByText('Your unit is on a call');
    await press('Keep working');
    expect((await readShift()).clock_out).toBeNull();
    // The pattern fits the different buttons of the three ways: "Confirm Check Out at" with a
    // space and "Confirm check-out" with a hyphen.
    await press(/^Confirm check.?out/i);
    await press('Check out anyway');
    await waitFor(async () => expect((await readShift()).clock_out).not.toBeNull());
    // Once the check-out is stored, the question must not be on the screen again.
    expect(screen.queryByText('Your unit is on a call')).toBeNull();
  });
});

test('an old reminder asks nobody who has checked out', async () => {
  // The shift is over and checked out, yet the prompt is opened as an old notification would open
  // it.
  const shiftId = await addShift({ clock_out: inHours(-1), status: 'Completed' });
  await openScreen('owen@sentrova.test', 'ShiftStillOnPrompt', { shiftId });
  await screen.findByText("You've checked out");
  expect(screen.queryByText('Yes, still on shift')).toBeNull();
});

test('a wrap-up after the hours are in checks nobody out again', async () => {
  const shiftId = await addShift({ requires_wrap_up: true, clock_out: inHours(-1), status: 'Completed' });
  const { event } = await readShift();
  // An open chart of this event would keep the wrap-up button disabled, so the charts are removed
  // first.
  await service.from('charts').delete().eq('reference_event', event).throwOnError();
  await openScreen('owen@sentrova.test', 'EventPage', { shiftId });
  await press('Complete Wrap-Up');
  await press(/^Name/);
  fireEvent.changeText(await screen.findByLabelText('Released By'), 'Sofia');
  await press('Save');
  // The app gives up after three lost answers. If it tried more often, the next answer would arrive.
  loseAnswer('shifts', 3, 'PATCH');
  await press('Complete Wrap-Up');
  await screen.findByText(/^Can't reach the server/);
  await press('OK');
  await press('Complete Wrap-Up');
  // The end is a plain 'leave' without a message, so the wrap-up goes straight back to the page it
  // was opened from.
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('EventPage'));
  expect(await readShift()).toMatchObject({ wrap_up_completed: true, wrap_up_released_by: 'Sofia' });
});

test('a wrap-up before a check-out checks out also if the server has taken them into the next shift', async () => {
  // One value serves as the end of the first shift and the start of the next, so that they meet
  // without a gap.
  const boundary = inHours(0);
  const shiftId = await addShift({ requires_wrap_up: true, shift_end_date: boundary });
  for (const table of ['cad_units', 'charts']) {
    await service.from(table).delete().not('id', 'is', null).throwOnError();
  }
  const next = { bubble_id: 'next', shift_start_date: boundary, shift_end_date: inHours(8) };
  await addShift({ ...next, clock_in: null, status: 'Assigned' });
  // Runs the server's job by hand. It is expected to check the provider into the next shift, which
  // the following check confirms before the screen opens.
  await service.functions.invoke('shift-watch', { body: {} });
  // Two shifts exist by now, so readShift would fail.
  const readNext = async () =>
    (await service.from('shifts').select().eq('bubble_id', 'next').single().throwOnError()).data;
  expect((await readNext()).clock_in).not.toBeNull();

  // isLeaving keeps the check-out in the wrap-up even if the first shift already reads as checked
  // out. Without it such a shift would end after saving, and the next one would stay checked in.
  await openScreen('owen@sentrova.test', 'ShiftWrapUp', { shiftId, isLeaving: true });
  await press(/^Name/);
  fireEvent.changeText(await screen.findByLabelText('Released By'), 'Sofia');
  await press('Save');
  await press('Complete Wrap-Up & Check Out');
  // The check-in that the server made for the next shift has to be taken back, not just the first
  // shift closed.
  await waitFor(async () => expect((await readNext()).clock_in).toBeNull());
});

test('nobody is told that all charts are closed while that can’t be known', async () => {
  const shiftId = await addShift({ requires_wrap_up: true, shift_end_date: inHours(1) });
  const { event } = await readShift();
  await service.from('charts').delete().eq('reference_event', event).throwOnError();
  // times: null keeps the request failing until the faults are lifted, so that retries of the app
  // can't get an answer.
  await backend.fault({ kind: 'fail', path: '/rest/v1/chart_cards', times: null });
  await openScreen('owen@sentrova.test', 'ShiftWrapUp', { shiftId });
  await screen.findByText("Couldn't check the charts");
  // There really are no charts here, so the sentence would be true, but the screen can't know that
  // yet.
  expect(screen.queryByText('All charts discharged')).toBeNull();

  await backend.liftFaults();
  await press('Try again');
  await screen.findByText('All charts discharged');
});

test('a scheduler clocks somebody in by hand', async () => {
  const start = inHours(-2);
  const shiftId = await addShift({ clock_in: null, status: 'Confirmed', shift_start_date: start });
  await openScreen('sofia@sentrova.test', 'ManualClockIn', {
    shiftId,
    providerId: OWEN,
    providerName: 'Owen Reid',
    scheduledStart: start,
  });
  // Without a time the form must refuse, and the same form is then used for the real attempt.
  await press('Clock In Provider');
  await screen.findByText('Set a clock-in time');
  await press('OK');

  // Hands the edited time to the form through its route param, without going through the time
  // picker. The cast is needed because the ref doesn't know this param's type.
  act(() => navigationRef.setParams({ _edited_ciStart: start } as never));
  // Three answers get lost, so the app has to repeat the request. The longer timeout below leaves
  // room for that.
  loseAnswer('shift-admin-clock-in', 3);
  await press('Clock In Provider');
  await screen.findByText('Owen Reid is now clocked in.', {}, { timeout: 10_000 });
  // Compares instants rather than strings, since the database may write the same time in another
  // format.
  expect(Date.parse((await readShift()).clock_in)).toBe(Date.parse(start));
});

test('hours that are entered for one provider never become those of the next', async () => {
  const start = inHours(-2);
  const shiftId = await addShift({ clock_in: null, status: 'Confirmed', shift_start_date: start });
  const shift = { shiftId, providerId: OWEN, providerName: 'Owen Reid' };
  await openScreen('sofia@sentrova.test', 'ManualClockIn', shift);
  act(() => navigationRef.setParams({ _edited_ciStart: start } as never));
  // The shift changes hands while the form is open. The form still carries Owen's id, which no
  // longer fits the row.
  await service.from('shifts').update({ provider: HANA }).eq('bubble_id', shiftId).throwOnError();
  await press('Clock In Provider');
  await screen.findByText('This shift has since gone to somebody else. Check it again.');
  expect((await readShift()).clock_in).toBeNull();
});

test('whoever enters today’s hours for a later shift reads when that one is', async () => {
  // The shift starts in 23 hours and the time entered below is one hour ago, so the two lie a
  // whole day apart.
  const later = { shift_start_date: inHours(23), shift_end_date: inHours(29) };
  const shiftId = await addShift({ clock_in: null, status: 'Confirmed', ...later });
  await openScreen('sofia@sentrova.test', 'ManualClockIn', { shiftId, providerId: OWEN });
  act(() => navigationRef.setParams({ _edited_ciStart: inHours(-1) } as never));
  await press('Clock In Provider');
  await screen.findByText(
    /^These hours don't match this shift, which is on .+ Choose the shift they worked\.$/,
  );
});

test('a check-in that came while somebody entered a later one stays', async () => {
  const start = inHours(-2);
  const shiftId = await addShift({ clock_in: null, status: 'Confirmed', shift_start_date: start });
  await openScreen('sofia@sentrova.test', 'ManualClockIn', { shiftId, providerId: OWEN });
  // 0.05 hours are 3 minutes, so this time lies after the check-in that Owen makes himself below.
  const later = inHours(0.05);
  act(() => navigationRef.setParams({ _edited_ciStart: later } as never));
  // A second client acts as Owen, while the app stays signed in as the scheduler.
  const owen = await backend.signedIn('owen@sentrova.test');
  await owen.functions.invoke('shift-check-in', {
    body: { shift_id: shiftId, latitude: 40.5, longitude: -74 },
  });
  // Kept as the exact stored text, so that the check after the scheduler's attempt notices even a
  // small change.
  const { clock_in } = await readShift();
  await press('Clock In Provider');
  await screen.findByText(/^The provider was already clocked in at /);
  expect((await readShift()).clock_in).toBe(clock_in);

  // The time that was entered is still in the form.
  await press('OK');
  // With Owen's own check-in undone nothing stands against the scheduler's time, and pressing
  // again must send it without entering it anew.
  await owen.functions.invoke('shift-undo-check-in', { body: { shift_id: shiftId } });
  await press('Clock In Provider');
  await screen.findByText(/ is now clocked in\.$/);
  expect(Date.parse((await readShift()).clock_in)).toBe(Date.parse(later));
});
