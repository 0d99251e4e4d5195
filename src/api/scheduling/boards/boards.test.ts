/** @jest-environment ./src/testing/withBackend.ts */
import { backend, signIn } from '@/testing/backend';

import type { AdminShift } from '../shifts/adminShifts';
import { groupActiveUpcoming, isOpenAtFirst, isShiftLate } from './activeBoard';
import {
  blockDateStates,
  buildCapacitySummary,
  fetchAllStateStatuses,
  fetchBlocksForDate,
  groupStatusesByDate,
  unblockDateById,
} from './capacity';
import { computeEventAlerts, formatDays, formatTimeRange } from './eventAlerts';

test.each([
  [{}, 'All set', undefined],
  [{ unpublishedShifts: 3, openShifts: 3 }, '3 unpublished', '3 open'],
  [{ unpublishedShifts: 1, filledShifts: 2 }, '1 unpublished', '2 unconfirmed'],
  [{ pendingRequestCount: 1, openShifts: 3 }, 'Requests pending', undefined],
  [{ openShifts: 4, filledShifts: 3, confirmedShifts: 1 }, '4 open', '2 unconfirmed'],
  [{ pendingTradeCount: 1 }, '1 trade pending', undefined],
  [{ filledShifts: 1, confirmedShifts: 2 }, 'All set', undefined],
])('an event with %p reads "%s"', (figures, first, second) => {
  const none = { unpublishedShifts: 0, pendingRequestCount: 0, openShifts: 0, pendingTradeCount: 0 };
  const { line1, line2 } = computeEventAlerts({ ...none, filledShifts: 0, confirmedShifts: 0, ...figures });
  expect([line1.text, line2?.text]).toEqual([first, second]);
});

test('an event’s hours name their zone, and do without an end', () => {
  const start = '2026-07-04T22:00:00Z';
  expect(formatTimeRange(start, undefined, 'America/New_York')).toBe('18:00 – 18:00 EDT');
  expect(formatTimeRange('', start, null)).toBeNull();
});

test.each([
  ['2026-12-30T15:00:00Z', '2026-12-30T23:00:00Z', 'Wed, Dec 30'],
  ['2026-12-30T15:00:00Z', '2026-12-31T12:00:00Z', 'Wed, Dec 30'],
  ['2026-12-30T15:00:00Z', '2026-12-31T21:00:00Z', 'Wed, Dec 30 – Thu, Dec 31'],
  ['2026-12-30T15:00:00Z', '2027-01-02T12:00:00Z', 'Wed, Dec 30 – Sat, Jan 2'],
  ['2026-12-30T15:00:00Z', '2027-01-02T06:00:00Z', 'Wed, Dec 30 – Fri, Jan 1'],
  ['2026-12-30T06:30:00Z', '2026-12-30T08:00:00Z', 'Wed, Dec 30'],
])('an event from %s to %s is on %s', (start, end, days) => {
  expect(formatDays(start, end, 'America/Chicago')).toBe(days);
});

const shift = (changes: Partial<AdminShift>) =>
  ({
    eventId: 'fair',
    eventName: 'Fair',
    venueName: '',
    eventTimeZone: 'America/New_York',
    status: 'Assigned',
    providerId: 'maya',
    isOpen: false,
    ...changes,
  }) as AdminShift;

test('the board files shifts by their event’s own day, and counts who holds one', () => {
  const shifts = [
    shift({ startDate: '2026-07-05T03:00:00Z' }),
    shift({ startDate: '2026-07-04T14:00:00Z', clockInTime: '2026-07-04T14:01:00Z' }),
    shift({ startDate: '2026-07-05T14:00:00Z', isOpen: true, providerId: undefined, status: 'Open' }),
    shift({ startDate: '2026-07-05T14:00:00Z', status: 'Cancelled' }),
    shift({ startDate: '2026-07-05T14:00:00Z', status: 'Unpublished', providerId: undefined }),
    shift({ startDate: '' }),
  ];
  const chartCounts = { fair: { tpc: 2, cip: 1, htx: 0 } };
  const days = groupActiveUpcoming({ shifts, chartCounts }, new Date('2026-07-04T16:00:00Z'));
  expect(
    days.map(({ dayKey, events: [event] }) => [dayKey, event!.filled, event!.open, event!.checkedIn]),
  ).toEqual([
    ['2026-07-04', 2, 0, 1],
    ['2026-07-05', 0, 1, 0],
  ]);
  expect(days[0]!.label).toBe('Today · Sat, Jul 4');

  const now = Date.parse('2026-07-06T00:00:00Z');
  expect(shifts.slice(0, 5).map((one) => isShiftLate(one, now))).toEqual([true, false, false, false, true]);
  expect(isShiftLate(shift({ startDate: '2026-07-05T14:00:00Z', isProviderGone: true }), now)).toBe(false);
});

