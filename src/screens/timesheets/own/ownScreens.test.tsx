/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { changed, reloaded } from '@/services/data/reads';
import { drafts } from '@/services/unsent/drafts';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { MAYA as MAYAS_ID } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

/**
 * Reads and writes rows directly, so that the tests can prepare entries and check what was stored,
 * not just what a screen shows.
 */
const service = backend.serviceClient();
const SOFIA = 'sofia@sentrova.test';
const MAYA = 'maya@sentrova.test';
/**
 * Finds an entry by how its notes begin, ignoring case. It throws unless exactly one row matches,
 * so each beginning used here must stay unique, and a test that edits notes must leave their
 * beginning as it was.
 */
async function entryWith(notes: string) {
  const found = service.from('timesheets').select('*').ilike('notes', `${notes}%`);
  return (await found.single().throwOnError()).data;
}

// What is stored here stays for the tests below: the entry about the charts is left rejected, and
// a later test takes that rejection back.
test('a reviewer goes from one entry of the queue to the next, and takes a rejection back', async () => {
  const audit = await entryWith('Audited');
  const charts = await entryWith('Went through the charts');
  const entryIds = [audit.id, charts.id];
  await openScreen(SOFIA, 'TimesheetDetail', { entryId: audit.id, entryIds, queueIndex: 0 });
  await screen.findByText('1 of 2');
  // The first press opens the sheet and the second one confirms it. The next entry is expected
  // without any further navigation by the test.
  await press('Approve & next');
  await press('Approve');

  await screen.findByText('2 of 2');
  await screen.findByText('Maya Torres');
  await press('Reject');
  fireEvent.press(await screen.findByRole('radio', { name: /Needs revision/ }));
  await press('Send rejection');
  // The second entry is the last one in the queue, so its position has to vanish once the
  // rejection is through. The stored states are read after that.
  await waitFor(() => expect(screen.queryByText('2 of 2')).not.toBeOnTheScreen());
  expect((await entryWith('Audited')).status).toBe('Approved');
  expect((await entryWith('Went through the charts')).status).toBe('Rejected');
});

test('who leaves before an approval is through stays where they went', async () => {
  const hana = await entryWith('I helped to take down');
  const elena = await entryWith('Medical plan');
  const entryIds = [hana.id, elena.id];
  await openScreen(SOFIA, 'TimesheetDetail', { entryId: hana.id, entryIds, queueIndex: 0 });
  await press('Approve & next');
  // The delay is set once the sheet is open, so that the approval is still on its way when the
  // test goes back.
  await backend.fault({ kind: 'slow', path: 'timesheet-approve', delayMs: 500 });
  await press('Approve');
  act(() => navigationRef.goBack());
  await waitFor(async () => expect((await entryWith('I helped')).status).toBe('Approved'));
  // The approval is stored by now, but the app may not have dealt with the answer yet. The extra
  // 300 ms give a late step to the next entry time to happen, so that the check below would notice
  // it.
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  expect(navigationRef.getCurrentRoute()?.name).not.toBe('TimesheetDetail');
});

test('a resubmission on its way isn’t given up by going back, and then closes nothing any more', async () => {
  const { id } = await entryWith('Debrief');
  await openScreen(MAYA, 'TimesheetDetail', { entryId: id });
  await press('Resubmit');
  fireEvent.changeText(await screen.findByLabelText('Note'), 'The gala');
  // Half a second leaves room to go back while the resubmission is still under way.
  await backend.fault({ kind: 'slow', path: 'timesheet_resubmit', delayMs: 500 });
  await press('Submit');
  act(() => navigationRef.goBack());
  // The stored status shows that the request went through although its editor had been left.
  await waitFor(async () => expect((await entryWith('Debrief')).status).toBe('Submitted'));
  await act(() => new Promise((resolve) => setTimeout(resolve, 300)));
  // Going back led from the editor to the entry. If the finished request closed a screen now, it
  // would be the entry itself that disappeared.
  expect(navigationRef.getCurrentRoute()?.name).toBe('TimesheetDetail');
});

test('the patients of a shift that is long over are reached through "Past shifts"', async () => {
  await openScreen(MAYA, 'MyTimesheets');
  await press('Past shifts');
  await press(/^Tidewater Gala/);
  await press('Patient Charts');
  // The list gets the event's name as a parameter, so reaching the right screen isn't enough: it
  // must be the one for this event.
  const list = { name: 'PatientList', params: { eventName: 'Tidewater Gala' } };
  await waitFor(() => expect(navigationRef.getCurrentRoute()).toMatchObject(list));
});

