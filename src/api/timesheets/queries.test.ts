/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';
import { MAYA, SOFIA } from '@/testing/people';

import {
  fetchEventTz,
  fetchLinkableShiftsForContractor,
  fetchProviderWeeklyChart,
  fetchTimesheetById,
} from './queries';
import { resolveContractors } from './providers';
import { ownWeek } from './reads';
import { reviewWeek, waitingBefore } from './reviewWeek';
import { getWeekEnd, getWeekStart } from './timesheet';

/**
 * Sets up hours, shifts and people's data that the signed-in user couldn't write.
 */
const service = backend.serviceClient();
// Long past, so that the demo firm's own hours lie elsewhere.
const weekStart = getWeekStart(new Date(2024, 4, 15));
/**
 * The last millisecond of the week: one more already belongs to the next.
 */
const weekEnd = getWeekEnd(weekStart);
/**
 * Counts days from the start of the week in local time, so on(6, 23) is 23:00 on its last day.
 */
const on = (day: number, hour = 9) => {
  const moment = new Date(weekStart);
  moment.setDate(moment.getDate() + day);
  moment.setHours(hour);
  return moment.toISOString();
};

let maya: string;
// The events differ on purpose. 'gala' has a venue with its own time zone, while 'match' has no
// name and a venue with neither name nor zone, which brings out the fallbacks.
beforeAll(async () => {
  maya = await signIn('maya@sentrova.test');
  await service
    .from('venues')
    .insert([
      { bubble_id: 'pier', name: 'Pier 4', time_zone: 'America/Denver' },
      { bubble_id: 'field', name: '', time_zone: null },
    ])
    .throwOnError();
  await service
    .from('events')
    .insert([
      { bubble_id: 'gala', event_name: 'Gala', venue: 'pier', time_zone: 'America/Chicago' },
      { bubble_id: 'match', event_name: null, venue: 'field', time_zone: 'America/Chicago' },
    ])
    .throwOnError();
});

/**
 * A row's own status replaces 'Pending', because it is spread last.
 */
const addHours = (rows: object[]) =>
  service
    .from('timesheets')
    .insert(rows.map((row) => ({ status: 'Pending', ...row })))
    .throwOnError();

test('a provider’s week holds what is filed under either id, up to its last moment', async () => {
  const shift = { bubble_id: 's1', provider: MAYA, status: 'Completed', event: 'gala' };
  const times = { shift_start_date: on(1), shift_end_date: on(1, 17) };
  const { data } = await service
    .from('shifts')
    .insert({ ...shift, ...times })
    .select()
    .single()
    .throwOnError();
  // Three of the five rows belong to the week. The third starts a millisecond too late and the
  // fourth is Sofia's. The two discarded ones name the same shift, once by its row id and once by
  // 's1'.
  await addHours([
    {
      contractor: maya,
      timesheet_date: on(1),
      source_shift: data.id,
      time_start: on(1),
      status: 'Discarded',
    },
    { contractor: MAYA, timesheet_date: weekEnd.toISOString(), linked_event: 'match', time_start: on(6, 23) },
    { contractor: maya, timesheet_date: new Date(weekEnd.getTime() + 1).toISOString() },
    { contractor: SOFIA, timesheet_date: on(2) },
    { contractor: MAYA, timesheet_date: on(3), source_shift: 's1', status: 'Discarded' },
  ]);
  const week = await ownWeek({ userId: MAYA, chatUserId: maya }, weekStart).load();
  // In order of date. The venue's zone wins over the event's, so 'gala' is in Denver and not
  // Chicago. An event without a name is shown as 'Event', and an empty venue name becomes null.
  expect(week).toMatchObject([
    { eventName: 'Gala', venueName: 'Pier 4', eventTimeZone: 'America/Denver' },
    { eventName: 'Gala', scheduledStart: week[0]!.scheduledStart },
    { eventName: 'Event', venueName: null, eventTimeZone: 'America/Chicago', scheduledStart: null },
  ]);
  // Compared as moments, since the database may write the same time differently.
  expect(Date.parse(week[0]!.scheduledEnd!)).toBe(Date.parse(on(1, 17)));
  const chart = await fetchProviderWeeklyChart(MAYA, weekStart, weekEnd);
  // The last day of the week is a Sunday and so counts at index 0. The discarded entries are left
  // out.
  expect(chart.map(({ count }) => count)).toEqual([1, 0, 0, 0, 0, 0, 0]);
  expect(await fetchEventTz('match')).toBe('America/Chicago');
  expect(await fetchEventTz('none')).toBeNull();
});

