import { formatRelativeTime } from './relativeTime';

const MINUTE = 60;
const HOUR = 60 * MINUTE;
const DAY = 24 * HOUR;

test.each([
  [-0.001, 'in the future'],
  [59, 'just now'],
  [MINUTE, '1 minute ago'],
  [HOUR - 1, '59 minutes ago'],
  [HOUR, '1 hour ago'],
  [DAY - 1, '23 hours ago'],
  [29 * DAY, '29 days ago'],
  [59 * DAY, '1 month ago'],
  [364 * DAY, '12 months ago'],
  [365 * DAY, '1 year ago'],
  [730 * DAY, '2 years ago'],
])('%d seconds are %s', (seconds, text) => {
  const now = new Date('2026-03-01T12:00:00Z');
  expect(formatRelativeTime(new Date(now.getTime() - seconds * 1000), now)).toBe(text);
});
