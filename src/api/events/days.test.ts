/*
 * Checks how instants become days in an event's zone, and how shifts and groups are assigned to
 * those days. The instants are read in New York, which is five hours behind UTC on these dates, so
 * an early hour in UTC falls on the day before.
 */
import {
  addDayKey,
  bucketApprovalGroupsByDay,
  buildEventDays,
  computeDayMeta,
  findStrandedShifts,
  formatDayHeaderLabel,
  pickInitialDate,
} from './days';

const NEW_YORK = 'America/New_York';
const at = (startDate: string, isOpen = false) => ({ startDate, isOpen });
/**
 * This is 23:30 on March 4 in New York.
 */
const LATE = at('2025-03-05T04:30:00Z', true);
const NEXT_DAY = at('2025-03-05T14:00:00Z');
const FIFTH = '2025-03-05T17:00:00Z';

test('a shift belongs to the day of the event on which it begins, whatever the date in UTC', () => {
  const shifts = [NEXT_DAY, LATE, at('')];
  const days = buildEventDays(shifts, null, null, NEW_YORK);
  expect(days).toEqual(['2025-03-04', '2025-03-05']);
  // The range starts on the 5th and has no end, so the 4th lies outside it. The shift without a
  // start is counted on neither day.
  expect(computeDayMeta(days, shifts, NEW_YORK, FIFTH, null)).toEqual([
    { date: '2025-03-04', shiftCount: 1, openCount: 1, isOutsideRange: true },
    { date: '2025-03-05', shiftCount: 1, openCount: 0, isOutsideRange: false },
  ]);
  expect(findStrandedShifts(shifts, FIFTH, FIFTH, NEW_YORK)).toEqual([LATE]);
  // Without limits no day is outside, so nothing is stranded.
  expect(findStrandedShifts(shifts, null, null, NEW_YORK)).toEqual([]);
});

test('an event without shifts has the day of its start, else of its end', () => {
  expect(buildEventDays([], FIFTH, '2025-03-07T17:00:00Z', NEW_YORK)).toEqual(['2025-03-05']);
  expect(buildEventDays([], null, FIFTH, NEW_YORK)).toEqual(['2025-03-05']);
  expect(buildEventDays([], null, null, NEW_YORK)).toEqual([]);
});

// Today is 'b' throughout. It is used even when the event has no days at all, so a page always has
// a day to open on.
test.each([
  ['the one asked for', 'c', ['a', 'b', 'c'], 'c'],
  ['today', 'x', ['a', 'b'], 'b'],
  ['the first', null, ['c', 'd'], 'c'],
  ['today without any', null, [], 'b'],
])('a page opens on %s', (_, requested, days, day) => {
  expect(pickInitialDate(requested, 'b', days)).toBe(day);
});

test('days go over the ends of months and years', () => {
  expect(addDayKey('2024-02-28', 1)).toBe('2024-02-29');
  expect(addDayKey('2024-03-01', -1)).toBe('2024-02-29');
  expect(addDayKey('2024-12-31', 1)).toBe('2025-01-01');
  expect(formatDayHeaderLabel('2025-03-04')).toBe('TUE · MAR 4');
});

test('what waits on a day comes in the order of its start', () => {
  const days = bucketApprovalGroupsByDay(
    [NEXT_DAY, at(FIFTH), at('2025-03-05T13:00:00Z'), at('?')],
    NEW_YORK,
  );
  // The group starting at '?' has no valid time and is left out.
  expect([...days]).toEqual([['2025-03-05', [at('2025-03-05T13:00:00Z'), NEXT_DAY, at(FIFTH)]]]);
});
