/** @jest-environment node */
import { dayHeading } from './dayHeading';

const NOW = Date.parse('2026-01-06T02:59:30Z');

test.each([
  ['2026-01-05T14:00:00Z', 'America/New_York', 'Today'],
  ['2026-01-05T14:00:00Z', 'UTC', 'Yesterday'],
  ['2026-01-07T04:59:00Z', 'America/New_York', 'Tomorrow'],
  ['2026-01-07T05:00:00Z', 'America/New_York', 'Wed, Jan 7'],
  ['2026-01-06T03:00:10Z', 'Etc/GMT+3', 'Today'],
  ['2025-12-31T14:00:00Z', 'America/New_York', 'Wed, Dec 31, 2025'],
])('%s in %s is under %s', (value, zone, heading) => {
  expect(dayHeading(value, zone, NOW)).toBe(heading);
});
