/** @jest-environment ./src/testing/withBackend.ts */
import AsyncStorage from '@react-native-async-storage/async-storage';
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { Dimensions } from 'react-native';

import { editableShift } from '@/api/scheduling/shifts/editableShift';
import { searchPicker } from '@/components/editors/pickers';
import type { SearchPickerItem } from '@/components/editors/searchResult';
import { assignmentPicker, type AssignmentResult } from '@/components/scheduling/placePickers';
import { ScrollToContext } from '@/components/screen/scrollTo';
import { queries } from '@/services/data/reads';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { loseAnswer, loseSignalAfter } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { changeShift, readShift, setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';
import { renderInApp } from '@/testing/render';

import type { ShiftFormState } from './shiftForm';
import { TimeFields } from './ShiftFields';

const SOFIA = 'sofia@sentrova.test';
/**
 * Reads and writes the tables directly, beside the session of the app under test. The tests use it
 * for their setup, for a colleague's changes and to see what was really stored.
 */
const service = backend.serviceClient();

/** An event whose clocks differ from those of most computers that run the tests. */
const EVENT = {
  time_zone: 'America/Los_Angeles',
  state: 'NY',
  start_date: '2031-07-04T07:00:00Z',
  end_date: '2031-07-06T07:00:00Z',
  auto_publish_on_assign: false,
};
/**
 * The same instant as the end date in `EVENT`, but spelled as the database returns it, since the
 * tests compare it as a string.
 */
const EVENT_ENDS = '2031-07-06T07:00:00+00:00';

// Cached reads would otherwise answer the next test with the rows of the last one.
beforeEach(async () => {
  queries.clear();
  // Drafts that a test leaves unsaved must not appear in the next one.
  await AsyncStorage.clear();
});
// Some faults last until they are lifted. A test that fails before it lifts its own would
// otherwise pass them on to the next.
afterEach(() => backend.liftFaults());

/**
 * Resets the event to `EVENT`, with `fields` laid over it, so a second call also undoes what an
 * earlier one had overridden. The event's row must exist already, because an update that matches
 * no row changes nothing and raises no error. The tent is upserted, so it may be there from an
 * earlier test.
 */
async function setFair(fields: object = {}) {
  await service
    .from('events')
    .update({ ...EVENT, ...fields })
    .eq('bubble_id', 'fair')
    .throwOnError();
  const tent = { bubble_id: 'tent', facility_name: 'North Tent', event: 'fair' };
  await service.from('medical_facilities').upsert(tent, { onConflict: 'bubble_id' }).throwOnError();
}

const pickTent = () => pick(/^Medical Facility/, { mode: 'facility', id: 'tent', label: 'North Tent' });

/** Chooses a tent or unit, as if its picker had returned it. */
async function pick(button: string | RegExp, place: AssignmentResult) {
  await press(button);
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('AssignmentPicker'));
  // The answer goes into the picker's slot while the picker is in front, and the form takes it up
  // on the way back. The field key has to be the one under which the form waits for it.
  assignmentPicker.slot.set({
    fieldKey: 'assignmentSelection',
    value: assignmentPicker.write(place),
  });
  act(() => navigationRef.goBack());
  // Waiting for the label makes sure that the form has taken the answer before the test goes on.
  await screen.findByText(place.label);
}

/** Chooses what is searched by its name, as if the search had returned it. */
async function search(button: RegExp, fieldKey: string, found: SearchPickerItem) {
  await press(button);
  await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('SearchPicker'));
  // Works as `pick` does, but the field key is a parameter here, because the staff and event
  // fields share this picker.
  searchPicker.slot.set({ fieldKey, value: searchPicker.write(found) });
  act(() => navigationRef.goBack());
  await screen.findByText(found.name);
}

const storedShifts = async () =>
  (await service.from('shifts').select().eq('event', 'fair').throwOnError()).data!;
const endOfFair = async () =>
  (await service.from('events').select('end_date').eq('bubble_id', 'fair').single().throwOnError()).data
    .end_date;

