/** @jest-environment ./src/testing/withBackend.ts */
import { getDataClient } from '@/services/supabaseData';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { MAYA, OWEN } from '@/testing/people';

import { getShiftAssignment } from './assignment';
import {
  fetchShiftClockStatus,
  getAllShifts,
  getCurrentShift,
  getMyShifts,
  getShiftById,
  getShiftByIdAdmin,
  getUserShifts,
} from './queries';

/**
 * Sets up rows that the signed-in provider may not write, such as clock times. The reads under
 * test go through the app's own client instead.
 */
const service = backend.serviceClient();

/** A shift of Maya's that starts in so many hours and lasts for eight. */
async function addShift(id: string, startsIn: number, fields: Record<string, unknown> = {}) {
  // Relative to now, so "running" and "past" hold whenever the tests run: a start of -1 ends at
  // +7, one of -20 ended at -12.
  const times = { shift_start_date: inHours(startsIn), shift_end_date: inHours(startsIn + 8) };
  const row = { bubble_id: id, provider: MAYA, status: 'Assigned', event: 'marathon', type: 'EMT', ...times };
  const { data } = await service
    .from('shifts')
    .insert({ ...row, ...fields })
    .select('id')
    .single()
    .throwOnError();
  // The hosted id, which timesheets refer to in source_shift. The id passed in is the legacy one,
  // by which the tests name shifts.
  return data!.id as string;
}

beforeAll(async () => {
  jest.spyOn(console, 'log').mockImplementation();
  const zone = 'America/New_York';
  const venue = {
    name: 'Pier 4',
    full_address: '{"address":"1 Pier Rd","lat":40.5,"lng":-74}',
    time_zone: zone,
  };
  await service
    .from('venues')
    .insert({ bubble_id: 'pier', state: 'NY', notes: ' ', ...venue })
    .throwOnError();
  // Its time zone differs from the venue's on purpose: the tests expect New York, so they show
  // that the venue's zone wins.
  const event = { event_name: 'City Marathon', venue: 'pier', ops_poc: OWEN, time_zone: 'America/Chicago' };
  await service
    .from('events')
    .insert({ bubble_id: 'marathon', division_visibility: ['Halvoric'], ...event })
    .throwOnError();
  await signIn('maya@sentrova.test');
});
beforeEach(async () => {
  // Timesheets go first, since they point at shifts. The filter matches each row that has an id,
  // so a test starts without shifts, while the event and venue from beforeAll stay.
  await service.from('timesheets').delete().not('id', 'is', null).throwOnError();
  await service.from('shifts').delete().not('id', 'is', null).throwOnError();
});

test('a shift comes with its event, venue, contact and newest timesheet', async () => {
  // No timesheet rows exist yet, so the legacy ids on the shift are all there is, and the last of
  // them is expected as timesheetId.
  const id = await addShift('a', -1, {
    clock_in: inHours(-1),
    enroute: inHours(-2),
    timesheets: ['old', 'older'],
  });
  expect(await getShiftByIdAdmin('a')).toMatchObject({
    eventName: 'City Marathon',
    venueName: 'Pier 4',
    address: '1 Pier Rd',
    latitude: 40.5,
    venueNotes: null,
    timeZone: 'America/New_York',
    eventPocName: 'Owen Reid',
    eventPocPhone: '2015550102',
    status: 'checked_in',
    inRoute: true,
    isActive: true,
    timesheetId: 'older',
  });

  const { data: listed } = await service
    .from('timesheets')
    .insert({ bubble_id: 'older', status: 'Pending', contractor: MAYA })
    .select('id')
    .single()
    .throwOnError();
  // Once a row with that legacy id exists, its hosted id is given instead.
  expect((await getShiftByIdAdmin('a'))?.timesheetId).toBe(listed.id);

  const timesheet = { source_shift: id, status: 'Pending', contractor: MAYA };
  const { data: sheets } = await service
    .from('timesheets')
    .insert([
      { ...timesheet, time_start: inHours(-3) },
      { ...timesheet, time_start: inHours(-1) },
      { ...timesheet, time_start: inHours(0), status: 'Discarded' },
    ])
    .select('id')
    .throwOnError();
  // Timesheets that name the shift as their source go before the listed one. Of these the latest
  // start wins, -1 over -3; the one starting at 0 is later still, but discarded.
  expect((await getShiftByIdAdmin('a'))?.timesheetId).toBe(sheets?.[1]?.id);

  // Users aren't reset between tests, so the contact has to be activated again at the end.
  const deactivateOwen = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('bubble_user_id', OWEN).throwOnError();
  await deactivateOwen(true);
  expect(await getShiftByIdAdmin('a')).toMatchObject({ eventPocName: null, eventPocPhone: null });
  await deactivateOwen(false);
});

