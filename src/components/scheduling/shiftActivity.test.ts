/*
 * Checks how a row of a shift's history is described and how its age reads. Each case of the first
 * table names only the fields that matter to it, and each case of the second pairs an age in
 * minutes with its text.
 */
import type { ShiftActivityRow } from '@/api/scheduling/shifts/history';

import { describeRow, formatRelativeTime } from './shiftActivity';

/**
 * Any source other than 'activity_events' takes the path for steps, so most cases can leave it at
 * the default.
 */
const row = (action: string, details: ShiftActivityRow['details'] = null, source = 'lifecycle') => ({
  source,
  action,
  details,
  summary: null,
  at: '2026-01-05T10:00:00Z',
  actorDisplayName: null,
  actorRole: null,
});
/**
 * Six decimals, so that the cases also show the rounding to four: 40.712776 becomes 40.7128.
 */
const PLACE = { lat: 40.712776, lng: -74.005974 };
const CONFLICT = 'bid_auto_withdrawn_conflict';

test.each([
  [
    row('shift.update.completed', { changes: { provider: 1, status: 1 } }, 'activity_events'),
    { title: 'Shift edited', changedKeys: ['provider', 'status'] },
  ],
  [row('shift.create', { changes: { status: 1 } }, 'activity_events'), { changedKeys: [] }],
  [
    { ...row('shift.moved', PLACE, 'activity_events'), summary: 'Moved to gate 4' },
    { title: 'Moved to gate 4', location: null },
  ],
  [
    row('checked_in', { ...PLACE, location_source: 'device_gps' }),
    { title: 'Checked in', location: '40.7128, -74.0060 (device_gps)' },
  ],
  [row('checked_out', { lat: null, location_source: 'device_gps' }), { location: 'device_gps' }],
  [row('bid_placed', PLACE), { title: 'Bid placed', location: null }],
  [row('constructor', PLACE), { title: 'constructor', location: '40.7128, -74.0060' }],
  [
    row(CONFLICT, {
      conflicting_shift_id: 'a',
      conflicting_shift_label: { event_name: 'Fair', role: 'EMT' },
    }),
    { conflictShiftId: 'a', conflictLabel: 'Fair · EMT' },
  ],
  [row(CONFLICT, { conflicting_shift_label: {} }), { conflictShiftId: null, conflictLabel: 'another shift' }],
  [row(CONFLICT, { conflicting_shift_id: 'a' }), { conflictLabel: null }],
])('%j reads as %j', (line, expected) => {
  // `toMatchObject` ignores the fields that a case leaves out, so icons and colors aren't compared
  // here.
  expect(describeRow(line)).toMatchObject(expected);
});

// The first case lies in the future. The last two stand on both sides of the limit: 29 days still
// give an age, and exactly 30 give the date.
test.each([
  [-5, 'just now'],
  [0.99, 'just now'],
  [61, '1h ago'],
  [29 * 24 * 60, '29d ago'],
  [30 * 24 * 60, 'Dec 6, 2025'],
])('%d minutes later it says %s', (minutes, text) => {
  const at = '2025-12-06T12:00:00Z';
  expect(formatRelativeTime(at, Date.parse(at) + minutes * 60_000)).toBe(text);
});
