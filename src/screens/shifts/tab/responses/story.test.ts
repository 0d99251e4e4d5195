/*
 * Checks the last line of the story for different outcomes, the extra entry for a changed answer,
 * and the limits between the units of age.
 */
import type { ShiftResponse } from '@/api/marketplace/responses';

import { formatRelative, storyOf } from './story';

const AT = '2026-01-05T10:00:00Z';
const LATER = '2026-01-06T10:00:00Z';
/**
 * An answer that was never changed, with no outcome yet. Each case overrides only the facts it is
 * about.
 */
const waiting = {
  state: 'interested',
  createdAt: AT,
  updatedAt: AT,
  shiftStatus: 'pending',
  filledByCurrentUser: false,
  adminOutcome: null,
  adminOutcomeAt: null,
} as ShiftResponse;

// The case with a conflict on a canceled shift also fixes the order: a recorded outcome wins over
// the shift's status. So does the one with a past shift that the user has filled.
test.each<[Partial<ShiftResponse>, string, string | null]>([
  [{}, 'Waiting on scheduling', null],
  [{ adminOutcome: 'approved', adminOutcomeAt: LATER }, 'You were selected for this shift', LATER],
  [
    { adminOutcome: 'auto_rejected_for_conflict', shiftStatus: 'canceled' },
    'Withdrawn — you were assigned an overlapping shift',
    null,
  ],
  [{ filledByCurrentUser: true, shiftStatus: 'past' }, 'You were selected for this shift', null],
  [{ shiftStatus: 'withdrawn', reason: 'Not approved as EMT' }, 'Not approved as EMT', null],
  [{ shiftStatus: 'past' }, "Shift date has passed — you weren't selected", null],
])('%j ends with "%s"', (facts, text, at) => {
  expect(storyOf({ ...waiting, ...facts }).at(-1)).toMatchObject({ text, at });
});

// The third time is null because the story still ends with the entry about waiting.
test('a changed answer tells of both', () => {
  expect(storyOf({ ...waiting, updatedAt: LATER }).map(({ at }) => at)).toEqual([AT, LATER, null]);
});

// Each pair lies at a limit: 29 days are four full weeks, and one day more starts the months.
test.each([
  [59, 'just now'],
  [60, '1m ago'],
  [24 * 3600, '1d ago'],
  [7 * 24 * 3600, '1w ago'],
  [29 * 24 * 3600, '4w ago'],
  [30 * 24 * 3600, '1mo ago'],
])('%d seconds are %s', (seconds, text) => {
  expect(formatRelative(AT, Date.parse(AT) + seconds * 1000)).toBe(text);
});