test('a shift whose event is gone still shows', async () => {
  // Only the status says that this shift is confirmed, so there is no confirmedAt to go with it.
  await addShift('a', 1, { event: null, status: 'Confirmed', shift_end_date: null });
  const shift = await getShiftByIdAdmin('a');
  expect(shift).toMatchObject({ eventName: 'Unknown Event', endDate: '', timeZone: null, confirmed: true });
  expect(shift).toMatchObject({ isActive: false, isUpcoming: true, confirmedAt: undefined });
});

test('the current shift is the engaged one, then the running one, then the next', async () => {
  const current = async () => (await getCurrentShift(MAYA))?.shiftId ?? null;
  await addShift('called off', 1, { status: 'Cancelled' });
  await addShift('draft', 1, { status: 'Unpublished' });
  // Neither a cancelled shift nor a draft may become the current one, even with nothing else to
  // show.
  expect(await current()).toBeNull();

  await addShift('later', 30);
  // Added after the later one, so the order of insertion can't explain why it is picked.
  await addShift('next', 20);
  expect(await current()).toBe('next');
  await addShift('running', -1);
  expect(await current()).toBe('running');
  await addShift('on the way', -2, { enroute: inHours(-2) });
  // Ended 32 hours ago but never clocked out. A clock-in outranks both being on the way and a
  // shift that is running by schedule.
  await addShift('forgotten', -40, { clock_in: inHours(-40) });
  expect(await current()).toBe('forgotten');
  // Among clocked-in shifts the latest clock-in decides, -1 against -40, although this one was
  // scheduled earlier.
  await addShift('clocked in last', -50, { clock_in: inHours(-1) });
  expect(await getCurrentShift(MAYA)).toMatchObject({ shiftId: 'clocked in last', isActive: true });
});

test('own shifts are listed by time, without drafts and without those of others', async () => {
  // Each shift is named after its start in hours, so the expected lists can be read as times.
  for (const hours of [-30, -20, -1, 20, 30]) await addShift(`${hours}`, hours);
  await addShift('draft', 20, { status: 'Pending' });
  await addShift("Owen's", 20, { provider: OWEN });
  const ids = async (
    ...filter: Parameters<typeof getUserShifts> extends [string, ...infer Rest] ? Rest : never
  ) => (await getUserShifts(MAYA, ...filter)).map(({ shiftId }) => shiftId);

  // Latest start first, whereas getMyShifts below lists the earliest first.
  expect(await ids()).toEqual(['30', '20', '-1', '-20', '-30']);
  expect(await ids('past')).toEqual(['-20', '-30']);
  expect(await ids('current')).toEqual(['-1']);
  // The limit keeps the soonest upcoming shift, not the first of the list above, which would be
  // 30.
  expect(await ids('upcoming', 1)).toEqual(['20']);
  // 300 hours are twelve and a half days. getMyShifts no longer lists such a shift, but the past
  // filter of getUserShifts still does, as the check further down shows.
  await addShift('long ago', -300);
  expect((await getMyShifts(MAYA)).map(({ shiftId }) => shiftId)).toEqual(['-30', '-20', '-1', '20', '30']);

  // Scheduled until 6 hours from now but already clocked out, so it belongs to the past and not to
  // the current shifts.
  const released = { clock_in: inHours(-2), clock_out: inHours(-1), status: 'Completed' };
  await addShift('released early', -2, released);
  expect(await ids('past')).toEqual(['released early', '-20', '-30', 'long ago']);
  expect(await ids('current')).toEqual(['-1']);
});

