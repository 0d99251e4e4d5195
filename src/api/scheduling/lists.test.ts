/** @jest-environment ./src/testing/withBackend.ts */
import { fetchEventAssignedBubbleUserIds } from '@/api/shifts/eventStaff';
import { backend, signIn } from '@/testing/backend';
import { inHours } from '@/testing/inHours';
import { setShifts } from '@/testing/shifts';
import { HANA, MAYA } from '@/testing/people';

import { groupActiveUpcoming } from './boards/activeBoard';
import { activeUpcoming, fetchAdminShifts, getActiveUpcomingWindow } from './shifts/adminShifts';
import { bookedDays, generateShiftSuggestions, upcomingProjects } from './events/bookedProjects';
import { fetchStaffedEvents } from './events/events';

/**
 * The tests use this client to arrange and change data directly, while the functions they check
 * run as the user who is signed in below.
 */
const service = backend.serviceClient();
beforeEach(async () => {
  await signIn('sofia@sentrova.test');
});

test('an event tells how well it is staffed, by the days of its own calendar', async () => {
  // In New York 00:30 UTC on 2 March is still 19:30 on 1 March. The evening and morning shifts
  // therefore share one calendar day there, though they have two dates in UTC.
  const evening = { shift_start_date: '2031-03-02T00:30:00Z', shift_end_date: '2031-03-02T06:00:00Z' };
  const morning = { shift_start_date: '2031-03-01T14:00:00Z', shift_end_date: '2031-03-01T22:00:00Z' };
  // Four of these five count, because `e` is cancelled. Maya fills `d`, which leaves `a`, `b` and
  // the unpublished `c` as the three open ones.
  const { a } = await setShifts(
    { bubble_id: 'a', ...evening },
    { bubble_id: 'b', ...morning },
    { bubble_id: 'c', ...morning, status: 'Unpublished' },
    { bubble_id: 'd', ...morning, provider: MAYA, confirmation: inHours(-1) },
    { bubble_id: 'e', ...evening, provider: MAYA, status: 'Cancelled' },
  );
  await service
    .from('events')
    .update({ time_zone: 'America/New_York' })
    .eq('bubble_id', 'fair')
    .throwOnError();
  // Two people bid on the same shift. The event counts that as one pending request, while the
  // shift itself counts two bids further down.
  for (const who of ['maya', 'hana']) {
    const client = await backend.signedIn(`${who}@sentrova.test`);
    await client.rpc('express_interest_group', { p_shift_ids: [a] }).throwOnError();
  }
  const [event] = await fetchStaffedEvents({ search: 'autumn f' });
  expect(event).toMatchObject({
    eventName: 'Autumn Fair',
    totalShifts: 4,
    filledShifts: 1,
    openShifts: 3,
    confirmedShifts: 1,
    unpublishedShifts: 1,
    shiftDateCount: 1,
    pendingRequestCount: 1,
  });
  // Sets both the primary and the approved roles, so that no other role keeps Hana fit for the
  // shift.
  const setRole = (role: string) =>
    service
      .from('users')
      .update({ primary_role: role, approved_roles: [role] })
      .eq('bubble_user_id', HANA)
      .throwOnError();
  const bidsOnIt = async () => (await fetchAdminShifts({ shiftId: 'a' }))[0]!.pendingInterestCount;
  expect(await bidsOnIt()).toBe(2);
  await setRole('RN');
  // Hana's bid doesn't count: her role no longer fits the shift.
  expect(await bidsOnIt()).toBe(1);
  // Hana's role is put back because the last check of this test expects her bid to count again.
  await setRole('EMT');
  // The percent sign is searched for as plain text. As a wildcard it would match every event.
  expect(await fetchStaffedEvents({ search: '%' })).toEqual([]);
  // Only one shift of the event lies in this time, and the figures cover only that shift.
  const night = { dateFrom: new Date('2031-03-02T00:00:00Z'), dateTo: new Date('2031-03-03T00:00:00Z') };
  expect(await fetchStaffedEvents(night)).toEqual([
    expect.objectContaining({ eventId: 'fair', totalShifts: 1, filledShifts: 0 }),
  ]);

  // The bids also count for an identical shift that is added later.
  const later = { bubble_id: 'later', event: 'fair', type: 'EMT', status: 'Open', ...evening };
  await service.from('shifts').insert(later).throwOnError();
  expect((await fetchAdminShifts({ shiftId: 'later' }))[0]).toMatchObject({ pendingInterestCount: 2 });
});