describe('a new shift', () => {
  const params = { preselectedEventId: 'fair', preselectedEventName: 'Autumn Fair' };

  test("is stored once as a draft, at the times of the event's clocks", async () => {
    await setShifts();
    await setFair();
    await openScreen(SOFIA, 'CreateShift', { ...params, defaultDate: '2031-07-05' });
    await screen.findByText(/Times shown in event timezone \(P[DS]T\)/);
    await screen.findByText('Pick a medical facility for this shift.');
    await pickTent();
    // Creating fails until the fault is lifted, so the first press ends in an error and the second
    // is a retry of the same draft.
    await backend.fault({ kind: 'fail', path: '/shifts', times: null });
    await press('Create Shift');
    await screen.findByText('Error');
    await press('OK');
    await backend.liftFaults();
    await press('Create Shift');
    await screen.findByText('EMT shift for "Autumn Fair" saved as Unpublished.');
    // The list has exactly one element, which shows that the retry left no second shift. The
    // default day runs from 8:00 to 20:00 on the event's clocks. Los Angeles is seven hours behind
    // UTC in July, so that is 15:00 on July 5 to 03:00 on July 6 in UTC. The state comes from the
    // event.
    expect(await storedShifts()).toEqual([
      expect.objectContaining({
        status: 'Unpublished',
        assigned_facility: 'tent',
        state_visibility: ['NY'],
        shift_start_date: '2031-07-05T15:00:00+00:00',
        shift_end_date: '2031-07-06T03:00:00+00:00',
        tech_bag_required: true,
      }),
    ]);
    await press('OK');
    await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('Blank'));
  });

  test('that was begun is found again as it was left, also after editors have handed texts back to it', async () => {
    await setShifts();
    await setFair();
    const open = () => openScreen(SOFIA, 'CreateShift', params);
    await open();
    // The second round shows that a later answer from the same editor replaces the earlier one, on
    // the form and in the draft that is found after reopening.
    for (const notes of ['Bring the cart', 'Bring the ramp']) {
      await press(/^Notes/);
      fireEvent.changeText(await screen.findByLabelText('Shift Notes'), notes);
      await press('Save');
      await waitFor(() => expect(navigationRef.getCurrentRoute()?.name).toBe('CreateShift'));
      await screen.findByText(notes);
    }
    await screen.unmount();
    await open();
    expect(await screen.findByText('Bring the ramp')).toBeOnTheScreen();
  });

  test("waits for its event's zone, and widens the event only when asked to", async () => {
    await setShifts();
    await setFair();
    await backend.fault({ kind: 'refuse', path: '/events', times: null });
    // July 8 lies after the event's end on July 6, so once the event has loaded, saving has to ask
    // whether to extend it.
    await openScreen(SOFIA, 'CreateShift', { ...params, defaultDate: '2031-07-08' });
    await screen.findByText("The event's times and zone didn't load.");
    await pickTent();
    // Looks the buttons up at each call, so that the later wait sees their present state and not
    // that of an earlier render.
    const waiting = () => [/^Staff/, 'Create Shift'].map((name) => screen.getByRole('button', { name }));
    for (const button of waiting()) expect(button).toBeDisabled();
    // The event also loads when the form is back in front. That has to fail, too, or there is nothing left to try again.
    await waitFor(() => expect(queries.isFetching()).toBe(0));
    await backend.liftFaults();
    await press('Try again');
    await waitFor(() => waiting().forEach((button) => expect(button).toBeEnabled()));
    await press('Create Shift');
    await press('Edit Date');
    // Choosing to edit the date ends the save before anything is written.
    expect(await storedShifts()).toEqual([]);
    // Refuses the writing of the shift after the scheduler has agreed to extend the event. The
    // test doesn't lift this fault, and the next attempt goes through.
    await backend.fault({ kind: 'refuse', path: '/shifts', method: 'POST' });
    await press('Create Shift');
    await press('Save & Extend');
    await press('OK');
    // A refused shift must not leave a longer event behind, so both are read together: no shift,
    // and the old end.
    expect([await storedShifts(), await endOfFair()]).toEqual([[], EVENT_ENDS]);
    await press('Create Shift');
    await press('Save & Extend');
    await screen.findByText('Shift Created');
    // The event now ends with the shift, at 20:00 on July 8 in Los Angeles, which is 03:00 on July
    // 9 in UTC.
    expect(await endOfFair()).toBe('2031-07-09T03:00:00+00:00');
  });

  test('whose answer got lost makes the event no longer, and the next one is another shift, which does', async () => {
    await setShifts();
    await setFair();
    await openScreen(SOFIA, 'CreateShift', { ...params, defaultDate: '2031-07-08' });
    await pickTent();
    loseAnswer('shifts', 3);
    await press('Create Shift');
    await press('Save & Extend');
    await press('OK');
    // The shift was stored although the form heard nothing of it, and the event keeps its old end.
    expect([(await storedShifts()).length, await endOfFair()]).toEqual([1, EVENT_ENDS]);
    // With a changed value the form no longer describes the shift that was stored, so the next
    // press has to count as another shift and not as a repetition of the first.
    fireEvent.press(screen.getByRole('switch', { name: 'Tech Bag Required' }));
    await press('Create Shift');
    // Confirms that a second shift is wanted. The count then goes from 1 to 2, and this time the
    // event's end moves along.
    await press('Add another');
    await press('Save & Extend');
    await screen.findByText('Shift Created');
    expect([(await storedShifts()).length, await endOfFair()]).toEqual([2, '2031-07-09T03:00:00+00:00']);
  });

  test('whose event is deleted meanwhile says so, and goes to another one with all but its tent and staff', async () => {
    await setShifts();
    await setFair();
    // A separate event is used since the test deletes it, while the fair has to remain as the one
    // to move to.
    const gone = { bubble_id: 'gone', event_name: 'Harbor Lights', ...EVENT };
    await service.from('events').insert(gone).throwOnError();
    await openScreen(SOFIA, 'CreateShift', {
      preselectedEventId: 'gone',
      preselectedEventName: 'Harbor Lights',
    });
    await pickTent();
    await search(/^Staff/, 'staffSelection', { id: HANA, name: 'Hana Wells', role: 'EMT' });
    fireEvent.press(screen.getByRole('switch', { name: 'Tech Bag Required' }));
    await service.from('events').delete().eq('bubble_id', 'gone').throwOnError();
    await screen.findByText(/^This event was deleted/);
    expect(screen.getByRole('button', { name: 'Create Shift' })).toBeDisabled();

    await press('Clear the event');
    await search(/^Event/, 'eventSelection', { id: 'fair', name: 'Autumn Fair' });
    // The tent has to be picked again, because `withEvent` clears the place and the staff member
    // along with the event.
    await pickTent();
    await press('Create Shift');
    await screen.findByText('EMT shift for "Autumn Fair" saved as Unpublished.');
    // The switch that was turned off before the event vanished is still off, while the provider
    // chosen for the old event is gone.
    expect(await storedShifts()).toEqual([
      expect.objectContaining({ tech_bag_required: false, provider: null }),
    ]);
  });
});

