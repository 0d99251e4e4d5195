import {
  bumpEndDateIfNeeded,
  combineDateAndTime,
  formatSuggestionTimeLabel,
  parseSuggestionRange,
  parseSuggestionTime,
} from './eventDates';

const at = (day: number, hour = 0, minute = 0, second = 0) => new Date(2025, 5, day, hour, minute, second);

test('an end that is not after its start moves on by one day', () => {
  expect(combineDateAndTime(at(10, 3), at(1, 14, 37, 45))).toEqual(at(10, 14, 37));
  const bump = (day: number, hour: number) => bumpEndDateIfNeeded(at(10), at(1, 22), at(day), at(1, hour));
  expect([bump(10, 6), bump(10, 22), bump(10, 23), bump(5, 6)]).toEqual([at(11), at(11), at(10), at(6)]);
});

test.each([
  ['7:00', at(1, 7)],
  ['07:00:30', at(1, 7, 0, 30)],
  ['7:05 pm', at(1, 19, 5)],
  ['12:15 AM', at(1, 0, 15)],
  ['12:15PM', at(1, 12, 15)],
  ['24:00', at(2)],
  ['2025-06-03T07:00:00', at(3, 7)],
  ['07:00:00.000', at(1, 7)],
  ['0:30 PM', null],
  ['13:00 PM', null],
  ['25:00', null],
  ['7:60', null],
  ['  ', null],
  ['evening', null],
])('reads the time %j', (text, time) => expect(parseSuggestionTime(text, '2025-06-01')).toEqual(time));

test('a booked night runs into the next day, and is told by the clocks of the place', () => {
  const night = { date: '2025-06-01', startTime: '19:00', endTime: '03:00' };
  expect(parseSuggestionRange(night)).toEqual({ start: at(1, 19), end: at(2, 3) });
  expect(formatSuggestionTimeLabel(night, 'America/New_York')).toBe('Sun, Jun 1, 2025 • 19:00 – 03:00 EDT');
  expect(formatSuggestionTimeLabel({ ...night, date: '2025-12-01' }, 'America/New_York')).toMatch(/EST$/);
  expect(formatSuggestionTimeLabel({ ...night, endTime: null })).toBe('Sun, Jun 1, 2025');
  expect(formatSuggestionTimeLabel({ startTime: '19:00', endTime: '03:00' })).toBeNull();
});
