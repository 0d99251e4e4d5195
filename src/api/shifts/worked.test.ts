import { formatScheduledLength, formatTimeRemaining, isPastSchedule } from './worked';

test.each([
  [0, '0m over'],
  [59_999, '0m left'],
  [3_600_000, '1h 0m left'],
  [-90_000, '1m over'],
  [-3_660_000, '1h 1m over'],
])('%d ms to the end are "%s"', (ms, text) => {
  expect(formatTimeRemaining(ms)).toBe(text);
});

test('a schedule is as long as its clocks say, if it has any', () => {
  const startDate = '2026-07-04T22:00:00Z';
  expect(formatScheduledLength({ startDate, endDate: '2026-07-04T22:30:00Z' })).toBe('0h 30m');
  expect(formatScheduledLength({ startDate, endDate: '' })).toBeNull();
});

test('a minute after the schedule is still on time', () => {
  expect(isPastSchedule('2026-07-04T22:01:00.000Z', '2026-07-04T22:00:00Z')).toBe(false);
  expect(isPastSchedule('2026-07-04T22:01:00.001Z', '2026-07-04T22:00:00Z')).toBe(true);
  expect(isPastSchedule(undefined, '2026-07-04T22:00:00Z')).toBe(false);
});
