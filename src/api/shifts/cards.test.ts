/** @jest-environment node */
import {
  firstTimeOf,
  getShiftState,
  lastTimeOf,
  minutesLate,
  startsIn,
  timeLeft,
  type CardTime,
} from './cardFacts';
import { partitionShiftLists } from './lists';
import { manualTimesProblem } from './manualClockIn';
import { formatOffSchedule, missingOfReason } from './offSchedule';
import { classifyRecentShifts, explainRecentShift } from './recent';
import type { Shift } from './shift';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;
/**
 * In New York this is 21:00 on Monday, January 5, while UTC is already on Tuesday, so a day taken
 * from the wrong zone shows up.
 */
const NOW = Date.parse('2026-01-06T02:00:00Z');
const at = (ms: number) => new Date(NOW + ms).toISOString();

/**
 * By default a night shift in New York, from 22:00 to 06:00, that nobody has checked in to.
 */
const shiftOf = (fields: Partial<Shift>) =>
  ({
    shiftId: 's1',
    status: 'not_checked_in',
    startDate: at(HOUR),
    endDate: at(9 * HOUR),
    timeZone: 'America/New_York',
    ...fields,
  }) as Shift;

// Each row ends with the state and the minutes late. 59 seconds round down to 0, which still
// counts as late because only null means not late. A provider on the way keeps 'in_route' though a
// minute late, but once the shift has ended, the missed check-in goes before the status. An empty
// start parses to NaN and is never late.
test.each<[string, Partial<Shift>, string, number | null]>([
  ['ahead', { isUpcoming: true }, 'upcoming', null],
  ['begun a moment ago', { startDate: at(-59_000) }, 'late', 0],
  ['begun', { startDate: at(-7 * MINUTE) }, 'late', 7],
  ['late on the way', { status: 'in_route', enrouteTime: at(-HOUR), startDate: at(-MINUTE) }, 'in_route', 1],
  [
    'never reached',
    { status: 'in_route', enrouteTime: at(-10 * HOUR), startDate: at(-9 * HOUR), endDate: at(-1) },
    'missed_check_in',
    540,
  ],
  ['worked', { status: 'checked_in', clockInTime: at(-HOUR), startDate: at(-HOUR) }, 'checked_in', null],
  ['without a start', { startDate: '' }, 'not_checked_in', null],
])('a shift %s', (_, fields, state, late) => {
  expect(getShiftState(shiftOf(fields), NOW)).toBe(state);
  expect(minutesLate(shiftOf(fields), NOW)).toBe(late);
});

test('how long it takes until a shift starts and ends', () => {
  const starts = (ms: number) => startsIn({ startDate: at(ms) }, NOW);
  // The largest unit that fits is used and the remainder cut off, so 30 seconds give 0 minutes.
  // The plural begins at 2.
  expect([30_000, 2 * MINUTE, HOUR, 2 * HOUR, DAY, 3 * DAY].map(starts)).toEqual([
    'Starts in 0 min',
    'Starts in 2 mins',
    'Starts in 1 hour',
    'Starts in 2 hours',
    'Starts in 1 day',
    'Starts in 3 days',
  ]);
  expect([starts(-1), startsIn({ startDate: '' }, NOW)]).toEqual([null, null]);
  const left = (ms: number) => timeLeft({ endDate: at(ms) }, NOW);
  // 61 minutes split into 1 hour and 61 % 60 = 1 minute. With exactly 0 left the shift is over,
  // whereas `startsIn` still answers at 0.
  expect([59_000, 59 * MINUTE, 61 * MINUTE, 0].map(left)).toEqual([
    '0 min left',
    '59 min left',
    '1h 1m left',
    null,
  ]);
});

// Expected texts stand in the order label, value, note. A clock-out at 05:08 is rounded to 05:15,
// and one at 23:00 is dated Monday although the scheduled end falls on Tuesday. After checking
// out, the first time is the scheduled start, not the clock-in.
test.each<[string, Partial<Shift>, string[], string[]]>([
  ['ahead', {}, ['Start', '22:00', 'Mon, Jan 5'], ['End', '06:00', 'Tue, Jan 6']],
  [
    'on the way',
    { status: 'in_route', enrouteTime: at(0) },
    ['En Route At', '21:00', 'Mon, Jan 5'],
    ['End', '06:00', 'Tue, Jan 6'],
  ],
  [
    'worked, to the quarter of an hour',
    { status: 'checked_out', clockInTime: at(0), clockOutTime: at(8 * HOUR + 8 * MINUTE) },
    ['Start', '22:00', 'Mon, Jan 5'],
    ['Clocked Out', '05:15', 'Tue, Jan 6'],
  ],
  [
    'left before midnight',
    { status: 'checked_out', clockInTime: at(0), clockOutTime: at(2 * HOUR) },
    ['Start', '22:00', 'Mon, Jan 5'],
    ['Clocked Out', '23:00', 'Mon, Jan 5'],
  ],
  ['without times', { startDate: '', endDate: '' }, ['Start', '--:--', ''], ['End', '--:--', '']],
])('the times of a shift %s', (_, fields, first, last) => {
  // Only on a phone with another clock the day is followed by the zone's name.
  const shown = (time: CardTime) => Object.values(time).map((text: string) => text.replace(' · EST', ''));
  expect(shown(firstTimeOf(shiftOf(fields)))).toEqual(first);
  expect(shown(lastTimeOf(shiftOf(fields)))).toEqual(last);
});