test('shifts come with their people, places and bids, and the board with its patients', async () => {
  // `far` lies outside the board's window and must not appear on it. Its provider still belongs to
  // the event's staff, which is why Hana is expected there.
  await setShifts(
    { bubble_id: 'a', at: 1, provider: MAYA, shift_notes: 'Gate 4' },
    { bubble_id: 'b', at: 1 },
    { bubble_id: 'far', at: 200, provider: HANA },
  );
  const chart = { reference_event: 'fair', chart_status: 'in_progress', patient_record: 'A' };
  // The two charts differ only in the pending deletion, and just one of them is counted as `cip`.
  await service
    .from('charts')
    .insert([chart, { ...chart, deletion_status: 'pending' }])
    .throwOnError();
  const { shifts, chartCounts } = await activeUpcoming().load();
  expect(shifts.map(({ shiftId, providerName, isOpen }) => [shiftId, providerName, isOpen])).toEqual([
    ['a', 'Maya Torres', false],
    ['b', undefined, true],
  ]);
  expect(shifts[0]).toMatchObject({ eventName: 'Autumn Fair', notes: 'Gate 4', status: 'Assigned' });
  expect(chartCounts).toEqual({ fair: { tpc: 2, cip: 1, htx: 0 } });
  // Both sides are sorted because the order of the ids doesn't matter.
  expect((await fetchEventAssignedBubbleUserIds('fair')).sort()).toEqual([MAYA, HANA].sort());
  // Months count from 0, so this is 31 January at 23:00 local time. The window goes back to that
  // day's midnight and ends three calendar days later, on 3 February, so it has to cross the end
  // of the month correctly.
  expect(getActiveUpcomingWindow(new Date(2031, 0, 31, 23))).toEqual({
    overlapStart: new Date(2031, 0, 31),
    overlapEnd: new Date(2031, 1, 3),
    key: '2031-01-31',
  });
});

test('whoever was deactivated fills no shift, until that is taken back', async () => {
  // Maya has one shift ahead, one under way and one that she has already clocked out of. Hana's
  // shift is the control that no change to Maya may affect.
  await setShifts(
    { bubble_id: 'a', at: 1, provider: MAYA, confirmation: inHours(-1) },
    { bubble_id: 'b', at: -1, provider: MAYA, clock_in: inHours(-1), status: 'In Progress' },
    { bubble_id: 'over', at: -8, provider: MAYA, clock_in: inHours(-8), clock_out: inHours(0) },
    { bubble_id: 'c', at: 1, provider: HANA },
  );
  // Takes the same figures from the event list and from the board, so that a rule applied in only
  // one of them shows up as a difference. The order is filled, open and confirmed from the list,
  // then filled and open from the board.
  const figures = async () => {
    const [event] = await fetchStaffedEvents({ search: 'Autumn Fair' });
    const onBoard = groupActiveUpcoming(await activeUpcoming().load(), new Date()).flatMap(
      (day) => day.events,
    );
    const sum = (of: 'filled' | 'open') => onBoard.reduce((total, next) => total + next[of], 0);
    return [event!.filledShifts, event!.openShifts, event!.confirmedShifts, sum('filled'), sum('open')];
  };
  const change = (fields: { disabled?: boolean; user_level?: number }) =>
    service.from('users').update(fields).eq('bubble_user_id', MAYA).throwOnError();
  // The level is read before anything changes, so that the last step can restore exactly that
  // value.
  const { data: maya } = await service.from('users').select('user_level').eq('bubble_user_id', MAYA).single();
  // All four shifts are filled, and three are confirmed: the one with a confirmation and the two
  // with a clock-in. Hana's has neither.
  const all = [4, 0, 3, 4, 0];
  expect(await figures()).toEqual(all);
  await change({ disabled: true });
  // Maya's two unfinished shifts turn open and lose their confirmation. The one she has finished
  // still counts as filled and confirmed, next to Hana's filled one.
  expect(await figures()).toEqual([2, 2, 1, 2, 2]);
  // A `user_level` of 1 must have the same effect as `disabled`, so the account is enabled again
  // to test the level alone.
  await change({ disabled: false, user_level: 1 });
  expect(await figures()).toEqual([2, 2, 1, 2, 2]);
  await change({ user_level: maya!.user_level });
  expect(await figures()).toEqual(all);
});

