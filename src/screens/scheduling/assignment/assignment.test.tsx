/** @jest-environment ./src/testing/withBackend.ts */
import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';

import { consumePendingAssignmentResult } from '@/components/scheduling/placePickers';
import { navigationRef } from '@/services/navigation';
import { backend } from '@/testing/backend';
import { loseAnswer } from '@/testing/lostAnswer';
import { openScreen } from '@/testing/openScreen';
import { setShifts } from '@/testing/shifts';
import { press } from '@/testing/press';

/**
 * Reaches the tables directly, to prepare rows and to check what the screens have stored.
 */
const service = backend.serviceClient();
const routeName = () => navigationRef.getCurrentRoute()?.name;
/**
 * The picker has closed once the route beneath it is current again. Answers are read only after
 * this.
 */
const hasLeft = () => waitFor(() => expect(routeName()).toBe('Blank'));

const openPicker = (mode: 'facility' | 'unit' | 'operations', selectedId?: string) =>
  openScreen('sofia@sentrova.test', 'AssignmentPicker', {
    mode,
    eventId: 'fair',
    fieldKey: 'assignmentSelection',
    selectedId,
  });

// Each test starts with no places at the event. The tests rely on that when they expect the empty
// texts or count the stored rows.
beforeEach(async () => {
  await setShifts();
  await service.from('medical_facilities').delete().eq('event', 'fair').throwOnError();
  await service.from('cad_units').delete().eq('event_id', 'fair').throwOnError();
});
afterEach(() => jest.restoreAllMocks());

test('a tap chooses a tent, and clearing hands back an empty one', async () => {
  // The second tent has no name and must not be listed. The search for a single radio below would
  // fail if both were shown.
  const tents = [
    { bubble_id: 'north', facility_name: 'North Tent', event: 'fair' },
    { bubble_id: 'nameless', facility_name: '', event: 'fair' },
  ];
  await service.from('medical_facilities').insert(tents).throwOnError();
  await openPicker('facility');
  fireEvent.press(await screen.findByRole('radio'));
  await hasLeft();
  expect(consumePendingAssignmentResult()).toEqual({ mode: 'facility', id: 'north', label: 'North Tent' });
  // The first read has used up the answer.
  expect(consumePendingAssignmentResult()).toBeNull();
  // The first screen is removed before the picker opens again, so the queries below see only the
  // new one.
  screen.unmount();

  await openPicker('facility', 'north');
  expect(await screen.findByRole('radio', { checked: true })).toBeOnTheScreen();
  press('Clear assignment');
  await hasLeft();
  // Clearing still produces an answer, with empty values, and not null.
  expect(consumePendingAssignmentResult()).toEqual({ mode: 'facility', id: '', label: '' });
});

test('no tent is offered as a unit, not even while somebody from there is with a patient', async () => {
  const call = { event_id: 'fair', call_type: 'FLAG' };
  // The incident is created first because the unit below refers to it by its id.
  const { data } = await service.from('cad_incidents').insert(call).select('id').single().throwOnError();
  // The extra fields are spread last, so they override the defaults: the cart replaces the call
  // sign that would otherwise equal its bubble_id.
  const unit = (bubble_id: string, fields: object) =>
    service
      .from('cad_units')
      .insert({ bubble_id, event_id: 'fair', unit_id_searchable: bubble_id, ...fields })
      .throwOnError();
  // This one counts as a tent through its id and the next through its asset_type, so both ways of
  // recognizing a tent are covered.
  await unit('tent-ghost-north', { status: 'On Scene', active_incident_id: data.id });
  await unit('old tent', { asset_type: 'Medical Tent' });
  await unit('cart', { unit_id_searchable: '', unit_type: 'Golf Cart' });
  await openPicker('operations');
  expect(await screen.findByText('(unnamed unit)')).toBeOnTheScreen();
  // The count comes after the wait for the cart, when the list is loaded. One radio means that
  // both tents were left out.
  expect(screen.getAllByRole('radio')).toHaveLength(1);
});

test('a new unit is chosen at once, and exists once though its answer was lost', async () => {
  await openPicker('operations');
  await screen.findByText('No operations units set up for this event yet.');
  press('Add a new operations unit');
  const callSign = await screen.findByLabelText('UNIT ID');
  // Spaces alone don't count as a call sign, so Save stays disabled.
  fireEvent.changeText(callSign, '  ');
  expect(screen.getByRole('button', { name: 'Save' })).toBeDisabled();
  // The spaces around the call sign must be gone in the stored row and in the label handed back.
  fireEvent.changeText(callSign, ' 81-O ');
  fireEvent.press(screen.getByText('Command'));
  // Has to be set before the press, so that it affects the answer to this save.
  loseAnswer('cad_units');
  press('Save');
  await hasLeft();
  const { data: units } = await service.from('cad_units').select().eq('event_id', 'fair').throwOnError();
  // Matching against an array also checks its length, so a second row from a repeated save would
  // fail here.
  expect(units).toMatchObject([
    { unit_id_searchable: '81-O', unit_type: 'Command', asset_type: 'Unit', status: 'Available' },
  ]);
  // The id isn't known beforehand, so it is compared with that of the stored row.
  expect(consumePendingAssignmentResult()).toEqual({
    mode: 'operations',
    id: units[0]!.bubble_id,
    label: '81-O',
  });
});

test('what was typed for a new tent is not lost by going back', async () => {
  await openPicker('facility');
  await screen.findByText('No medical facilities set up for this event yet.');
  press('Add a new facility');
  fireEvent.changeText(await screen.findByLabelText('FACILITY NAME'), 'South Tent');
  expect(screen.queryByText('Save to venue')).toBeNull();
  // Wrapped in act because this navigation comes from outside the rendered tree and updates React
  // state.
  act(() => navigationRef.goBack());
  // With text entered, going back asks first; staying must keep the name, which the stored row
  // confirms below.
  press('Keep editing');
  loseAnswer('medical_facilities');
  press('Save');
  await hasLeft();
  const { data: tents } = await service
    .from('medical_facilities')
    .select()
    .eq('event', 'fair')
    .throwOnError();
  expect(tents).toMatchObject([{ facility_name: 'South Tent', level: 'BLS', status: 'active' }]);
  expect(consumePendingAssignmentResult()).toMatchObject({ id: tents[0]!.bubble_id, label: 'South Tent' });
});