test.each([
  ['is planned', {}, false],
  ['is on the way', { enrouteTime: '2026-07-04T15:00:00Z' }, true],
  ['is at work', { clockInTime: '2026-07-04T15:00:00Z' }, true],
  ['has left', { clockInTime: '2026-07-04T15:00:00Z', clockOutTime: '2026-07-04T15:30:00Z' }, false],
])('where somebody %s, tomorrow’s event shows its shifts at first: with %p, %p', (_what, times, isOpen) => {
  const now = new Date('2026-07-04T16:00:00Z');
  const shifts = [shift({ startDate: '2026-07-05T14:00:00Z', ...times })];
  const [tomorrow] = groupActiveUpcoming({ shifts, chartCounts: {} }, now);
  expect(isOpenAtFirst(tomorrow!.events[0]!, now)).toBe(isOpen);
});

test.each([
  [[], [], 'No restrictions on this date'],
  [['CA'], [], '1 state blocked (CA)'],
  [['CA', 'NV', 'AZ', 'UT'], ['TX'], '4 states blocked (CA, NV, AZ…) · Filling up: TX'],
])('%p closed and %p nearly full reads "%s"', (blockedStates, fillingUpStates, text) => {
  expect(buildCapacitySummary({ blockedStates, fillingUpStates })).toBe(text);
});

test('all states can be closed for a month', async () => {
  const dates = Array.from({ length: 31 }, (_, index) => `2030-05-${String(index + 1).padStart(2, '0')}`);
  await backend
    .serviceClient()
    .from('blocked_dates')
    .insert(dates.map((date) => ({ date, closure_type: 'hard' })))
    .throwOnError();
  await signIn('sofia@sentrova.test');
  const days = groupStatusesByDate(await fetchAllStateStatuses(dates[0]!, dates[30]!));
  expect(Object.keys(days)).toEqual(dates);
});

test('a state is closed once, by whoever was first, and can be opened and closed again', async () => {
  const date = '2030-03-04';
  await signIn('sofia@sentrova.test');
  await blockDateStates({ date, stateAbbrs: ['NY', 'NJ'], reason: 'Marathon' });
  // The answer got lost, and she tries again.
  await blockDateStates({ date, stateAbbrs: ['NY', 'NJ'], reason: 'Marathon' });
  await signIn('marcus@sentrova.test');
  await expect(blockDateStates({ date, stateAbbrs: ['CT', 'NY'], reason: null })).rejects.toMatchObject({
    code: '23505',
  });
  const blocks = await fetchBlocksForDate(date);
  expect(blocks.map(({ state, blocked_by_name }) => [state, blocked_by_name]).sort()).toEqual([
    ['NJ', 'Sofia Marsh'],
    ['NY', 'Sofia Marsh'],
  ]);
  await unblockDateById(blocks.find(({ state }) => state === 'NY')!.id);
  expect(groupStatusesByDate(await fetchAllStateStatuses(date, date))[date]!.blockedStates).toEqual(['NJ']);
  await blockDateStates({ date, stateAbbrs: ['NY'], reason: null });
  expect((await fetchBlocksForDate(date)).filter(({ removed_at }) => !removed_at)).toHaveLength(2);

  const maya = await backend.signedIn('maya@sentrova.test');
  expect((await maya.from('blocked_dates').select()).data).toEqual([]);
  expect((await maya.rpc('get_all_state_statuses', { p_from: date, p_to: date })).error?.code).toBe('42501');
});
