/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor, within } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

/**
 * Reads and writes rows directly, so that tests can prepare and check data without going through a
 * screen.
 */
const service = backend.serviceClient();
const SOFIA = 'sofia@sentrova.test';
/**
 * Waits for a text to go, which shows that its screen has closed. The query gives null for a
 * missing text, where getByText would throw.
 */
const left = (title: string) => waitFor(() => expect(screen.queryByText(title)).not.toBeOnTheScreen());

/** A shift of Maya's of the last days, and the hours that were logged for it. */
async function mayasShift() {
  // Picks the latest shift that has already ended. Both calls of single() fail unless there is
  // exactly one row, so a test stops here if that shift has no hours or several.
  const maya = service.from('users').select('bubble_user_id').eq('first_name', 'Maya');
  const { bubble_user_id: provider } = (await maya.single<{ bubble_user_id: string }>().throwOnError()).data;
  const shifts = service
    .from('shifts')
    .select('id, bubble_id')
    .eq('provider', provider)
    .lt('shift_end_date', new Date().toISOString());
  const { data } = await shifts
    .order('shift_start_date', { ascending: false })
    .limit(1)
    .single()
    .throwOnError();
  // The hours may refer to their shift by either of its two ids, so both are tried.
  const hours = service.from('timesheets').select('*').in('source_shift', [data.id, data.bubble_id]);
  return { id: data.id as string, hours: (await hours.single().throwOnError()).data };
}

test('a shift whose hours nobody logged becomes hours of its provider', async () => {
  const shift = await mayasShift();
  // Without this the shift would still have its logged hours, and the test is about one that has
  // none.
  await service.from('timesheets').delete().eq('id', shift.hours.id).throwOnError();
  await openScreen(SOFIA, 'CreateTimesheet');
  await press('Create Timesheet');
  // The empty form is submitted first: the provider is the first thing that findMissing asks for.
  await screen.findByText('Pick a provider first.');
  await press('OK');

  await press(/^Staff member/i);
  fireEvent.changeText(await screen.findByPlaceholderText(/search/i), 'Maya');
  fireEvent.press(await screen.findByText('Maya Torres'));
  // The search for the radio button is confined to this group, so a 'Shift' elsewhere on the form
  // can't be pressed by mistake.
  const links = within(await screen.findByLabelText('Link to'));
  fireEvent.press(links.getByRole('radio', { name: 'Shift' }));
  await screen.findByText('Link Shift');
  // The last shift in the list is chosen, since one that has just begun may come before it.
  fireEvent.press((await screen.findAllByText(/ – /)).at(-1)!);
  // The radio button is checked only once the chosen shift has come back to the form. Submitting
  // sooner could create hours without a link.
  await waitFor(() => expect(links.getByRole('radio', { name: 'Shift', checked: true })).toBeTruthy());
  await press('Create Timesheet');
  await left('Create Timesheet');

  const { data } = await service
    .from('timesheets')
    .select('type, task, status, contractor, flags')
    .eq('source_shift', shift.id)
    .throwOnError();
  const { contractor } = shift.hours;
  // Comparing the whole list also proves that exactly one timesheet was created for the shift,
  // with the same contractor as the deleted one.
  expect(data).toEqual([
    { type: 'shift', task: 'Shift', status: 'Pending', contractor, flags: ['admin_override'] },
  ]);
});

test('on a phone whose clock is slow, hours can be linked to a shift that has just begun', async () => {
  const shift = { bubble_id: 'begun', provider: MAYA, type: 'Tent lead', status: 'Assigned' };
  // These times are worked out before the clock is changed, so they are true ones: the shift began
  // an hour ago and ends in five.
  const times = { shift_start_date: inHours(-1), shift_end_date: inHours(5) };
  await service
    .from('shifts')
    .insert({ ...shift, ...times })
    .throwOnError();
  const { data: maya } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  // The real function is kept aside because the mock calls it; calling Date.now there would call
  // the mock again without end.
  const now = Date.now;
  // The phone runs three hours behind. By its clock the shift begins only in two hours, so a list
  // cut off at the phone's present would leave it out.
  const clock = jest.spyOn(Date, 'now').mockImplementation(() => now() - 3 * 60 * 60_000);
  await openScreen(SOFIA, 'LinkShiftPicker', { contractorUserId: maya!.id, fieldKey: 'shift' });
  await screen.findByText(/Tent lead/);
  clock.mockRestore();
  await service.from('shifts').delete().eq('bubble_id', 'begun').throwOnError();
});