// Depends on the first test, which rejected this entry with the reason expected below. Run alone,
// it would find no rejection to take back.
test('who comes back to a rejected entry may reinstate it; its history tells of both', async () => {
  const { id } = await entryWith('Went through the charts');
  await openScreen(SOFIA, 'TimesheetDetail', { entryId: id });
  await screen.findByText('"Needs revision"');
  await press('Reinstate');
  // While the sheet is open, the entry and the sheet both have a button with this name. The
  // sheet's button comes last in the tree.
  fireEvent.press((await screen.findAllByRole('button', { name: 'Reinstate' })).at(-1)!);
  // The button for approving shows that the entry waits for a decision again. The history then
  // names the reviewer twice, once for the rejection and once for taking it back.
  await screen.findByRole('button', { name: 'Approve & next' });
  await waitFor(() => expect(screen.getAllByText('Reviewer: Sofia Marsh')).toHaveLength(2));
});

test('notes that are opened again before the next read show what was saved last, with the system’s marks', async () => {
  const { id, notes } = await entryWith('Debrief');
  // The marks are part of the stored notes, and the second one comes from the resubmission further
  // up. The editor has to show them too, since saving a text without them would lose them.
  expect(notes).toMatch(/\[Rejected: .+\]\n\[Resubmitted: /);
  const saved = `${notes} And called Priya`;
  await openScreen(MAYA, 'TimesheetDetail', { entryId: id });
  await press('Edit notes');
  fireEvent.changeText(await screen.findByDisplayValue(notes), saved);
  // Reading entries fails until the faults are lifted, while saving still works. What the editor
  // shows when it opens again can therefore come from the save alone.
  await backend.fault({ kind: 'fail', path: '/rest/v1/timesheets', method: 'GET', times: null });
  await press('Save');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('TimesheetDetail'));
  await press('Edit notes');
  fireEvent.changeText(await screen.findByDisplayValue(saved), `${saved} twice`);
  await backend.liftFaults();
  // The entries are read anew while the editor holds unsaved text. The save below proves that the
  // fresh answer didn't replace what was typed.
  changed('timesheets');
  await act(() => reloaded('timesheets'));
  await press('Save');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('TimesheetDetail'));
  expect((await entryWith('Debrief')).notes).toBe(`${saved} twice`);
});

// Uses the entry about the charts just to learn Maya's contractor id. The running entry is
// inserted for this test and deleted at its end, so that the dashboard of later tests doesn't show
// it.
test('notes of running office work go on from what was saved, however late the server tells', async () => {
  const { contractor } = await entryWith('Went through the charts');
  const running = { contractor, type: 'admin', category: 'Load In', status: 'In Progress', notes: 'Cables' };
  await service
    .from('timesheets')
    .insert({ ...running, time_start: inHours(0) })
    .throwOnError();
  await openScreen(MAYA, 'DashboardTab');
  await press(/^Active admin timesheet/);
  // Answers that take 700 ms can still carry the old notes when the new ones have been saved. The
  // wait of 800 ms below is longer, so that such an answer has arrived before the editor opens
  // again.
  await backend.fault({ kind: 'slow', path: '/rest/v1/users', delayMs: 700, times: null });
  await press('Edit notes');
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Cables and lights');
  await press('Save');
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('DashboardTab'));
  // By now, the slow answer from before the change has arrived.
  await act(() => new Promise((resolve) => setTimeout(resolve, 800)));
  await press('Edit notes');
  expect(await screen.findByLabelText('Notes')).toHaveDisplayValue('Cables and lights');
  await backend.liftFaults();
  await service.from('timesheets').delete().eq('notes', 'Cables and lights').throwOnError();
});

test('office work that was never ended gets its end afterwards', async () => {
  const { contractor } = await entryWith('Went through the charts');
  // Maya has no other work on that day, whenever this test runs.
  const lastWeek = new Date(inHours(-6 * 24));
  // setHours changes the date in place and returns a number, hence the new Date around it. The
  // start is nine o'clock in the test's own time zone, which matters for the hour picked below.
  const start = new Date(lastWeek.setHours(9, 0, 0, 0)).toISOString();
  const row = { contractor, type: 'admin', category: 'Load In', status: 'In Progress' };
  const { data } = await service
    .from('timesheets')
    .insert({ ...row, time_start: start, timesheet_date: start })
    .select('id')
    .single()
    .throwOnError();
  await openScreen(MAYA, 'TimesheetDetail', { entryId: data.id });
  await screen.findByText('Checkout Not Recorded');
  await press('Log Checkout Time');
  // The end must be chosen first. Otherwise a quick tap would submit hours that nobody worked.
  await press('Save');
  await screen.findByText('End time must be after start time.');
  await press('OK');
  await press(/Checkout time/);
  await press('Confirm');
  // From nine to eleven makes the two hours that the entry shows in the end.
  await press('Hour 11');
  await press('Confirm');
  await press('Save');
  await screen.findByText('2h');
  expect(screen.queryByText('Checkout Not Recorded')).toBeNull();
});