test('the clocks of the event are named where the phone shows another time', () => {
  const here = Intl.DateTimeFormat().resolvedOptions().timeZone;
  expect(firstTimeOf(shiftOf({ timeZone: here })).note).not.toContain('·');
  // Clocks there run 9:30 behind UTC, so the start at 03:00 UTC is 17:30 on Monday. The zone is
  // named only if the machine's own clock differs.
  expect(firstTimeOf(shiftOf({ timeZone: 'Pacific/Marquesas' })).note).toBe('Mon, Jan 5 · GMT-9:30');
});

test('an announced arrival shows by the clocks there, with the minutes that it takes', () => {
  // Departure and ETA are both set: the ETA goes first, and the minutes take the place of the day.
  const shift = shiftOf({ status: 'in_route', enrouteTime: at(0), eta: at(0), etaMinutes: 15 });
  expect(firstTimeOf(shift)).toMatchObject({ label: 'ETA', value: '21:00', note: '~15 min' });
});

test('what one works, or should, stands above the lists and not in them', () => {
  const ids = (active: Partial<Shift>) => {
    const shift = shiftOf(active);
    // The same two shifts serve as both lists, so a pinned one has to vanish from each, leaving 1
    // and 1.
    const others = [shift, shiftOf({ shiftId: 's2' })];
    const { pinned, upcoming, past } = partitionShiftLists(shift, others, others, NOW);
    return [pinned?.shiftId, upcoming.length, past.length];
  };
  expect(ids({ status: 'checked_in', clockInTime: at(-HOUR) })).toEqual(['s1', 1, 1]);
  expect(ids({ startDate: at(-MINUTE) })).toEqual(['s1', 1, 1]);
  expect(ids({})).toEqual([undefined, 2, 2]);
});

test('shifts left open for a week and those that ended in the last two hours come back, the newest first', () => {
  const begun = (shiftId: string, fields: Partial<Shift>) =>
    shiftOf({ shiftId, startDate: at(-10 * DAY), clockInTime: at(-10 * DAY), ...fields });
  // An end exactly 7 days ago and a clock-out exactly 2 hours ago are already too old. The second
  // argument names the active shift, which is left out although it would otherwise count as open.
  const entries = classifyRecentShifts(
    [
      begun('open', { endDate: at(-6 * DAY) }),
      begun('open for long', { endDate: at(-7 * DAY) }),
      begun('never reached', { endDate: at(-HOUR), clockInTime: undefined, enrouteTime: at(-3 * HOUR) }),
      begun('never begun', { endDate: at(-HOUR), clockInTime: undefined }),
      begun('not over', { endDate: at(HOUR) }),
      begun('done', { endDate: at(-HOUR), clockOutTime: at(-30 * MINUTE) }),
      begun('done earlier', { endDate: at(-HOUR), clockOutTime: at(-119 * MINUTE) }),
      begun('done long ago', { endDate: at(-HOUR), clockOutTime: at(-2 * HOUR) }),
      begun('active', { endDate: at(-HOUR) }),
    ],
    'active',
    NOW,
  );
  // The order follows the clock-out, or else the scheduled end: 30 minutes, 1 hour, 119 minutes
  // and 6 days ago. 119 minutes read as 2h, not cut to 1h.
  expect(entries.map((entry) => [entry.shift.shiftId, explainRecentShift(entry, NOW)])).toEqual([
    ['done', 'Checked out 30 min ago'],
    ['never reached', 'Marked en route — never checked in'],
    ['done earlier', 'Checked out 2h ago'],
    ['open', 'Checked in — never checked out'],
  ]);
});

test('a reason counts without the spaces around it, and says how far off the schedule one is', () => {
  // Ten characters are enough once the spaces are trimmed, so nine lack 1.
  expect([missingOfReason('  123456789 '), missingOfReason(' 1234567890 ')]).toEqual([1, 0]);
  // Negative minutes count as 0, and a full hour is shown without its zero minutes.
  expect([-3, 59, 60, 130].map((minutes) => formatOffSchedule(minutes, 'late'))).toEqual([
    '0 min late',
    '59 min late',
    '1h late',
    '2h 10m late',
  ]);
});

// An undefined clock-out isn't asked for, while null is one still to be set. A clock-in may lie up
// to 5 minutes ahead, but not a millisecond more, and a clock-out at the same instant as the
// clock-in is refused.
test.each([
  ['Set a clock-in time', null, undefined],
  ['Set a clock-out time', -HOUR, null],
  ['Clock-in can’t be in the future', 5 * MINUTE + 1, undefined],
  ['Clock-out must be after clock-in', -HOUR, -HOUR],
  ['Clock-out can’t be in the future', -HOUR, 6 * MINUTE],
  [undefined, 5 * MINUTE, undefined],
  [undefined, -HOUR, 0],
])('clocking somebody in by hand: %s', (problem, clockIn, clockOut) => {
  const instant = <Nothing>(ms: number | Nothing) => (typeof ms === 'number' ? at(ms) : ms);
  const times = { clockIn: instant(clockIn) as string | null, clockOut: instant(clockOut) as string | null };
  expect(manualTimesProblem(times, NOW)?.[0]).toBe(problem);
});