test('a correction changes only what was touched, with its reason', async () => {
  // The row is selected by the same request that adds the question, so 'before' already holds it
  // and the later comparison isn't upset by this preparation.
  const asked = service.from('timesheets').update({ notes: 'Audited charts', questions: ['Was he there?'] });
  const found = asked.eq('status', 'Submitted').ilike('notes', 'Audited%').select('*');
  const { data: before } = await found.single().throwOnError();
  await openScreen(SOFIA, 'TimesheetReviewerEdit', { entryId: before.id });
  await screen.findByText(/^Editing Owen Reid's timesheet\./);
  fireEvent.changeText(screen.getByLabelText('Reason for change'), ' Agreed with Owen ');
  // A reason alone is no change, so there is nothing to save yet. The spaces around it are there
  // to show that it is stored trimmed.
  expect(screen.getByRole('button', { name: 'No changes' })).toBeTruthy();
  screen.getByText('Was he there?');
  fireEvent.changeText(screen.getByDisplayValue('Audited charts'), 'Audited 12 charts.');
  await press('Save changes');
  await left('Reason for change');

  const { data: after } = await service.from('timesheets').select('*').eq('id', before.id).single();
  // Everything but the notes and the time of the update has to equal the earlier row, which
  // catches a form that writes back fields nobody touched.
  expect(after).toEqual({ ...before, notes: 'Audited 12 charts.', updated_at: expect.any(String) });
  const history = service.from('timesheet_history').select('field, reason').eq('timesheet_id', before.id);
  // One field was changed, so there is one row of history, and it carries the trimmed reason.
  expect((await history).data).toEqual([{ field: 'notes', reason: 'Agreed with Owen' }]);
});

test('a reviewer enters the very minute at which somebody left', async () => {
  // The first ten characters of an ISO time are its date, here that of 24 hours ago, so both times
  // lie in the past.
  const day = inHours(-24).slice(0, 10);
  const hours = { type: 'admin', status: 'Pending', contractor: MAYA, time_start: `${day}T09:00:00Z` };
  const { data: entry } = await service
    .from('timesheets')
    .insert({ ...hours, time_end: `${day}T12:53:00Z` })
    .select('id')
    .single()
    .throwOnError();
  await openScreen(SOFIA, 'TimesheetReviewerEdit', { entryId: entry.id });
  await press(/^End/);
  await press(/^Time/);
  // Only the minute is changed: the end goes from 12:53 to 12:20 and keeps its hour.
  await press('Minute 20');
  await press('Confirm');
  await press('Save');
  await press('Save changes');
  await left('Reason for change');
  const { data: after } = await service.from('timesheets').select('time_end').eq('id', entry.id).single();
  // Both sides are brought into the same ISO form, since the database may write the same moment
  // differently.
  expect(new Date(after!.time_end).toISOString()).toBe(`${day}T12:20:00.000Z`);
  await service.from('timesheets').delete().eq('id', entry.id).throwOnError();
});

test('whoever enters an end for somebody at work reads that it stops their clock', async () => {
  // The entry has a start an hour ago and no end, which is what somebody still at work looks like.
  const hours = { type: 'admin', status: 'In Progress', contractor: MAYA, time_start: inHours(-1) };
  const { data: entry } = await service.from('timesheets').insert(hours).select('id').single().throwOnError();
  await openScreen(SOFIA, 'TimesheetReviewerEdit', { entryId: entry.id });
  await screen.findByText('Not set');
  const warning = "Maya Torres's clock is still running. Saving this end stops it.";
  // Opening the form must not warn by itself; the warning belongs to an end that has been entered.
  expect(screen.queryByText(warning)).toBeNull();
  await press(/^End/);
  // This closes the time picker with the end that it proposes. The warning has to show now, before
  // the correction itself is saved.
  await press('Save');
  await screen.findByText(warning);
  await service.from('timesheets').delete().eq('id', entry.id).throwOnError();
});

test('whoever clears an end soon after the shift reads that it may put its provider back to work', async () => {
  const hours = { type: 'shift', status: 'Pending', contractor: MAYA, time_start: inHours(-3) };
  // The shift is looked up before any further hours are linked to it, because mayasShift fails if
  // it finds more than one timesheet.
  const { id } = await mayasShift();
  // The planned end is remembered here and put back at the end of the test, since other tests use
  // the same shift.
  const { data: shift } = await service.from('shifts').select('shift_end_date').eq('id', id).single();
  const plan = (shift_end_date: string) =>
    service.from('shifts').update({ shift_end_date }).eq('id', id).throwOnError();
  const warning = /saving without an end restarts their clock/;
  // The hours end two hours ago in both rounds and only the shift's planned end differs. Four
  // hours after that end nothing is said; one hour after it the warning is due.
  for (const [ends, isWarned] of [
    [inHours(-4), false],
    [inHours(-1), true],
  ] as const) {
    await plan(ends);
    // Each round needs a new timesheet, since the form would restore the draft of the last one.
    const { data: entry } = await service
      .from('timesheets')
      .insert({ ...hours, time_end: inHours(-2), source_shift: id })
      .select('id')
      .single()
      .throwOnError();
    await openScreen(SOFIA, 'TimesheetReviewerEdit', { entryId: entry.id });
    await screen.findByRole('button', { name: 'Clear' });
    // The warning must wait until the end is cleared, in both rounds.
    expect(screen.queryByText(warning)).toBeNull();
    await press('Clear');
    await screen.findByText('Not set');
    if (isWarned) await screen.findByText(warning);
    else expect(screen.queryByText(warning)).toBeNull();
    await service.from('timesheets').delete().eq('id', entry.id).throwOnError();
  }
  await plan(shift!.shift_end_date);
});

test('nobody enters times by the phone’s clock while the event’s is being looked up', async () => {
  await openScreen(SOFIA, 'CreateTimesheet');
  fireEvent.press(await screen.findByRole('radio', { name: 'Event' }));
  fireEvent.changeText(await screen.findByLabelText(/Search/), 'Ironbridge');
  const event = await screen.findByRole('button', { name: /Ironbridge Tip-Off/ });
  // The requests are slowed only after the search has found the event, so the delay falls on what
  // choosing it sets off. A second is long enough to see the form in between.
  await backend.fault({ kind: 'slow', path: '/rest/v1/', delayMs: 1000, times: 5 });
  fireEvent.press(event);
  await screen.findByText('Looking up the event’s time zone…');
  // A start entered now would be read in the wrong time zone, so the button stays disabled until
  // the zone is known.
  expect(screen.getByRole('button', { name: /^Start/ })).toBeDisabled();
  // The zone reads EST or EDT depending on the time of year in which the test runs.
  await screen.findByText(/^E[SD]T · Ironbridge/);
  expect(screen.getByRole('button', { name: /^Start/ })).toBeEnabled();
  // Fewer than five requests may have been slowed, so what is left of the fault is removed before
  // the next test.
  await backend.liftFaults();
});

test('a decision shows what has to be asked first, and doesn’t close the next when it takes long', async () => {
  const uma = service.from('users').select('auth_user_id').eq('first_name', 'Uma');
  const { auth_user_id: contractor } = (await uma.single<{ auth_user_id: string }>().throwOnError()).data;
  // Today's date brings all of this contractor's entries into the week that the screen opens with,
  // and the questions give each card something to show.
  const { data: hours } = await service
    .from('timesheets')
    .update({
      timesheet_date: new Date().toISOString(),
      questions: ['Were they there?', 'Until when?'],
    })
    .eq('contractor', contractor)
    .select('id, time_end')
    .throwOnError();
  // The test needs two entries with an end, for two decisions in a row, and one without, which
  // can't be approved.
  const [first, second] = hours.filter(({ time_end }) => time_end);
  const endless = hours.find(({ time_end }) => !time_end)!;
  // Every card has buttons of the same names, so the press is confined to the card of one entry.
  const decide = async (id: string, name: string) =>
    fireEvent.press(within(await screen.findByTestId(id)).getByRole('button', { name }));
  await openScreen(SOFIA, 'TimesheetReview');
  within(await screen.findByTestId(first!.id)).getByText('Were they there?\nUntil when?');
  await decide(endless.id, 'Approve');
  await screen.findByText(/^This timesheet has no end time/);
  // The missing end is reported instead of the usual question, not on top of it.
  expect(screen.queryByText('Approve timesheet?')).toBeNull();
  await press('OK');
  await decide(first!.id, 'Approve');
  await screen.findByText('Approve timesheet?');
  await backend.fault({ kind: 'slow', path: 'timesheet-approve', delayMs: 1000 });
  // The cards have 'Approve' buttons too; the last one belongs to the sheet that has just opened.
  fireEvent.press(screen.getAllByRole('button', { name: 'Approve' }).at(-1)!);
  // The first sheet is closed while its approval is still under way, and a second one is opened
  // for another entry.
  fireEvent.press(screen.getByLabelText('Close'));
  await decide(second!.id, 'Reject');
  fireEvent.press(await screen.findByRole('radio', { name: /Other/ }));
  await waitFor(() => expect(screen.getByRole('button', { name: 'Send rejection' })).toBeEnabled());
  // The slow approval has gone through by now, while the rejection sheet was still there with its
  // button ready.
  const { data: approved } = await service.from('timesheets').select('status').eq('id', first!.id).single();
  expect(approved).toEqual({ status: 'Approved' });
});

test('what waits in earlier weeks is a tap away, with what people wrote about it', async () => {
  // The entries below spread this first and their own fields last, so a later type, task or note
  // replaces the one given here.
  const hours = { type: 'shift', task: 'Gate 4', status: 'Submitted', contractor: MAYA, flags: [] };
  const day = (time: string) => `2020-03-04T${time}:00Z`;
  const times = { timesheet_date: day('09:00'), time_start: day('09:00'), time_end: day('17:00') };
  const forgotten = {
    type: 'admin',
    task: 'Gate 2',
    flags: ['missed'],
    notes: 'I had no signal',
    time_start: day('10:00'),
  };
  const resubmitted = {
    type: 'admin',
    task: 'Gate 3',
    notes: '[Resubmitted: We sat until 01:20]',
    time_start: day('11:00'),
  };
  // One line for each kind of note. Those recorded offline and those of an earlier rejection are
  // left out by writtenAbout; the others stay and lose their brackets.
  const notes = [
    'Two of us, one radio',
    '[Late check-in: the road was closed]',
    '[Recorded offline: sent 4 minutes later]',
    '[Rejected: Needs revision]',
    '[Resubmitted: I really left at 19:00]',
  ].join('\n');
  await service
    .from('timesheets')
    .insert([
      { ...hours, ...times, task: 'Gate 1', notes: '[Early check-out: Checked out via shift reminder]' },
      { ...hours, ...times, notes },
      { ...hours, ...times, ...forgotten },
      { ...hours, ...times, ...resubmitted },
    ])
    .throwOnError();
  await openScreen(SOFIA, 'TimesheetReview');
  await press(/^\d+ pending entries from earlier weeks$/);
  const written =
    'Two of us, one radio\nLate check-in: the road was closed\nResubmitted: I really left at 19:00';
  await screen.findByText(written);
  // Once the earlier week is open, the line that led there has to be gone.
  expect(screen.queryByText(/from (an )?earlier weeks?$/)).toBeNull();
  await press(/^Approve 4 ·/);
  await screen.findByText('ENTRIES TO APPROVE');
  for (const words of [written, 'I had no signal', 'Resubmitted: We sat until 01:20']) {
    // Each text is there twice: on the card in the list and again in the sheet that asks about all
    // four.
    expect(screen.getAllByText(words)).toHaveLength(2);
  }
  const tasks = screen.getAllByText(/^Gate \d$/).map(({ props }) => String(props.children));
  // The sheet's entries come last on the screen. Those with something to read stand first, by
  // their start at 9, 10 and 11, and Gate 1, which has no words, follows although it was inserted
  // first.
  expect(tasks.slice(-4)).toEqual(['Gate 4', 'Gate 2', 'Gate 3', 'Gate 1']);
  // The four entries share a date that no other test here uses, so it is enough to find them
  // again.
  await service.from('timesheets').delete().eq('timesheet_date', times.timesheet_date).throwOnError();
});

test('providers are told that reviewing is not for them', async () => {
  await openScreen('maya@sentrova.test', 'TimesheetReview');
  await screen.findByText('You do not have permission to review timesheets.');
  // Without permission not even the title of the screen may appear.
  expect(screen.queryByText('Timesheet Review')).toBeNull();
});