test('staff see the shifts of their division and state', async () => {
  await addShift('everywhere', 1);
  // The other shift names no states and is therefore seen in each of them. Divisions come from the
  // event, which names just one.
  await addShift('New Jersey only', 2, { state_visibility: ['nj'] });
  const ids = async (division?: string, state?: string) =>
    (await getAllShifts(division, state)).map(({ shiftId }) => shiftId);
  expect(await ids('Halvoric', 'nj')).toEqual(['New Jersey only', 'everywhere']);
  expect(await ids('Halvoric', 'ny')).toEqual(['everywhere']);
  expect(await ids('Another')).toEqual([]);
});

test("another provider's shift is not handed out as one's own, and drafts stay hidden", async () => {
  await addShift("Owen's", 1, { provider: OWEN });
  await addShift('draft', 1, { status: 'Unpublished' });
  // The provider id passed in is compared with the shift's: the same shift is null for one
  // provider and found for the other.
  expect(await getShiftById("Owen's", MAYA)).toBeNull();
  expect((await getShiftById("Owen's", OWEN))?.shiftId).toBe("Owen's");
  // The read for staff leaves drafts out as well.
  expect(await getShiftByIdAdmin('draft')).toBeNull();
});

test('the clock status tells what became of a shift', async () => {
  // The row keeps its status of Assigned, so checked_out can only come from the two clock times.
  await addShift('a', -1, { clock_in: inHours(-1), clock_out: inHours(0) });
  expect(await fetchShiftClockStatus('a')).toEqual({
    clockIn: expect.stringMatching(/Z$/),
    clockOut: expect.stringMatching(/Z$/),
    status: 'checked_out',
  });
});

test('the forms get the assignment with its names', async () => {
  await service.from('cad_units').insert({ bubble_id: 'unit', unit_id_searchable: 'CART 1' }).throwOnError();
  // Empty texts stand for nothing chosen: the facility becomes null, and the blank state is
  // dropped from the list.
  await addShift('a', 1, { assigned_unit: 'unit', assigned_facility: '', state_visibility: ['', 'ny'] });
  expect(await getShiftAssignment('a')).toMatchObject({
    unitLabel: 'CART 1',
    assignedFacility: null,
    stateVisibility: ['ny'],
    venueState: 'NY',
    useCad: false,
    eventTimeZone: 'America/New_York',
  });
  expect((await getShiftById('a', MAYA))?.unitName).toBe('CART 1');
  expect(await getShiftAssignment('gone')).toBeNull();
});

test('a failed read tells what failed', async () => {
  await addShift('a', 1);
  // Makes the backend refuse requests for shifts, to check that the error names the table and
  // keeps the server's message. The fault lasts until it is lifted, so later tests depend on
  // liftFaults.
  await backend.fault({ kind: 'refuse', path: 'shifts', body: { message: 'Not now' } });
  await expect(getMyShifts(MAYA)).rejects.toThrow('Supabase shifts query failed: Not now');
  await backend.liftFaults();
});

test('nobody writes clock times or somebody else into a shift directly', async () => {
  await addShift('a', 1);
  // Each change is sent alone, so each must be refused by itself, even on the provider's own
  // shift. Postgres reports 42501 for insufficient privilege.
  for (const change of [{ clock_in: inHours(0) }, { status: 'Completed' }, { provider: OWEN }]) {
    const { error } = await getDataClient().from('shifts').update(change).eq('bubble_id', 'a');
    expect(error?.code).toBe('42501');
  }
});
