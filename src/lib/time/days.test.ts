/** @jest-environment node */
import { formatDay, formatDayLocally } from './days';

test('a day is that of the zone, and what is no time writes nothing', () => {
  const night = '2026-01-05T02:00:00Z';
  expect(formatDay(night, 'Mon, Jan 5', 'America/New_York')).toBe('Sun, Jan 4');
  expect(formatDay(night, 'Monday, January 5, 2026', 'UTC')).toBe('Monday, January 5, 2026');
  expect([formatDay('', 'Jan 5'), formatDayLocally('tomorrow', 'Jan 5')]).toEqual(['', '']);
});
