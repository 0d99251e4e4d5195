/*
 * Pins the wording that recruitment screens show for times and activity entries. The time cases
 * are given as a distance from one fixed moment, which is also passed in as the current time, so
 * the real clock plays no part.
 */
import { describeActivity } from './activity';
import { formatDateShort, formatExpiry, formatRelativeTime } from './formats';

const NOW = Date.parse('2026-03-20T12:00:00Z');
const MINUTE = 60_000;
const HOUR = 60 * MINUTE;
const at = (distance: number) => new Date(NOW + distance).toISOString();

// The date takes over at exactly eight days, because the check is `< 8 * DAY`: Mar 20 less eight
// days gives Mar 12. A time still ahead reads as just now.
test.each([
  [-59_000, 'just now'],
  [-MINUTE, '1m ago'],
  [-59 * MINUTE, '59m ago'],
  [-HOUR, '1h ago'],
  [-24 * HOUR, '1d ago'],
  [-7 * 24 * HOUR, '7d ago'],
  [-8 * 24 * HOUR, 'Mar 12, 2026'],
  [HOUR, 'just now'],
])('an age of %d ms is told as %s', (distance, words) => {
  expect(formatRelativeTime(at(distance), NOW)).toBe(words);
});

// Hours are rounded up first, then days. 47 hours and a minute become 48 hours, which is no longer
// below 48 and so reads 2d; 73 / 24 rounds up to 4d.
test.each([
  [MINUTE, 'expires in 1h'],
  [47 * HOUR, 'expires in 47h'],
  [47 * HOUR + MINUTE, 'expires in 2d'],
  [73 * HOUR, 'expires in 4d'],
  [0, 'expired'],
])('%d ms before its end an offer %s', (distance, words) => {
  expect(formatExpiry(at(distance), NOW)).toBe(words);
});

test('what is no time shows as a dash', () => {
  expect([formatDateShort(null), formatDateShort('soon'), formatRelativeTime('soon')]).toEqual([
    '—',
    '—',
    '—',
  ]);
});

// An empty preview counts as a preview, so the older `text` isn't used in its place. An event type
// without wording of its own is shown by its name, with spaces for underscores.
test.each([
  ['status_change', { interview_status: 'completed' }, 'Interview marked completed'],
  ['status_change', null, 'Status changed'],
  ['note_added', { note_preview: '', text: 'Old' }, 'Note added'],
  ['interview_cancelled', { reason: 'Ill' }, 'Interview cancelled — Ill'],
  ['interview_completed', { outcome: 'strange' }, 'Interview completed'],
  ['reference_checked', {}, 'reference checked'],
])('%s with %j has a line of its own', (eventType, payload, words) => {
  expect(describeActivity({ eventType, payload })).toBe(words);
});
