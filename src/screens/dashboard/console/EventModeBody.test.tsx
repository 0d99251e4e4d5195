/** @jest-environment ./src/testing/withBackend.ts */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';

import { backend } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { openScreen } from '@/testing/openScreen';
import { GRACE, MAYA, OWEN } from '@/testing/people';
import { pressOnceThere as press } from '@/testing/press';

// The rest of expo-location stays real. Only the permission and the position are fixed, so the
// test depends on no device.
jest.mock('expo-location', () => ({
  ...jest.requireActual('expo-location'),
  getForegroundPermissionsAsync: async () => ({ granted: true }),
  // The flag-down form shows these with five decimals, as "40.00000, -74.00000".
  getCurrentPositionAsync: async () => ({ coords: { latitude: 40, longitude: -74 } }),
}));

const TENT = 'main-tent';
const service = backend.serviceClient();

test('a nurse finds her tent and its crew, and goes out to a patient with a colleague', async () => {
  await service.from('shifts').delete().neq('bubble_id', '').throwOnError();
  const event = { bubble_id: 'fair', event_name: 'Fair', use_cad: true, end_date: inHours(8) };
  await service.from('events').insert(event).throwOnError();
  // The tent gets no coordinates, which is why the message about missing GPS is expected below.
  const tent = { bubble_id: TENT, facility_name: 'Main Tent', event: 'fair' };
  await service.from('medical_facilities').insert(tent).throwOnError();
  const shift = {
    event: 'fair',
    assigned_facility: TENT,
    status: 'In Progress',
    shift_start_date: inHours(-2),
    shift_end_date: inHours(6),
    clock_in: inHours(-2),
  };
  // Both work in the same tent at the same time, so Owen shows up in Grace's crew list and can be
  // ticked as her colleague.
  await service
    .from('shifts')
    .insert([
      { ...shift, bubble_id: 'grace', provider: GRACE, type: 'RN' },
      { ...shift, bubble_id: 'owen', provider: OWEN, type: 'Tent Lead' },
    ])
    .throwOnError();

  await openScreen('grace@sentrova.test', 'DashboardTab');
  await press(/Main Tent · RN/);
  await screen.findByText('You are assigned as RN');
  await screen.findByText('No GPS coordinates configured for this tent yet.');
  await screen.findByText(/^Grace .*\(you\)$/);
  // findAllByText is done as soon as it finds one match, so both must appear together.
  expect(await screen.findAllByText('Tent Lead')).toHaveLength(2);
  await press('Close');

  await press('Flag Down');
  await screen.findByText('40.00000, -74.00000');
  await press('Confirm Flag Down');
  fireEvent.press(await screen.findByRole('checkbox', { name: /^Owen/ }));
  await press('Create Incident');
  await press('Update status');
  await screen.findByText('YOUR UNIT');
  // The row is read from the server, which may lag behind the screen, so the query is repeated
  // until it fits. Grace, who reports, comes first and the ticked Owen second, in a unit whose id
  // is built from the tent's.
  await waitFor(async () => {
    const { data } = await service
      .from('cad_units')
      .select('crew_1, crew_2')
      .eq('bubble_id', `tent-ghost-${TENT}`);
    expect(data).toEqual([{ crew_1: GRACE, crew_2: OWEN }]);
  });
});

test('a crew whose unit cannot be read is not taken for somebody without one', async () => {
  const unit = { bubble_id: 'cart', event_id: 'fair', unit_id_searchable: 'CART 9', status: 'Available' };
  await service.from('cad_units').insert(unit).throwOnError();
  const times = { shift_start_date: inHours(-2), shift_end_date: inHours(6), clock_in: inHours(-2) };
  const shift = { bubble_id: 'maya', provider: MAYA, event: 'fair', assigned_unit: 'cart', ...times };
  await service
    .from('shifts')
    .insert({ ...shift, status: 'In Progress' })
    .throwOnError();
  // The shift names a unit, but its record can't be read. The app must report that and not offer
  // "Add a Walk-In" as it might to somebody without a unit.
  await backend.fault({ kind: 'refuse', path: '/v1/cad_units', times: null });

  await openScreen('maya@sentrova.test', 'DashboardTab');
  await screen.findByText('Not everything about your shift loaded.');
  expect(screen.queryByText('Add a Walk-In')).toBeNull();
  await backend.liftFaults();
  await press('Try again');
  await screen.findByText('Unit CART 9');

  // Colleagues who join or leave the unit show at once, although the app can't load the unit again.
  await backend.fault({ kind: 'refuse', path: '/v1/cad_units', times: null });
  // Spread after the shift, so these values win: Grace's shift is on the same unit but starts in
  // an hour and a half and has no clock-in.
  const due = { shift_start_date: inHours(1.5), clock_in: null, status: 'Assigned' };
  await service
    .from('shifts')
    .insert({ ...shift, ...due, bubble_id: 'due', provider: GRACE })
    .throwOnError();
  const joins = { ...shift, bubble_id: 'joins', provider: OWEN, status: 'In Progress' };
  await service.from('shifts').insert(joins).throwOnError();
  await screen.findByText('On your unit');
  // Only Owen leaves. Grace's coming shift still names the unit, so the section can vanish only if
  // she isn't counted as a colleague yet.
  await service.from('shifts').update({ assigned_unit: null }).eq('bubble_id', 'joins').throwOnError();
  await waitFor(() => expect(screen.queryByText('On your unit')).toBeNull());
});