test('a reviewer’s week is complete however long it is, and without their own hours', async () => {
  // Two weeks on, so the hours of the test above stay outside. Day 15 is the second day of this
  // week.
  const laterWeek = new Date(weekStart);
  laterWeek.setDate(laterWeek.getDate() + 14);
  const sofia = await signIn('sofia@sentrova.test');
  const at = (fields: object) => ({ status: 'Pending', timesheet_date: on(15), ...fields });
  // More rows than the 1000 that Supabase returns by default for one request, so a single read
  // would fall short.
  await addHours([
    ...Array.from({ length: 1100 }, (_, n) => at({ contractor: `p${n % 60}`, time_interval: 1 })),
    ...['Approved', 'Exported for Payout', 'In Progress', 'Discarded', 'Rejected'].map((status) =>
      at({ contractor: maya, status, time_interval: 60 }),
    ),
    at({ contractor: sofia }),
    at({ contractor: SOFIA }),
    at({ contractor: null }),
  ]);
  const { groups, summary } = await reviewWeek({ userId: SOFIA, chatUserId: sofia }, laterWeek).load();
  // The 60 made-up people and Maya. Sofia's entries under both her ids and the one without an
  // owner form no group.
  expect(groups).toHaveLength(61);
  // The 1100 pending entries and Maya's rejected one. Her other four don't appear in a group.
  expect(groups.reduce((sum, { entries }) => sum + entries.length, 0)).toBe(1101);
  // 1100 entries over 60 people give 18 each and one more for the first 20. At a second apiece,
  // the largest total is 19.
  expect(groups[0]).toMatchObject({ provider: { name: 'Unknown provider' }, totalSeconds: 19 });
  expect(groups.at(-1)).toMatchObject({
    provider: { name: 'Maya Torres', bubbleId: MAYA },
    entries: [{ status: 'Rejected', contractorDivision: 'Halvoric' }],
  });
  expect(summary).toMatchObject({ approvedCount: 1, days: [{ pending: 1101, approved: 1 }] });

  // Only hours that Sofia has yet to decide on count as waiting: not rejected ones, nor her own.
  const waiting = async (week: Date) =>
    (await waitingBefore({ userId: SOFIA, chatUserId: sofia }, week).load()).count;
  const weekAfter = new Date(getWeekEnd(laterWeek).getTime() + 1);
  // The difference between the two weeks cancels out whatever was already waiting before them.
  expect((await waiting(weekAfter)) - (await waiting(laterWeek))).toBe(1100);
});

test('whoever has no hosted account yet is known by name', async () => {
  await signIn('sofia@sentrova.test');
  const { data: milo } = await service
    .from('users')
    .select('bubble_user_id')
    .eq('first_name', 'Milo')
    .single<{ bubble_user_id: string }>()
    .throwOnError();
  const people = await resolveContractors([milo.bubble_user_id, 'nobody']);
  // The unknown id adds nothing, and Milo is listed once because he has only one id.
  expect([...people.values()]).toMatchObject([{ name: 'Milo Grant', authUserId: null }]);
});

test('only those who see a call’s hours learn who called', async () => {
  const { data: call } = await service
    .from('incoming_calls')
    .insert({ caller_name: 'Paula', from_number: '+12125550177' })
    .select()
    .single()
    .throwOnError();
  // The part after 'call:' is the id of the call, which is how the entry finds its caller.
  const row = { bubble_id: `call:${call.id}`, contractor: maya };
  const { data } = await service.from('timesheets').insert(row).select().single().throwOnError();
  await signIn('maya@sentrova.test');
  expect(await fetchTimesheetById(data.id)).toMatchObject({ type: 'call', callerName: 'Paula' });
  // A client of its own for Owen, so Maya's session stays as it is.
  const owen = await backend.signedIn('owen@sentrova.test');
  // Rows that Owen may not see are left out of the answer without an error.
  expect((await owen.from('incoming_calls').select()).data).toEqual([]);
  expect((await owen.from('timesheets').select().eq('id', data.id)).data).toEqual([]);
});

test('shifts without hours can be linked, the latest first', async () => {
  await service.from('shifts').delete().eq('provider', MAYA).throwOnError();
  const shift = { provider: MAYA, status: 'Completed', event: 'gala', type: 'EMT' };
  const { data: shifts } = await service
    .from('shifts')
    .insert(['a', 'b', 'c', 'd'].map((id, day) => ({ ...shift, bubble_id: id, shift_start_date: on(day) })))
    .select()
    .order('bubble_id')
    .throwOnError();
  // 'a' is covered by its row id and 'b' by its `bubble_id`. The discarded entry doesn't cover
  // 'c', so 'd' and 'c' remain, the later one first.
  await addHours([
    { contractor: maya, source_shift: shifts![0].id },
    { contractor: maya, source_shift: 'b' },
    { contractor: maya, source_shift: 'c', status: 'Discarded' },
  ]);
  await signIn('sofia@sentrova.test');
  const { data: person } = await service.from('users').select('id').eq('bubble_user_id', MAYA).single();
  expect(await fetchLinkableShiftsForContractor(person!.id)).toMatchObject([
    { shiftId: shifts![3].id, role: 'EMT', eventName: 'Gala', eventTz: 'America/Denver' },
    { shiftId: shifts![2].id },
  ]);
  // Somebody unknown has no shifts to link, which isn't an error.
  expect(await fetchLinkableShiftsForContractor(crypto.randomUUID())).toEqual([]);
});
