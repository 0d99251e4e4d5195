/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { findUnsavedTexts } from '@/components/editors/unsavedText';
import { forgetReads } from '@/services/data/reads';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { changeShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';
import { press, pressOnceThere } from '@/testing/press';

import { humanValue } from './EventAuditSection';
import { hourLabel, scheduleSummary } from './options/HourlyCounts';

/**
 * Reads and writes the tables directly, beside the app, to prepare data, to check it and to act as
 * somebody else.
 */
const service = backend.serviceClient();
const flip = (name: string) => fireEvent.press(screen.getByRole('switch', { name }));

beforeEach(async () => {
  // Otherwise the event as the last test left it would show first.
  await forgetReads();
  // One test reads the whole table of shifts and expects just its own, so none may be left from
  // the test before.
  await setShifts();
});
// Keeps a function that one test has spied on or replaced from staying so in the next.
afterEach(() => jest.restoreAllMocks());

/**
 * Goes straight to the table and not through event-settings-update, so the faults set on that path
 * do not touch it. That lets it stand for another person's edit while the app's own save hangs or
 * fails. throwOnError ends a test at a failed setup instead of at a puzzling check later.
 */
const change = (fields: object) =>
  service.from('events').update(fields).eq('bubble_id', 'fair').throwOnError();

/**
 * What the database holds, as opposed to what the screen may already show ahead of the answer.
 */
async function stored() {
  return (await service.from('events').select('*').eq('bubble_id', 'fair').single().throwOnError()).data;
}

/**
 * Starts on the options tab, where the switches are, so that no test has to press its way there.
 */
const openOptions = (email: string) =>
  openScreen(email, 'EventSettings', { eventBubbleId: 'fair', initialTab: 'options' });

test('of quick presses the last one wins, and one that is refused is taken back', async () => {
  await change({ use_hourly_count_sms: true, hourly_count_sms_start_hour: 10 });
  await openOptions('dario@sentrova.test');
  await screen.findByText('10:00 AM');
  await backend.fault({ kind: 'slow', path: 'event-settings-update', delayMs: 300 });
  // Four presses within the delay of 300 ms: 10 + 4 is 14, which shows as 2:00 PM.
  for (let count = 0; count < 4; count++) press('Start hour: more');
  // getByText does not wait, so the new hour must be on the screen before any answer has come.
  screen.getByText('2:00 PM');
  await waitFor(async () => expect(await stored()).toMatchObject({ hourly_count_sms_start_hour: 14 }));
  // Checked again after the store, as the answer to an earlier press must not bring its older hour
  // back.
  screen.getByText('2:00 PM');
  // The refusal below is meant for the next press, so the earlier saves have to be over first.
  await waitFor(() => expect(screen.queryByLabelText('Saving')).toBeNull());

  const body = { ok: false, error: { code: 'refused', message: 'The event is locked.' } };
  await backend.fault({ kind: 'refuse', path: 'event-settings-update', status: 409, body });
  press('Start hour: less');
  await screen.findByText('The event is locked.');
  // One press less would be 13, or 1:00 PM. After the refusal the screen is back at the 14 that is
  // stored.
  await screen.findByText('2:00 PM');

  // Saving a text removes the error, which would otherwise seem to be about the text.
  fireEvent.press(screen.getByRole('tab', { name: 'Details' }));
  await screen.findByText('Event Name');
  // The error outlives the change of tab. Only the save that follows takes it away.
  screen.getByText('The event is locked.');
  // Hands the screen an edited text through its route params, as if an editor had returned it,
  // which makes the screen save it.
  navigationRef.setParams({ _edited_event_notes: 'Bring lamps.' } as never);
  await waitFor(() => expect(screen.queryByText('The event is locked.')).toBeNull());
  expect(await stored()).toMatchObject({ event_notes: 'Bring lamps.' });
});

test('a text that could not be saved waits on the phone, also when the app ends, and its writer is told where', async () => {
  await change({ notes: null });
  const openEvent = () => openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  await openEvent();
  await pressOnceThere(/^Reporting Instructions/);
  fireEvent.changeText(await screen.findByLabelText('Reporting Instructions'), 'Park at lot B.');
  // With times set to null the fault lasts until liftFaults, so no repeated attempt gets through
  // either.
  await backend.fault({ kind: 'fail', path: 'event-settings-update', times: null });
  press('Save');
  // Screens below the top one may stay mounted with a Back button of their own, so the last one is
  // pressed.
  fireEvent.press(screen.getAllByRole('button', { name: 'Back' }).at(-1)!);
  // The empty object is for the query's options; the timeout belongs in the third argument. The
  // message comes only once saving has been given up, which can take longer than the usual second.
  await screen.findByText(/What you wrote stays in “Reporting Instructions”/, {}, { timeout: 10_000 });
  // Stands for the end of the app: what is found afterwards must come from the phone's storage and
  // not from a mounted screen.
  await screen.unmount();
  await backend.liftFaults();

  // Somebody else fills the field, which was empty when the first text was begun.
  await change({ notes: 'Ask for Lena.' });
  await openEvent();
  await screen.findByText(/^Your text is not saved yet/);
  press(/^Reporting Instructions/);
  await screen.findByDisplayValue(/^Park at lot B\./);
  press('Save');
  // Both texts were added to an empty field, so neither replaces the other: the writer's own comes
  // first, the other on the next line.
  await waitFor(async () => expect(await stored()).toMatchObject({ notes: 'Park at lot B.\nAsk for Lena.' }));
  await waitFor(() => expect(screen.queryByLabelText('Reporting Instructions')).not.toBeOnTheScreen());
  // Once the text is stored, the notice has to go as well.
  await waitFor(() => expect(screen.queryByText(/^Your text is not saved yet/)).toBeNull());
});

test('a text that arrived, though the app ended before the answer came, no longer counts as unsaved', async () => {
  await change({ notes: null });
  const openEvent = () => openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  await openEvent();
  await pressOnceThere(/^Reporting Instructions/);
  fireEvent.changeText(await screen.findByLabelText('Reporting Instructions'), 'Park at lot C.');
  // The text must have reached the phone's storage before the screen goes, or there would be
  // nothing to find again. Save is never pressed here.
  await waitFor(async () => expect((await findUnsavedTexts()).size).toBe(1));
  await screen.unmount();
  // Stores exactly what was typed, as a save does whose answer nobody was left to hear.
  await change({ notes: 'Park at lot C.' });
  await openEvent();
  await screen.findByText('Park at lot C.');
  // What waits on the phone equals what is stored, so it is dropped without a press on Save.
  await waitFor(async () => expect((await findUnsavedTexts()).size).toBe(0));
});

test('instructions that two write at the same time hold what each of them wrote', async () => {
  await change({ notes: 'Park at lot B.' });
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  fireEvent.press(await screen.findByRole('button', { name: /^Reporting Instructions/ }));
  fireEvent.changeText(await screen.findByDisplayValue('Park at lot B.'), 'Park at lot B. Bring rain gear.');
  // Both start from the same line: the editor adds a sentence behind it, the other person a line
  // before it.
  await change({ notes: 'Ask for Lena.\nPark at lot B.' });
  // Waits until the other text has reached the app. It lies behind the open editor, hence the
  // hidden elements.
  await screen.findByText(/^Ask for Lena/, { includeHiddenElements: true });
  press('Save');
  // The shared line appears once, with the addition of each writer in its place.
  await waitFor(async () =>
    expect(await stored()).toMatchObject({ notes: 'Ask for Lena.\nPark at lot B. Bring rain gear.' }),
  );
});

test('what somebody writes while a text is on its way stays beside it', async () => {
  await change({ event_notes: null });
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  await screen.findByText('Event Name');
  await backend.fault({ kind: 'slow', path: 'event-settings-update', delayMs: 1_500 });
  navigationRef.setParams({ _edited_event_notes: 'Bring radios.' } as never);
  // After 250 of the 1,500 ms the save has been sent but is still held up, so the other text gets
  // written in between.
  await new Promise((done) => setTimeout(done, 250));
  await change({ event_notes: 'Gate 4 is closed.' });
  // Neither text replaces the other, though the field was empty when the first one set out.
  await waitFor(async () =>
    expect(await stored()).toMatchObject({ event_notes: 'Bring radios.\nGate 4 is closed.' }),
  );
});

test('what is corrected after its answer got lost takes the place of what had arrived, unasked', async () => {
  await change({ event_name: 'Autumn Fair', notes: 'Park at lot B.', event_notes: null });
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  // Each round types a text, loses the answer, and then corrects the text. The last entry is what
  // somebody else adds in the meantime.
  for (const [label, column, typed, corrected, theirs] of [
    [
      'Reporting Instructions',
      'notes',
      'Park at lot B. Meet at gate 14.',
      'Park at lot B. Meet at gate 4.',
      '',
    ],
    ['Shift Notes', 'event_notes', 'Bring 14 radios.', 'Bring 4 radios.', '\nGate 4 is closed.'],
    ['Event Name', 'event_name', 'My Fiar', 'My Fair', ''],
  ] as const) {
    await pressOnceThere(new RegExp(`^${label}`));
    fireEvent.changeText(await screen.findByLabelText(label), typed);
    // The save itself goes through; only the app does not hear of it. Three answers are dropped,
    // so that trying again does not tell it either.
    loseAnswer('event-settings-update', 3);
    press('Save');
    // [^] matches line breaks too, so the sentence may stand anywhere in the message.
    await screen.findByText(/^[^]*What you wrote stays in/, {}, { timeout: 10_000 });
    press('OK');
    // The proof that the text arrived although its writer was just told otherwise.
    expect(await stored()).toMatchObject({ [column]: typed });
    await change({ [column]: typed + theirs });
    // For the shift notes this waits until the other person's line has reached the app, so that
    // the correction is saved with that line known.
    await screen.findAllByText(new RegExp(theirs.trim()), { includeHiddenElements: true });
    fireEvent.changeText(screen.getByLabelText(label), corrected);
    await pressOnceThere('Save');
    // In the shift notes the 14 becomes 4 and the line about the gate stays. Adding the correction
    // to what had arrived would leave both numbers standing. No question is answered on the way,
    // so one that came up would fail the test here.
    await waitFor(async () => expect(await stored()).toMatchObject({ [column]: corrected + theirs }));
    await waitFor(() => expect(screen.queryByLabelText(label)).not.toBeOnTheScreen());
  }
});

describe('what is corrected before its writer knows whether it has arrived takes the place of that', () => {
  // Expects an open editor and ends when it has closed, which is the sign that the save was
  // accepted.
  const correct = async (label: string, corrected: string) => {
    fireEvent.changeText(await screen.findByLabelText(label), corrected);
    await pressOnceThere('Save');
    await waitFor(() => expect(screen.queryByLabelText(label)).not.toBeOnTheScreen(), { timeout: 5000 });
  };
  // Waits for the editor to go, as the same label is looked up again when it is reopened.
  const goBack = async (label: string) => {
    fireEvent.press(screen.getAllByRole('button', { name: 'Back' }).at(-1)!);
    await waitFor(() => expect(screen.queryByLabelText(label)).not.toBeOnTheScreen());
  };
  // Column, text before, text first sent, and correction. The last row corrects the name back to
  // what it was before: that must still be saved, although it equals the text the editor began
  // with. The first row takes back one half of the change and keeps the other.
  const texts = [
    ['notes', 'Meet at gate 4.', 'Meet at gate 14. Bring radios.', 'Meet at gate 4. Bring radios.'],
    ['notes', 'Park at lot B.', 'Park at lot B. Meet at gate 14.', 'Park at lot B. Meet at gate 4.'],
    ['event_name', 'Autumn Fair', 'My Fiar', 'My Fair'],
    ['event_name', 'Autumn Fair', 'My Fair', 'Autumn Fair'],
  ] as const;
  // The literal types that as const keeps limit column to the two names in the table. The old text
  // has to be on the screen before the editor opens, so that the editor starts from it. Returns
  // the label for the later steps.
  const open = async (column: (typeof texts)[number][0], before: string) => {
    await change({ [column]: before });
    await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
    await screen.findAllByText(before);
    const label = column === 'notes' ? 'Reporting Instructions' : 'Event Name';
    await pressOnceThere(new RegExp(`^${label}`));
    await screen.findByLabelText(label);
    return label;
  };

  test.each(texts)(
    'in an editor that was left and opened again: %s, %s',
    async (column, before, typed, now) => {
      const label = await open(column, before);
      fireEvent.changeText(screen.getByLabelText(label), typed);
      // Holds the first text up for a second, long enough to leave the editor and open it again
      // before the text arrives.
      await backend.fault({ kind: 'slow', path: 'event-settings-update', delayMs: 1000 });
      press('Save');
      await goBack(label);
      await pressOnceThere(new RegExp(`^${label}`));
      // The editor opened again shows what was sent, not the older text that the event may still
      // hold.
      await screen.findByDisplayValue(typed);
      await correct(label, now);
      // The first text may arrive after the correction.
      await new Promise((done) => setTimeout(done, 1000));
      // Read only after the delay has passed, so a first text that comes in late and overwrites
      // the correction would be noticed.
      expect(await stored()).toMatchObject({ [column]: now });
    },
  );

  test.each(texts)('while nothing is told live: %s, %s', async (column, before, typed, now) => {
    const label = await open(column, before);
    // The app can no longer learn from live changes that its text has arrived. This lasts until
    // liftFaults.
    await backend.fault({ kind: 'fail', path: 'realtime', times: null });
    await backend.fault({ kind: 'cut' });
    fireEvent.changeText(screen.getByLabelText(label), typed);
    // The text is stored, but its writer is told that it was not, and without live news nothing
    // corrects that.
    loseAnswer('event-settings-update', 3);
    press('Save');
    await screen.findByText(/^[^]*What you wrote stays in/, {}, { timeout: 10_000 });
    press('OK');
    expect(await stored()).toMatchObject({ [column]: typed });
    // The correction fails once, too, and waits while its writer does something else.
    fireEvent.changeText(screen.getByLabelText(label), now);
    // Requests to the events table now fail as well, so the app cannot look up what is stored.
    await backend.fault({ kind: 'fail', path: '/rest/v1/events', times: null });
    await pressOnceThere('Save');
    await pressOnceThere('OK');
    fireEvent.press(screen.getAllByRole('button', { name: 'Back' }).at(-1)!);
    // Leaves the editor while the correction is still unsaved, and keeps it on the phone.
    await pressOnceThere('Keep for later');
    await backend.liftFaults();
    await pressOnceThere(new RegExp(`^${label}`));
    // Types the same correction once more, now with all faults lifted, and it must replace the
    // first text instead of being joined to it.
    await correct(label, now);
    expect(await stored()).toMatchObject({ [column]: now });
  });
});

test('whoever would write over a name that somebody else has just given the event is asked', async () => {
  await change({ event_name: 'Autumn Fair' });
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  // Opens the editor and types the new name, but does not save, which leaves room for somebody
  // else to be faster.
  const rename = async (before: string) => {
    fireEvent.press(await screen.findByRole('button', { name: /^Event Name/ }));
    fireEvent.changeText(await screen.findByDisplayValue(before), 'My Fair');
  };
  await rename('Autumn Fair');
  // Unlike the instructions above, two names are not joined: one has to give way, so the writer is
  // asked.
  await change({ event_name: "Lena's Fair" });
  press('Save');
  await screen.findByText(/It now says: Event Name: Lena's Fair/);
  press('Cancel');
  // Cancel leaves the other person's name as it is.
  expect(await stored()).toMatchObject({ event_name: "Lena's Fair" });
  // What was typed is still there.
  await pressOnceThere('Save');
  await screen.findByText(/It now says: Event Name: Lena's Fair/);
  press('Save mine');
  await waitFor(async () => expect(await stored()).toMatchObject({ event_name: 'My Fair' }));

  // The name is already the one that rename types, so this only opens the editor; the line below
  // enters the new name.
  await rename('My Fair');
  fireEvent.changeText(await screen.findByDisplayValue('My Fair'), 'Our Fair');
  await backend.fault({ kind: 'slow', path: 'event-settings-update', delayMs: 1_500 });
  press('Save');
  // This time the other name comes while the save is under way and not before it. The question
  // must come up all the same.
  await new Promise((done) => setTimeout(done, 250));
  await change({ event_name: "Sofia's Fair" });
  await screen.findByText(/It now says: Event Name: Sofia's Fair/);
  press('Save mine');
  await waitFor(async () => expect(await stored()).toMatchObject({ event_name: 'Our Fair' }));
});

test('whoever renames an event that has just been deleted is told so, and can copy the name', async () => {
  // An event of its own, because the other tests still need the usual one after this.
  const brief = { bubble_id: 'brief', event_name: 'Brief Fair' };
  await service.from('events').insert(brief).throwOnError();
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'brief' });
  fireEvent.press(await screen.findByRole('button', { name: /^Event Name/ }));
  fireEvent.changeText(await screen.findByDisplayValue('Brief Fair'), 'My Fair');
  // Deleted behind the open editor, so the app finds out at the latest when it saves.
  await service.from('events').delete().eq('bubble_id', 'brief').throwOnError();
  press('Save');
  await screen.findByText(/^This event was deleted/);
  // The name must still be in the field, or there would be nothing to copy.
  await screen.findByDisplayValue('My Fair');
});

test("reports that are switched on without recipients go to the venue's", async () => {
  // One recipient is a bare string and the other an object. Both are valid in a venue, and both
  // end up as objects in the event.
  const venue = {
    bubble_id: 'hall',
    name: 'Hall',
    report_recipients: ['a@hall.test', { email: 'b@hall.test' }],
  };
  // Updates the venue if it is already there, so that the test can run again on the same database.
  await service.from('venues').upsert(venue, { onConflict: 'bubble_id' }).throwOnError();
  // Both halves of the condition: the reports are off, and nobody is entered to get them.
  await change({ venue: 'hall', use_progress_reports: false, progress_report_recipients: null });
  await openOptions('dario@sentrova.test');
  await screen.findByText('Enable Fast Track');
  flip('Scheduled Progress Reports');
  // One press has to store the switch and the recipients.
  await waitFor(async () =>
    expect(await stored()).toMatchObject({
      use_progress_reports: true,
      progress_report_recipients: [{ email: 'a@hall.test' }, { email: 'b@hall.test' }],
    }),
  );
});

test('an event takes its shifts to its new state, and whoever moves it hears what to check', async () => {
  // Two venues in different states and time zones, each with a recipient of its own.
  const venues = [
    ['ironbridge', 'NJ'],
    ['pier', 'IL'],
  ].map(([bubble_id, state]) => ({ bubble_id, state, report_recipients: [`chief@${bubble_id}.test`] }));
  await service.from('venues').upsert(venues, { onConflict: 'bubble_id' }).throwOnError();
  const times = { start_date: inHours(1), end_date: inHours(9) };
  // The event already has the recipients of both venues. After the move only the old venue's is
  // worth a warning.
  const progress_report_recipients = [{ email: 'chief@ironbridge.test' }, { email: 'chief@pier.test' }];
  await change({ ...times, venue: null, time_zone: 'America/New_York' });
  await change({ state: 'NJ', venue: 'ironbridge', use_progress_reports: true, progress_report_recipients });
  // One shift for each rule: already begun, seen only in the old state, seen in two states, and
  // seen everywhere.
  await setShifts(
    { bubble_id: 'begun', at: -1, state_visibility: ['NJ'] },
    { bubble_id: 'old state', state_visibility: ['NJ'] },
    { bubble_id: 'two states', state_visibility: ['NJ', 'NY'] },
    { bubble_id: 'everywhere', state_visibility: null },
  );
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  await screen.findByText('Event Name');
  // The venue travels as JSON, since it consists of an id and a name.
  navigationRef.setParams({ _edited_venue: JSON.stringify({ id: 'pier', name: 'IL / Pier' }) } as never);
  // The letter classes take both daylight and standard time, so the test passes at any time of the
  // year.
  await screen.findByText(/now runs .* C[DS]T, not .* E[DS]T/);
  await screen.findByText("The event's reports still go to chief@ironbridge.test.");
  // The recipients are left alone: the move only points them out.
  expect(await stored()).toMatchObject({ state: 'IL', progress_report_recipients });
  const { data: shifts } = await service.from('shifts').select('bubble_id, state_visibility').throwOnError();
  // Only the shift that has yet to begin and was seen in the old state alone moves along. Those
  // that have begun, name two states or have no limit keep what they had. Keyed by id, as the
  // query sets no order.
  expect(Object.fromEntries(shifts.map((shift) => [shift.bubble_id, shift.state_visibility]))).toEqual({
    begun: ['NJ'],
    'old state': ['IL'],
    'two states': ['NJ', 'NY'],
    everywhere: null,
  });
});

test('recipients whom others add or take off meanwhile stay so, however many are changed here', async () => {
  const { data: people } = await service
    .from('chat_users')
    .select('id, display_name')
    .in('display_name', ['Grace Lin', 'Maya Torres', 'Sofia Marsh'])
    .order('display_name')
    .throwOnError();
  // Relies on the order by name in the query: without it the ids could land in the wrong
  // variables.
  const [grace, maya, sofia] = people.map(({ id }) => id as string);
  const mails = (...names: string[]) => names.map((name) => ({ email: `${name}@hall.test` }));
  await change({
    venue: null,
    use_progress_reports: true,
    progress_report_recipients: ['a@hall.test', ...mails('b')],
    use_hourly_count_sms: true,
    hourly_count_sms_recipients: [grace, maya],
  });
  await openOptions('dario@sentrova.test');
  const removeGrace = await screen.findByRole('button', { name: 'Remove Grace Lin' });
  // Slows the saves down and returns a second step that waits 250 ms. The test makes its changes
  // between the two, so that they are on their way when somebody else writes.
  const onItsWay = async () => {
    await backend.fault({ kind: 'slow', path: 'event-settings-update', delayMs: 1_500 });
    return () => new Promise((done) => setTimeout(done, 250));
  };

  let meanwhile = await onItsWay();
  // Three additions in a row, without waiting for the save of the one before.
  for (const name of ['c', 'd', 'e']) {
    fireEvent.changeText(screen.getByPlaceholderText('name@sentrova.com'), `${name}@hall.test`);
    press('Add');
  }
  await meanwhile();
  // Somebody else takes a off and adds x. Of the stored a and b that leaves b and x, and the three
  // added here follow: b, x, c, d, e. Writing the whole list from the screen would bring a back
  // and lose x.
  await change({ progress_report_recipients: mails('b', 'x') });
  await waitFor(async () =>
    expect(await stored()).toMatchObject({ progress_report_recipients: mails('b', 'x', 'c', 'd', 'e') }),
  );

  meanwhile = await onItsWay();
  fireEvent.press(removeGrace);
  await meanwhile();
  // The other write still holds the person being removed here and adds a third. The removal and
  // the addition both count, so the last two remain.
  await change({ hourly_count_sms_recipients: [grace, maya, sofia] });
  await waitFor(async () =>
    expect(await stored()).toMatchObject({ hourly_count_sms_recipients: [maya, sofia] }),
  );
});

test('whoever could not be added to the reports need not be typed again', async () => {
  const { data: people } = await service
    .from('chat_users')
    .select('id, display_name')
    .in('display_name', ['Grace Lin', 'Sofia Marsh'])
    .order('display_name')
    .throwOnError();
  const [grace, sofia] = people.map(({ id }) => id as string);
  await change({
    use_progress_reports: true,
    progress_report_recipients: [],
    use_hourly_count_sms: true,
    hourly_count_sms_recipients: [grace],
  });
  await openOptions('dario@sentrova.test');
  await screen.findByRole('button', { name: 'Remove Grace Lin' });
  const body = { ok: false, error: { code: 'refused', message: 'The event is locked.' } };
  // A function, because the refusal is set up twice: for an address and later for a member of
  // staff.
  const refuse = () => backend.fault({ kind: 'refuse', path: 'event-settings-update', status: 409, body });
  const field = screen.getByPlaceholderText('name@sentrova.com');
  await refuse();
  fireEvent.changeText(field, 'c@hall.test');
  press('Add');
  // Typed but not added, to see that the refused address does not wipe out what is being typed.
  fireEvent.changeText(field, 'd@hall.test');
  // The refused address returns in front of the one just typed, with a comma between them.
  await waitFor(() => expect(field).toHaveProp('value', 'c@hall.test, d@hall.test'));
  // A single press adds both addresses from the field.
  press('Add');
  await waitFor(async () =>
    expect(await stored()).toMatchObject({
      progress_report_recipients: [{ email: 'c@hall.test' }, { email: 'd@hall.test' }],
    }),
  );
  expect(field).toHaveProp('value', '');

  // All answers get lost, but the address is stored.
  loseAnswer('event-settings-update', 3);
  fireEvent.changeText(field, 'e@hall.test');
  press('Add');
  // Allows up to 20 seconds, as the save ends only after several lost answers.
  await waitFor(() => expect(screen.queryByLabelText('Saving')).toBeNull(), { timeout: 20_000 });
  screen.getByRole('button', { name: 'Remove e@hall.test' });
  expect(field).toHaveProp('value', '');

  fireEvent.changeText(screen.getByPlaceholderText('Search staff by name…'), 'Sofia');
  await refuse();
  await pressOnceThere(/^Sofia Marsh/);
  // The person shows in the list at first and is taken off again when the refusal arrives.
  await screen.findByRole('button', { name: 'Remove Sofia Marsh' });
  await waitFor(() => expect(screen.queryByRole('button', { name: 'Remove Sofia Marsh' })).toBeNull());
  // The search result is still there, so one press is enough to try again, without typing the name
  // anew.
  press(/^Sofia Marsh/);
  await waitFor(async () =>
    expect(await stored()).toMatchObject({ hourly_count_sms_recipients: [grace, sofia] }),
  );
});

test('a report that nobody would get says so until the event has recipients', async () => {
  await change({ use_progress_reports: true, progress_report_recipients: [] });
  // Schedules point to the event by its id, not by the bubble_id that the settings screen is
  // opened with.
  const eventId = (await stored()).id;
  const period = { period_start_at: inHours(1), period_end_at: inHours(2) };
  await service
    .from('event_progress_report_schedules')
    .insert({ event_id: eventId, ...period })
    .throwOnError();
  const event = { eventId, eventName: 'Fair', canEdit: true };
  await openScreen('dario@sentrova.test', 'ProgressReportSchedules', event);
  await screen.findByText(/^Fires .*, but nobody gets it/);
  // Changed while the screen is open, which has to notice by itself.
  await change({ progress_report_recipients: [{ email: 'a@hall.test' }] });
  await waitFor(() => expect(screen.queryByText(/nobody gets it/)).toBeNull());
  // The line about the report is still there, so only its warning has gone.
  screen.getByText(/^Fires /);
});

test('of two reports that are switched off right after each other, both stay off', async () => {
  await change({ use_progress_reports: true });
  const eventId = (await stored()).id;
  const schedules = service.from('event_progress_report_schedules');
  const period = { event_id: eventId, period_start_at: inHours(1), period_end_at: inHours(2) };
  const labels = ['Noon', 'Night'];
  await schedules.insert(labels.map((label) => ({ ...period, label }))).throwOnError();
  await openScreen('dario@sentrova.test', 'ProgressReportSchedules', {
    eventId,
    eventName: 'Fair',
    canEdit: true,
  });
  await screen.findByRole('switch', { name: 'Send Noon' });
  // Slows only the updates, as PATCH is the method they use; loading the list keeps its usual
  // speed.
  await backend.fault({
    kind: 'slow',
    path: 'event_progress_report_schedules',
    method: 'PATCH',
    delayMs: 500,
  });
  // No wait between the two, so the second switch is pressed while the first update is still held
  // up.
  for (const label of labels) flip(`Send ${label}`);
  await waitFor(async () => {
    const { data } = await schedules.select('enabled').in('label', labels).throwOnError();
    // The answer to one update must not bring back the older state of the other report.
    expect(data).toEqual([{ enabled: false }, { enabled: false }]);
  });
});

test('the dispatch board goes only after a look at what is open on it', async () => {
  await change({ use_cad: true });
  // Here event_id holds the event's bubble_id, unlike in the schedules of the reports.
  const call = { event_id: 'fair', status: 'Pending', incident_num: 7 };
  await service.from('cad_incidents').insert(call).throwOnError();
  await openOptions('dario@sentrova.test');
  await screen.findByText('Enable Fast Track');
  // Opens the modal and saves nothing, so the open incident can be seen before anything is
  // decided.
  flip('Enable Deployment Mode');
  await screen.findByText('1 open incident right now');
  screen.getByText('• Incident #7');
  press('Keep On');
  // Keeping it on leaves the column as it was.
  expect(await stored()).toMatchObject({ use_cad: true });
  // The modal has closed, so the second decision begins at the switch again.
  flip('Enable Deployment Mode');
  press('Turn Off');
  await waitFor(async () => expect(await stored()).toMatchObject({ use_cad: false }));
});

test('who schedules nobody can keep the shifts outside the event, but is not offered to delete them', async () => {
  // Both shifts lie within the event at first and outside it once it ends two hours from now. The
  // second is cancelled and should not be counted.
  await setShifts(
    { bubble_id: 'a', at: 30, provider: MAYA },
    { bubble_id: 'b', at: 31, provider: HANA, status: 'Cancelled' },
  );
  await change({ start_date: inHours(1), end_date: inHours(60), time_zone: 'America/New_York' });
  await openScreen('dario@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  // Kept in a variable, as the stored end is compared with this very moment further down.
  const end = inHours(2);
  await screen.findByText('Event Name');
  // The event begins in one hour, so an end right now lies before its beginning.
  navigationRef.setParams({ _edited_end_date: inHours(0) } as never);
  await screen.findByText('The event must end after it begins.');
  // An end that is refused must not raise the question about the shifts.
  expect(screen.queryByText(/outside the event/)).toBeNull();
  navigationRef.setParams({ _edited_end_date: end } as never);
  // One and not two: the cancelled shift does not count.
  await screen.findByText(/leaves 1 shift outside the event/);
  expect(screen.queryByRole('button', { name: /^Delete/ })).toBeNull();
  press('Keep all');
  // Compares moments instead of strings, as the database may write the same time in another form.
  await waitFor(async () => expect(Date.parse((await stored()).end_date)).toBe(Date.parse(end)));
});

test('a shift that somebody gets or moves while its deletion is decided on stays', async () => {
  // Three shifts at the same hour and without a provider, so that only what happens to them later
  // tells them apart.
  await setShifts(
    { bubble_id: 'filled', at: 30 },
    { bubble_id: 'moved', at: 30 },
    { bubble_id: 'open', at: 30 },
  );
  await change({ start_date: inHours(1), end_date: inHours(60), time_zone: 'America/New_York' });
  // A different user than in the test before: this one is offered the deletion.
  await openScreen('sofia@sentrova.test', 'EventSettings', { eventBubbleId: 'fair' });
  await screen.findByText('Event Name');
  navigationRef.setParams({ _edited_end_date: inHours(2) } as never);
  await screen.findByRole('button', { name: 'Delete (3)' });
  // From here on the question on the screen is out of date: one shift gets a provider, and the
  // next one moves to where it fits into the shortened event.
  await changeShift('filled', { provider: MAYA, status: 'Assigned' });
  await changeShift('moved', { shift_start_date: inHours(1), shift_end_date: inHours(2) });
  // The button still counts three, but each shift has to be judged by its state at the moment of
  // deletion.
  press('Delete (3)');
  await screen.findByText(/^Some shifts could not be deleted/);
  const { data: left } = await service.from('shifts').select('bubble_id').order('bubble_id').throwOnError();
  // Only the untouched shift is gone. The query reads the whole table, so a leftover from another
  // test would show up here.
  expect(left).toEqual([{ bubble_id: 'filled' }, { bubble_id: 'moved' }]);
});

// In a list, strings stay as they are and objects become JSON, joined by commas. A time in a
// string is not reformatted.
test.each([
  [null, '—'],
  [false, 'off'],
  [[], '(empty)'],
  [['Halvoric', { email: 'a@b.c' }], 'Halvoric, {"email":"a@b.c"}'],
  ['2026-07-04T18:00:00Z', '2026-07-04T18:00:00Z'],
])('the history writes %j as %s', (value, text) => expect(humanValue(value)).toBe(text));

test('the hours of the count are told in words, also those that never come', () => {
  // 0 and 12 are the two hours where the remainder of 12 is 0 and has to be written as 12.
  expect([0, 12, 23].map(hourLabel)).toEqual(['12:00 AM', '12:00 PM', '11:00 PM']);
  // Takes null as well, to reach the default hours. Without a time zone the sentence ends without
  // brackets.
  const hours = (start: number | null, end: number | null, interval: number | null) => ({
    hourly_count_sms_start_hour: start,
    hourly_count_sms_end_hour: end,
    hourly_count_sms_interval_hours: interval,
    timeZone: null,
  });
  // Nothing but the interval is set, so 10 and 23 come from the defaults.
  expect(scheduleSummary(hours(null, null, 3))).toBe(
    "Texts every 3 hours from 10:00 AM to 11:00 PM, in the event's time zone.",
  );
  // 23 lies after 10, and hours that run past midnight are not supported, so the warning replaces
  // the schedule.
  expect(scheduleSummary(hours(23, 10, 1))).toMatch(/^Start hour is after end hour/);
});