describe('an existing shift', () => {
  // Stores shift `a` and opens its form. By default the event runs from a day ago to ten days
  // ahead, which suits shifts set relative to now; tests with fixed dates pass `EVENT` instead.
  // `place` is the text that shows that the form has loaded, so it must fit the stored shift or
  // its draft. The result is the row's own id, which differs from the `a` that the form is opened
  // with.
  async function edit(shift: Record<string, unknown>, event: object = {}, place = 'North Tent') {
    const ids = await setShifts({ bubble_id: 'a', assigned_facility: 'tent', ...shift });
    await setFair({ start_date: inHours(-24), end_date: inHours(240), ...event });
    await openScreen(SOFIA, 'EditShift', { shiftId: 'a' });
    await screen.findByText(place);
    return ids.a!;
  }

  describe('is worked in one place', () => {
    // Both columns are named, the other one as null, so a match also proves that the former place
    // was cleared.
    const inTent = (id: string) => ({ assigned_facility: id, assigned_unit: null });
    const inUnit = (id: string) => ({ assigned_facility: null, assigned_unit: id });
    const SOUTH = { mode: 'facility', id: 'south', label: 'South Tent' } as const;
    const MEDIC_2 = { mode: 'unit', id: 'medic2', label: 'Medic 2' } as const;

    beforeEach(async () => {
      const south = { bubble_id: 'south', facility_name: 'South Tent', event: 'fair' };
      const units = [1, 2].map((number) => ({
        bubble_id: `medic${number}`,
        unit_id_searchable: `Medic ${number}`,
        event_id: 'fair',
      }));
      await service.from('medical_facilities').upsert(south, { onConflict: 'bubble_id' }).throwOnError();
      await service.from('cad_units').upsert(units, { onConflict: 'bubble_id' }).throwOnError();
    });

    // The first two texts fill the title. The others are the label shown at first, the stored
    // place, one's own choice, the colleague's choice, and the label by which the question names
    // the colleague's choice.
    test.each([
      ['another tent', 'a unit', 'North Tent', inTent('tent'), SOUTH, inUnit('medic1'), 'Medic 1'],
      ['another unit', 'a tent', 'Medic 1', inUnit('medic1'), MEDIC_2, inTent('south'), 'South Tent'],
      ['a unit', 'another tent', 'North Tent', inTent('tent'), MEDIC_2, inTent('south'), 'South Tent'],
    ])(
      'given %s while a colleague gives it %s, it asks whose counts',
      async (_mine, _theirs, shown, stored, mine, theirs, told) => {
        await edit(stored, { use_cad: true }, shown);
        // True for the third row alone, where a shift in a tent is given a unit. The form must be
        // switched to the other kind before it offers the field for units. In the second row the
        // stored tent is null, so the present unit is changed directly.
        const isOtherKind = mine === MEDIC_2 && stored.assigned_facility;
        if (isOtherKind) fireEvent.press(screen.getByRole('radio', { name: 'Field' }));
        await pick(isOtherKind ? /^Unit/ : 'Change the assignment', mine);
        // The note is a signal: once it appears on the form, the colleague's row has been loaded,
        // and the save that follows meets a known conflict.
        await changeShift('a', { ...theirs, shift_notes: 'Bring the cart' });
        await screen.findByText('Bring the cart');
        await press('Save Changes');
        // The button's text follows directly after the place, so the note, which only the
        // colleague changed, must not be listed as a conflict.
        await screen.findByText(new RegExp(`It now says: Assignment: ${told} Save yours`));
        // While the question is open, the colleague's choice must still stand in the database.
        expect(await readShift('a')).toMatchObject(theirs);
        await press('Save mine');
        await screen.findByText('EMT shift updated successfully.');
        expect(await readShift('a')).toMatchObject(mine === SOUTH ? inTent('south') : inUnit('medic2'));
      },
    );

    test('which is still there when its kind is tapped by mistake', async () => {
      await edit({}, { use_cad: true });
      const tap = (kind: string) => fireEvent.press(screen.getByRole('radio', { name: kind }));
      // A tap on the chosen kind clears it, and a tap on another kind leaves it. Either way the
      // tent disappears, and going back to the facility has to bring it up again.
      for (const kind of ['Facility', 'Field']) {
        tap(kind);
        expect(screen.queryByText('North Tent')).toBeNull();
        tap('Facility');
        expect(screen.getByText('North Tent')).toBeOnTheScreen();
      }
      tap('Field');
      screen.unmount();
      // The draft comes back with the field kind chosen, so the form shows the empty unit field
      // and not the tent. The tent must still be found from there, even after the screen was
      // closed.
      await edit({}, { use_cad: true }, 'Unit');
      tap('Facility');
      expect(screen.getByText('North Tent')).toBeOnTheScreen();
    });

    test('and what one has picked oneself is nobody else’s change after a lost answer', async () => {
      await edit({}, { use_cad: true });
      fireEvent.press(screen.getByRole('radio', { name: 'Operations' }));
      // Operations units are stored in the same column as field units, so the check below looks
      // for the id in `assignedUnit`.
      await pick(/^Operations Unit/, { ...MEDIC_2, mode: 'operations' });
      await search(/^Staff Member/, 'staffSelection', { id: HANA, name: 'Hana Wells', role: 'EMT' });
      loseAnswer('rpc_shift_update_with_audit', 3);
      await press('Save Changes');
      await press('OK');
      // The write arrived although its answer was lost. Waiting until the form's source holds the
      // new values makes the next save compare against them, which is where one's own change could
      // be mistaken for a colleague's.
      await waitFor(() =>
        expect(queries.getQueryData(editableShift('a').name)).toMatchObject({
          assignedUnit: 'medic2',
          providerId: HANA,
        }),
      );
      fireEvent.press(screen.getByRole('switch', { name: 'Tech Bag Required' }));
      await press('Save Changes');
      // A question about whose values count would hold up the save, and this text would not
      // appear.
      await screen.findByText('EMT shift updated successfully.');
    });

    test('also when it had a unit beside its tent', async () => {
      // `storedAssignment` prefers the tent when both are set, so the form shows the tent. Picking
      // another one writes both columns, as both are made from `assignment`, and that removes the
      // unit.
      await edit({ assigned_unit: 'medic1' });
      await pick('Change the assignment', SOUTH);
      await press('Save Changes');
      await screen.findByText('EMT shift updated successfully.');
      expect(await readShift('a')).toMatchObject(inTent('south'));
    });
  });

  test('set back to what it was after a lost answer, it is that again', async () => {
    const times = { shift_start_date: '2031-07-04T15:00:00Z', shift_end_date: '2031-07-06T06:00:00Z' };
    await edit({ ...times, status: 'Open', tech_bag_required: false }, EVENT);
    const pickStart = async (tile: RegExp, choice: RegExp | string) => {
      // The start and the end have tiles with the same name. The first one belongs to the start.
      fireEvent.press((await screen.findAllByRole('button', { name: tile }))[0]!);
      await press(choice);
      await press('Confirm');
    };
    await pickStart(/^Date/, /^5 /);
    await pickStart(/^Time/, 'Hour 09');
    await search(/^Staff Member/, 'staffSelection', { id: HANA, name: 'Hana Wells', role: 'EMT' });
    const bag = screen.getByRole('switch', { name: 'Tech Bag Required' });
    fireEvent.press(bag);
    // The update reaches the server before the signal goes, so the stored shift has the new day,
    // hour, provider and switch, while the form is told of a failure.
    const comeBack = loseSignalAfter('rpc_shift_update_with_audit');
    await press('Save Changes');
    // The message may take longer than the second that the library waits by default.
    await screen.findByText(/Can.t reach the server/, {}, { timeout: 5_000 });
    await press('OK');
    // Day, provider and switch go back to what the form was opened with. A save that compared them
    // with that old copy would find them unchanged and leave the values of the lost save in place.
    await press('Clear the staff member');
    await pickStart(/^Date/, /^4 /);
    fireEvent.press(bag);
    // The button is looked up beforehand so that nothing is awaited between the return of the
    // signal and the press. The save thus starts before a fresh copy of the shift can arrive.
    const save = screen.getByRole('button', { name: 'Save Changes' });
    comeBack();
    fireEvent.press(save);
    await screen.findByText('EMT shift updated successfully.');
    // The hour alone was not set back: 9:00 on July 4 in Los Angeles is 16:00 in UTC, where the
    // shift first began at 15:00.
    expect(await readShift('a')).toMatchObject({
      provider: null,
      tech_bag_required: false,
      shift_start_date: '2031-07-04T16:00:00+00:00',
    });
  });

  test('keeps who was assigned meanwhile, and stays open to all states', async () => {
    await edit({ state_visibility: null });
    await screen.findByText('Visible to all states');
    // The form has not touched provider or status, so its save must leave them out instead of
    // writing back the empty ones that it was opened with.
    await changeShift('a', { provider: HANA, status: 'Assigned' });
    fireEvent.press(screen.getByRole('switch', { name: 'Tech Bag Required' }));
    await press('Save Changes');
    await screen.findByText('EMT shift updated successfully.');
    expect(await readShift('a')).toMatchObject({
      provider: HANA,
      status: 'Assigned',
      state_visibility: null,
      tech_bag_required: true,
    });
  });

  test('whom a colleague has assigned and when it starts now, by its event’s clocks, is told before it is overwritten', async () => {
    const times = { shift_start_date: '2031-07-04T15:00:00Z', shift_end_date: '2031-07-06T06:00:00Z' };
    await edit({ ...times, provider: MAYA, status: 'Assigned' }, EVENT);
    await press('Clear the staff member');
    fireEvent.press((await screen.findAllByRole('button', { name: /^Date/ }))[0]!);
    // July 3 is before the event begins, so the save first asks about extending the event and then
    // about the colleague's changes.
    await press(/^3 /);
    await press('Confirm');
    // This is 21:00 on July 5 in Los Angeles, though already July 6 in UTC, so a message that
    // ignored the event's zone would name the wrong day.
    await changeShift('a', { provider: HANA, shift_start_date: '2031-07-06T04:00:00Z' });
    await waitFor(() =>
      expect(queries.getQueryData(editableShift('a').name)).toMatchObject({ providerId: HANA }),
    );
    await press('Save Changes');
    await press('Save & Extend');
    // The colleague has also moved the hour, from 8:00 to 21:00, but the question is limited to
    // what was changed here as well: the provider and the start day.
    await screen.findByText(/It now says: Staff Member: Hana Wells Start Date: Sat, Jul 5 Save yours/);
    await press('Cancel');
    expect(await readShift('a')).toMatchObject({ provider: HANA });
  });

  // The number is the shift's start in hours from now. At 24 the draft can still be offered to
  // providers; at -1 it has begun, so the message must advise assigning somebody instead.
  test.each([
    [24, /updated successfully\. It is a draft now: publish it/],
    [-1, /It is a draft now\. It has begun, so it isn't offered to providers\. Assign .* Then publish it\./],
  ])('taken from who had confirmed it for in %d hours, it is a draft again', async (at, told) => {
    await edit({ at, provider: MAYA, status: 'Confirmed', confirmation: inHours(-2) });
    await press('Clear the staff member');
    await press('Save Changes');
    await screen.findByText(told);
    // Without a provider, `deriveStatusForProviderChange` turns Confirmed into Unpublished. The
    // old confirmation has to go too, or it would seem to hold for whoever comes next.
    expect(await readShift('a')).toMatchObject({
      provider: null,
      status: 'Unpublished',
      confirmation: null,
    });
  });

  test('moved to a time that its provider has blocked, or that isn’t theirs by role, it asks first', async () => {
    await edit({ provider: MAYA, status: 'Confirmed', confirmation: inHours(-1) });
    const { data: maya } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
    // The block lasts from one day to sixty days ahead, wide enough to meet the new end on the
    // 15th of next month, whatever day the test runs on.
    const block = { user_id: maya!.id, starts_at: inHours(24), ends_at: inHours(24 * 60), source: 'manual' };
    await service.from('availability_blocks').insert(block).throwOnError();
    // Hands the form another shift type through its route, without going through a picker. The
    // role and the time are then both open to objection.
    act(() => navigationRef.setParams({ _edited_shiftTypeSelection: 'RN' } as never));
    // The second tile is that of the end. The start stays, so the shift grows past the event's
    // end, which leads to the later question about extending it.
    fireEvent.press((await screen.findAllByRole('button', { name: /^Date/ }))[1]!);
    await press('Next month');
    await press(/^15 /);
    await press('Confirm');
    await press('Save Changes');
    // `fitToStaff` joins the objections with line breaks, so both must appear in one question.
    await screen.findByText("Maya Torres has blocked off this time.\nMaya Torres isn't approved as RN.");
    await press('Go back');
    expect(await readShift('a')).toMatchObject({ type: 'EMT', status: 'Confirmed' });
    // Going back has kept the form's changes, so the same save can be tried again. The question
    // about the provider comes before the one about the event.
    await press('Save Changes');
    await press('Save anyway');
    await press('Save & Extend');
    await screen.findByText('Shift Updated');
    expect(await readShift('a')).toMatchObject({ type: 'RN', provider: MAYA });
  });

  test('a draft is published with its latest changes, and silently if so wished', async () => {
    await edit({ status: 'Unpublished' });
    // This change is not saved separately. Publishing has to store it first, which the last check
    // of the row shows.
    fireEvent.press(await screen.findByRole('switch', { name: 'Require Shift Wrap-Up' }));
    await press('Publish Shift');
    fireEvent.press(await screen.findByRole('switch', { name: 'Notify qualified providers' }));
    const upright = Dimensions.get('window');
    // The answers in the sheet must stay when the phone is turned.
    for (const window of [{ ...upright, width: 844, height: 390 }, upright]) {
      act(() => Dimensions.set({ window, screen: window }));
    }
    await press('Publish');
    // This text would be missing if turning the phone had reset the switch in the sheet to its
    // first position.
    await screen.findByText(/Notifications are muted for this publish/);
    expect(await readShift('a')).toMatchObject({ status: 'Open', requires_wrap_up: true });
  });

  test('a draft that has begun is published without a promise that somebody will see it', async () => {
    await edit({ at: -1, status: 'Unpublished' });
    await press('Publish Shift');
    await screen.findByText(/^It has begun, so it isn't offered to providers\./);
    // Nobody is offered a shift that has begun, so there is no notification to turn off.
    expect(screen.queryByRole('switch', { name: 'Notify qualified providers' })).toBeNull();
    await press('Publish');
    await screen.findByText('Shift Published');
    await screen.findByText(/^It has begun, so it isn't offered to providers\./);
  });

  test('a draft that is meant for somebody is offered to nobody else, and only they hear of it', async () => {
    await edit({ provider: MAYA, status: 'Unpublished' }, { auto_publish_on_assign: true });
    fireEvent.press(await screen.findByRole('switch', { name: 'Require Shift Wrap-Up' }));
    await press('Publish Shift');
    await screen.findByText('Maya Torres will be notified and will see it in their shifts.');
    expect(screen.queryByRole('switch', { name: 'Notify qualified providers' })).toBeNull();
    // Taken just before publishing, so that notifications from the setup are not counted below.
    const began = new Date().toISOString();
    await press('Publish');
    await screen.findByText('Maya Torres has been notified.');
    expect(await readShift('a')).toMatchObject({ status: 'Assigned', requires_wrap_up: true });
    const maya = await backend.signedIn('maya@sentrova.test');
    // Matching against a list of one also fixes the number: the provider gets one notification,
    // not one for the assignment and another for the publishing.
    expect((await maya.from('app_notifications').select().gt('created_at', began)).data).toMatchObject([
      { title: 'You have a new shift' },
    ]);
  });

  test('says so when the draft that it saved was not given out', async () => {
    await edit({ provider: MAYA, status: 'Unpublished' }, { auto_publish_on_assign: true });
    // Saving the shift and giving it out are separate requests. Only the second one is refused
    // here, so the title has to report the save and the missing publication together.
    await backend.fault({ kind: 'refuse', path: '/shift-publish', times: null });
    await press('Save Changes');
    await screen.findByText('Shift Updated (not published)');
    await backend.liftFaults();
    expect(await readShift('a')).toMatchObject({ status: 'Unpublished' });
  });

  test('an old one without times gets those of a day of its event', async () => {
    // The event begins at 8:00 on July 4 in Los Angeles. `storedTimes` fills the gaps with 8:00 to
    // 20:00 of that day, which is 15:00 to 03:00 in UTC and just fits the event.
    await edit(
      { shift_start_date: null, shift_end_date: null },
      { start_date: '2031-07-04T15:00:00Z', end_date: '2031-07-05T03:00:00Z' },
    );
    // Nothing was edited, yet the times are written, because `toShiftChanges` adds those that the
    // shift lacks.
    await press('Save Changes');
    await screen.findByText('Shift Updated');
    expect(await readShift('a')).toMatchObject({
      shift_start_date: '2031-07-04T15:00:00+00:00',
      shift_end_date: '2031-07-05T03:00:00+00:00',
    });
  });

  test('left outside by an event that ends earlier meanwhile, it is not saved without a question', async () => {
    const times = { shift_start_date: '2031-07-05T15:00:00Z', shift_end_date: '2031-07-05T23:00:00Z' };
    await edit(times, EVENT);
    fireEvent.press(await screen.findByRole('switch', { name: 'Require Shift Wrap-Up' }));
    const end = '2031-07-05T07:00:00Z';
    // The new end is midnight at the start of July 5 in Los Angeles, eight hours before the shift
    // begins.
    await setFair({ end_date: end });
    const known = () => queries.getQueryData(editableShift('a').name);
    // The save must find the new end already loaded. The comparison stops after the hour, since
    // the database spells the rest of the instant in another way.
    await waitFor(() =>
      expect(known()).toMatchObject({ eventEndDate: expect.stringContaining(end.slice(0, 13)) }),
    );
    await press('Save Changes');
    await screen.findByText(/which is after the event ends/);
    // The question is still unanswered, so not even the harmless switch may have been stored.
    expect(await readShift('a')).not.toMatchObject({ requires_wrap_up: true });
  });

  test('moved to an earlier day it says how long it is now, and while it is refused its event stays as it is', async () => {
    // From 12:00 to 20:00 on July 5 in Los Angeles, so 8 hours. With the start moved to July 4 it
    // lasts 32, and it then begins before the event does.
    const times = { shift_start_date: '2031-07-05T19:00:00Z', shift_end_date: '2031-07-06T03:00:00Z' };
    await edit({ ...times, provider: MAYA }, { ...EVENT, start_date: '2031-07-05T07:00:00Z' });
    // The provider's other shift runs from 13:00 to 15:00 on July 4. It is clear of the old span
    // but inside the new one, so the server refuses the move.
    const earlier = { bubble_id: 'b', event: 'fair', type: 'EMT', provider: MAYA, status: 'Assigned' };
    await service
      .from('shifts')
      .insert({
        ...earlier,
        shift_start_date: '2031-07-04T20:00:00Z',
        shift_end_date: '2031-07-04T22:00:00Z',
      })
      .throwOnError();
    expect(screen.queryByText(/: ends on/)).toBeNull();
    fireEvent.press((await screen.findAllByRole('button', { name: /^Date/ }))[0]!);
    await press(/^4 /);
    await press('Confirm');
    await screen.findByText('32 h: ends on Sat, Jul 5');
    await press('Save Changes');
    await press('Save & Extend');
    await screen.findByText(/^This provider is already assigned to another shift/);
    // The scheduler had agreed to extend the event, but as the shift was refused, the event must
    // still begin on July 5.
    const { data: fair } = await service.from('events').select().eq('bubble_id', 'fair').single();
    expect(fair).toMatchObject({ start_date: '2031-07-05T07:00:00+00:00' });
  });

  test('moved, it asks those who bid for it again, and tells them the old times', async () => {
    const id = await edit({});
    const maya = await backend.signedIn('maya@sentrova.test');
    await maya.rpc('express_interest_group', { p_shift_ids: [id] }).throwOnError();
    // Read before the move, because afterwards the row holds the new end and the old one could not
    // be compared.
    const before = await readShift('a');
    fireEvent.press((await screen.findAllByRole('button', { name: /^Date/ }))[1]!);
    await press('Next month');
    await press(/^15 /);
    await press('Confirm');
    await press('Save Changes');
    await press('Save & Extend');
    await screen.findByText('Shift Updated');
    const { data: asked } = await maya.rpc('reaffirmation_pending_for_me').throwOnError();
    // The bidder's request carries the end from before the move, so they can see what has changed
    // since they bid.
    expect(asked).toEqual([
      expect.objectContaining({ old_end: before.shift_end_date, reaffirm_required_at: expect.any(String) }),
    ]);
    const { data: notices } = await maya.from('app_notifications').select('title').order('created_at');
    // Sorted from oldest to newest, so the last one is the newest, whatever notices came before
    // it.
    expect(notices!.at(-1)).toEqual({ title: 'A shift you bid on was rescheduled' });
  });
});

test('a shift that comes to last a day or more brings into sight what says so', async () => {
  const scrollTo = jest.fn();
  // The end stays at 20:00 on July 5, as months count from 0. A start at 12:00 that day makes 8
  // hours, and one at 12:00 the day before makes 32.
  const [end, change] = [new Date(2031, 6, 5, 20), jest.fn()];
  const fieldsFrom = (start: Date) => {
    // The cast allows a form state with nothing but the four times, which is what this test
    // varies.
    const values = { startDate: start, startTime: start, endDate: end, endTime: end } as ShiftFormState;
    return (
      <ScrollToContext.Provider value={scrollTo}>
        <TimeFields values={values} change={change} zone="America/New_York" />
      </ScrollToContext.Provider>
    );
  };
  await renderInApp(fieldsFrom(new Date(2031, 6, 5, 12)));
  // A short shift must not move the screen when the fields first appear. The scroll belongs to the
  // change to a long one, and it happens once.
  expect(scrollTo).not.toHaveBeenCalled();
  screen.rerender(fieldsFrom(new Date(2031, 6, 4, 12)));
  expect(scrollTo).toHaveBeenCalledTimes(1);
});