// Each test gets a shift that began an hour ago and ends in an hour, with hours that belong to it.
describe('during her shift', () => {
  // Stores the shift first, since the hours refer to it by its id, and then opens the hours as
  // Maya. The state passed in sets the status and, if needed, an end. Waiting for "Scheduled"
  // makes sure that the shift's times are shown before a test looks for something that should be
  // absent.
  const openHours = async (state: object) => {
    const { contractor } = await entryWith('Went through the charts');
    const shift = { bubble_id: 'running', provider: MAYAS_ID, clock_in: inHours(-1), status: 'In Progress' };
    const times = { shift_start_date: inHours(-1), shift_end_date: inHours(1) };
    await service
      .from('shifts')
      .insert({ ...shift, ...times })
      .throwOnError();
    const hours = { contractor, type: 'shift', source_shift: 'running', ...state };
    const { data } = await service
      .from('timesheets')
      .insert({ ...hours, time_start: inHours(-1), timesheet_date: inHours(-1) })
      .select('id')
      .single()
      .throwOnError();
    await openScreen(MAYA, 'TimesheetDetail', { entryId: data.id });
    await screen.findByText('Scheduled');
  };
  // Both tests use the same id, so the rows must go after each of them. The hours go first because
  // they refer to the shift.
  afterEach(async () => {
    await service.from('timesheets').delete().eq('source_shift', 'running').throwOnError();
    await service.from('shifts').delete().eq('bubble_id', 'running').throwOnError();
  });

  test('on a phone whose clock is fast, hours that still run miss no end', async () => {
    // The real function is kept, since the mock calls it and would otherwise call itself without
    // end.
    const now = Date.now;
    // The shift ends in one hour. Three hours ahead, the phone believes that this end passed two
    // hours ago, yet the hours are still running.
    const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() + 3 * 60 * 60_000);
    await openHours({ status: 'In Progress' });
    expect(screen.queryByText('Checkout Not Recorded')).toBeNull();
    clock.mockRestore();
  });

  test('whoever was checked out by mistake doesn’t hand rejected hours in as if they had finished', async () => {
    // The end lies half an hour back while the shift itself is still in progress. That
    // contradiction is what the remark answers.
    await openHours({ status: 'Rejected', time_end: inHours(-0.5) });
    await screen.findByText(/^Still at work\? Leave these hours as they are/);
  });
});

test('forgotten hours are taken up again with the times that they had', async () => {
  const explanation = 'I packed the tents and forgot the clock.';
  await openScreen(MAYA, 'MissedTimesheet');
  fireEvent.changeText(await screen.findByLabelText('Explanation'), explanation);
  await press(/^Start/);
  await press('Confirm');
  await press('Hour 00');
  await press('Confirm');
  // The minutes depend on when the test runs, so the pattern leaves them open. The exact text is
  // kept and looked for after the screen has been opened again.
  const [start] = await screen.findAllByText(/ 00:\d\d \(Local\)/);
  const chosen = start!.props.children as string;
  // The draft is written some time after the change. Unmounting before the times are in it would
  // leave nothing to take up again.
  await waitFor(async () => expect(await drafts.read('forgotten hours')).toContain('span'));
  screen.unmount();

  await openScreen(MAYA, 'MissedTimesheet');
  await screen.findByDisplayValue(explanation);
  expect(await screen.findAllByText(chosen)).not.toHaveLength(0);
});

test('notes that somebody changed elsewhere are shown, and are nobody’s draft', async () => {
  const { id, notes } = await entryWith('Went through the charts');
  // The notes passed along are out of date on purpose. The editor has to show those on the server
  // instead.
  const params = { entryId: id, currentNotes: 'Before', category: null, entryType: 'shift' } as const;
  await openScreen(MAYA, 'AdminNotes', params);
  await screen.findByDisplayValue(notes);
  await press('Back');
  await waitFor(() => expect(screen.queryByDisplayValue(notes)).not.toBeOnTheScreen());
  // Replacing the outdated text by the server's isn't an edit by the user, so leaving must not
  // have stored a draft.
  expect(await drafts.read(`notes of ${id}`)).toBeNull();
});

test('notes that could not be saved stay where they were written', async () => {
  const shift = service.from('timesheets').select('id').match({ type: 'shift', status: 'Pending' });
  const { contractor } = await entryWith('Went through the charts');
  // The conditions for type and status are already set above. Several shifts may match, so the
  // limit is needed before single, which accepts one row.
  const { data } = await shift.eq('contractor', contractor).limit(1).single().throwOnError();
  await openScreen(MAYA, 'TimesheetDetail', { entryId: data.id });
  await press(/notes$/);
  fireEvent.changeText(await screen.findByLabelText('Notes'), 'Tent 2 ran out of water');
  // Saving fails here. The alert is closed with OK, and the text must still stand in its field so
  // that the same save can be tried again.
  await backend.fault({ kind: 'fail', path: '/rest/v1/rpc/timesheet_update_notes' });
  await press('Save');
  await press('OK');
  expect(screen.getByDisplayValue('Tent 2 ran out of water')).toBeTruthy();
  await backend.liftFaults();
  await press('Save');
  // The text has to leave the input field first, which shows that the editor is closed. After that
  // it is expected as plain text on the entry.
  await waitFor(() => expect(screen.queryByDisplayValue('Tent 2 ran out of water')).not.toBeOnTheScreen());
  await screen.findByText('Tent 2 ran out of water');
});
