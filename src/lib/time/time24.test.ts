/** @jest-environment node */
import {
  dateKeyInTz,
  formatClocks,
  formatDateShort,
  formatDateTime24,
  formatDateTime24Full,
  formatDateTime24WithTz,
  formatHourMinute24,
  formatLogTimestamp24,
  formatLogTimestamp24WithTz,
  formatTime24,
  formatTime24WithTz,
  formatTimeRange24,
  formatTimeWithSeconds24,
  pad2,
  roundIsoToQuarterHour,
  sameCalendarDayInTz,
} from './time24';

const NEW_YORK = 'America/New_York';
const AFTERNOON = '2026-01-05T19:05:09Z';

test.each([
  ['2026-11-01T05:30:00Z', '01:30 EDT'],
  ['2026-11-01T06:30:00Z', '01:30 EST'],
  ['2026-11-01T07:00:00Z', '02:00'],
  ['2026-03-08T07:00:00Z', '03:00'],
])('%s is %s, as only one hour comes twice', (instant, shown) => {
  expect(formatTime24(instant, NEW_YORK)).toBe(shown);
  expect(formatDateTime24(instant, NEW_YORK)).toMatch(new RegExp(`, ${shown}$`));
  expect(formatLogTimestamp24(instant, NEW_YORK).replace(':00:00', ':00').replace(':30:00', ':30')).toMatch(
    new RegExp(`, ${shown}$`),
  );
  expect(formatTimeRange24(instant, instant, NEW_YORK)).toBe(`${shown} – ${shown}`);
});

test.each([
  ['2026-10-31T22:00:00Z', '2026-11-01T02:00:00Z', '18:00 – 22:00 EDT'],
  ['2026-11-01T05:30:00Z', '2026-11-01T12:00:00Z', '01:30 EDT – 07:00 EST'],
  ['2026-11-01T06:30:00Z', '2026-11-01T12:00:00Z', '01:30 – 07:00 EST'],
  ['2026-11-01T06:30:00Z', null, '01:30 – — EST'],
  ['2026-01-04T17:00:00Z', '2026-01-05T16:59:00Z', '12:00 – 11:59 EST'],
  ['2026-01-04T17:00:00Z', '2026-01-06T01:00:00Z', '12:00 – Mon, Jan 5, 20:00 EST'],
])('from %s to %s is %s', (start, end, shown) => {
  expect(formatClocks([start, end], NEW_YORK)).toBe(shown);
});

test.each([
  [formatTime24, '14:05'],
  [formatTimeWithSeconds24, '14:05:09'],
  [formatTime24WithTz, '14:05 EST'],
  [formatDateTime24, 'Jan 5, 14:05'],
  [formatDateTime24WithTz, 'Jan 5, 14:05 EST'],
  [formatDateTime24Full, 'Mon, Jan 5, 14:05'],
  [formatDateShort, 'Mon, Jan 5'],
  [formatLogTimestamp24, '1/5/2026, 14:05:09'],
  [formatLogTimestamp24WithTz, '1/5/2026, 14:05:09 EST'],
  [dateKeyInTz, '2026-01-05'],
])('%p gives %s', (format, expected) => {
  const inNewYork = [AFTERNOON, new Date(AFTERNOON), Date.parse(AFTERNOON)].map((value) =>
    format(value, NEW_YORK),
  );
  expect(inNewYork).toEqual([expected, expected, expected]);
  if (!format.name.endsWith('WithTz')) expect(format(new Date(2026, 0, 5, 14, 5, 9), '')).toBe(expected);
  expect(() => format('soon', NEW_YORK)).toThrow(RangeError);
  expect(() => format('soon')).toThrow(RangeError);
});

test('the zone name is that of the moment shown, and midnight is the hour 00', () => {
  expect(formatTime24WithTz('2026-07-06T04:10:00Z', NEW_YORK)).toBe('00:10 EDT');
  expect(formatTimeRange24('2026-01-06T03:00:00Z', '2026-01-06T07:00:00Z', NEW_YORK)).toBe('22:00 – 02:00');
});

test.each([
  ['America/Los_Angeles', '2026-01-05', true],
  ['UTC', '2026-01-06', false],
])('the day depends on the zone: %s', (zone, day, same) => {
  expect(dateKeyInTz('2026-01-06T03:00:00Z', zone)).toBe(day);
  expect(sameCalendarDayInTz('2026-01-06T03:00:00Z', '2026-01-05T20:00:00Z', zone)).toBe(same);
});

test.each([
  ['2026-01-05T19:07:29Z', '2026-01-05T19:00:00.000Z'],
  ['2026-01-05T19:07:30Z', '2026-01-05T19:15:00.000Z'],
  ['2026-01-05T23:53:00-05:00', '2026-01-06T05:00:00.000Z'],
  ['soon', 'soon'],
  ['', ''],
  [null, null],
])('rounds %s to the quarter hour %s', (text, rounded) => {
  expect(roundIsoToQuarterHour(text)).toBe(rounded);
});

test('fills numbers to two digits', () => {
  expect([7, 7.9, -3, 123].map(pad2)).toEqual(['07', '07', '00', '123']);
  expect(formatHourMinute24(9)).toBe('09:00');
});