test('that whoever is meant for a draft was deactivated, only schedulers’ phones learn', async () => {
  const { known, withdrawn, draft } = await setShifts(
    { bubble_id: 'known', at: 1, provider: MAYA },
    { bubble_id: 'withdrawn', at: 40, provider: MAYA },
    { bubble_id: 'draft', at: 20, provider: MAYA, status: 'Unpublished' },
  );
  // This shift is unpublished only after it was created with Maya on it, unlike `draft`, which
  // begins unpublished. That difference decides whether Hana learns of it.
  await service.from('shifts').update({ status: 'Unpublished' }).eq('bubble_id', 'withdrawn').throwOnError();
  const setDisabled = (disabled: boolean) =>
    service.from('users').update({ disabled }).eq('bubble_user_id', MAYA).throwOnError();
  await setDisabled(true);
  // Reads the withdrawals as the given person, so the result shows what that person's access lets
  // through. Filtering the three known ids ignores other rows and gives a fixed order to compare.
  const toldTo = async (who: string) => {
    const client = await backend.signedIn(`${who}@sentrova.test`);
    const { data } = await client.from('shift_withdrawals').select('shift_ids').throwOnError();
    const told = data.flatMap(({ shift_ids }) => shift_ids);
    return [known, withdrawn, draft].filter((id) => told.includes(id));
  };
  expect(await toldTo('sofia')).toEqual([known, withdrawn, draft]);
  // Hana isn't told of the draft, as that would reveal who was meant for a shift that was never
  // published.
  expect(await toldTo('hana')).toEqual([known, withdrawn]);
  await setDisabled(false);
});

test('a busy season is counted, not cut off', async () => {
  await setShifts();
  const events = Array.from({ length: 100 }, (_, index) => ({
    bubble_id: `many-${index}`,
    event_name: `Season ${index}`,
    start_date: inHours(500 + index),
    end_date: inHours(600 + index),
  }));
  await service.from('events').insert(events).throwOnError();
  // Each of the 100 events gets 30 shifts, 3000 in all, so a limit on the rows of one answer would
  // show in the counts below.
  const shifts = events.flatMap(({ bubble_id, start_date, end_date }) =>
    Array.from({ length: 30 }, (_, index) => ({
      bubble_id: `${bubble_id}-${index}`,
      event: bubble_id,
      type: 'EMT',
      status: 'Open',
      shift_start_date: start_date,
      shift_end_date: end_date,
    })),
  );
  await service.from('shifts').insert(shifts).throwOnError();
  const tookMs: number[] = [];
  // The results are checked on every round, the time only on the quickest.
  for (let time = 0; time < 5; time++) {
    const began = performance.now();
    const found = await fetchStaffedEvents({ search: 'Season', limit: 100 });
    tookMs.push(performance.now() - began);
    expect(found).toHaveLength(100);
    expect(found.every(({ totalShifts }) => totalShifts === 30)).toBe(true);
  }
  // Others may need the machine at the same time, so the quickest counts. It takes a tenth of this on a quiet one.
  expect(Math.min(...tookMs)).toBeLessThan(500);
  // All the shifts begin 500 hours from now or later, so a start at 400 hours takes in every one
  // of them. A shorter list would mean that the answer was cut off.
  expect(await fetchAdminShifts({ dateFrom: new Date(inHours(400)) })).toHaveLength(3000);
});

test("a client's booked days become shifts", async () => {
  const demo = await upcomingProjects({ search: 'prairie wind' }).load();
  const demoDays = await bookedDays(demo[0]!.sessionId).load();
  expect(generateShiftSuggestions(demoDays)).toHaveLength(9);

  const session_id = 'aaaaaaaa-0000-4000-8000-000000000001';
  const { data: project } = await service.from('projects').select().limit(1).single().throwOnError();
  // The link to the session is what connects the project with the booked days that are added next.
  await service
    .from('projects')
    .update({ source_session_id: session_id })
    .eq('id', project.id)
    .throwOnError();
  // The times run past midnight, yet the project is expected to end on 1 June, the date of the
  // booked day itself.
  const day = { session_id, date: '2090-06-01', start_time: '19:00', end_time: '03:00' };
  // The day is inserted first because each service line refers to it by the id that comes back.
  const { data: booked } = await service.from('rs_dates').insert(day).select().single().throwOnError();
  const services = [
    { service_name: 'Set Medic', quantity: 2 },
    { service_name: 'BLS Ambulance', quantity: 1 },
    { service_name: 'EMT', quantity: 0 },
  ].map((line) => ({ ...line, date_id: booked.id, session_id }));
  await service.from('rs_services').insert(services).throwOnError();

  const [found] = await upcomingProjects({ search: String(project.project_number) }).load();
  expect(found).toMatchObject({ name: project.project_name, sessionId: session_id, endDate: '2090-06-01' });
  expect(await upcomingProjects({ search: '999999' }).load()).toEqual([]);
  // Of the three lines only `Set Medic` becomes a suggestion, as two paramedics. The ambulance
  // gives none, and neither does the line with a quantity of 0.
  expect(generateShiftSuggestions(await bookedDays(session_id).load())).toEqual([
    expect.objectContaining({ shiftType: 'Paramedic', quantity: 2, date: '2090-06-01', startTime: '19:00' }),
  ]);
});
