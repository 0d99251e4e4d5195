/*
 * Checks the pure rules for timesheets without a backend: how rows become entries, how durations
 * and rejection notes are read, and how entries are grouped and counted. Most cases are tables of
 * input and expected result. The later tests build entries through the same `mapRow` helper and
 * override single fields, so a change to its defaults reaches them too.
 */
import { formatDuration, parseDurationString } from './duration';
import { groupByProvider } from './reviewGroups';
import { computeDaySummary, computeWeekSummary } from './status';
import { groupByDate, mapRow, parseRejectionReason, type Timesheet, type TimesheetRow } from './timesheet';

/**
 * Columns that a case leaves out are undefined here, not null as in a real row.
 */
const row = (fields: Partial<TimesheetRow>) => mapRow({ id: 'a', ...fields } as TimesheetRow);

// Only the listed fields are compared. A stored interval counts only if it is a number above zero:
// 0 and the text '60' both give way to start and end, where 3600.4 seconds round to 3600.
test.each<[Partial<TimesheetRow>, Partial<Timesheet>]>([
  [{ type: 'admin' }, { type: 'admin', task: 'Administrative Task', status: 'Pending', durationSeconds: 0 }],
  [
    { type: 'admin', category: 'Chart Review', bubble_id: 'call:1' },
    { type: 'admin', task: 'Chart Review' },
  ],
  [{ bubble_id: 'call:1' }, { type: 'call', task: 'Phone Support Call', timeStart: '' }],
  [{ total_time_worked: '1:30' }, { type: 'shift', task: 'Shift', durationSeconds: 5400 }],
  [
    { time_interval: 0, time_start: '2026-01-05T08:00:00Z', time_end: '2026-01-05T09:00:00.4Z' },
    { durationSeconds: 3600 },
  ],
  [
    { time_interval: '60' as never, time_start: '2026-01-05T08:00:00Z', time_end: '2026-01-05T09:00:00Z' },
    { durationSeconds: 3600 },
  ],
  [
    { time_interval: 60, flags: null as never },
    { durationSeconds: 60, flags: [] },
  ],
])('%j becomes %j', (fields, expected) => expect(row(fields)).toMatchObject(expected));

// Seconds are dropped from one hour on, so 3601 reads `1h`. Hours don't roll over into days:
// 90,060 seconds are 25 hours and a minute.
test.each([
  [59, '59s'],
  [60, '1m'],
  [61, '1m 1s'],
  [3600, '1h'],
  [3601, '1h'],
  [3660, '1h 1m'],
  [90_060, '25h 1m'],
  [0, '—'],
  [-5, '—'],
])('%i seconds read %s', (seconds, text) => expect(formatDuration(seconds)).toBe(text));

// Seconds in the text are ignored, and a number without a unit voids the whole text: `1h 5` gives
// 0, not 3600.
test.each([
  ['about 2h 15m', 8100],
  ['2h 30m 10s', 9000],
  ['3h', 10_800],
  ['45m', 2700],
  ['90', 0],
  ['1h 5', 0],
  [null, 0],
])('%s lasts %i seconds', (text, seconds) => expect(parseDurationString(text)).toBe(seconds));

// The last reason wins, and one of mere spaces counts as none.
test.each([
  ['[Rejected: first] x [Rejected:  last ]', 'last'],
  ['[Rejected:  ]', null],
  ['[Late check-in: rain]', null],
  [undefined, null],
])('of %s the reason is %s', (notes, reason) => expect(parseRejectionReason(notes)).toBe(reason));

test('an entry near midnight lies on the device’s day in lists and on the event’s day in marks', () => {
  const late = {
    ...row({ status: 'Exported for Payout' }),
    timeStart: new Date(2026, 0, 5, 23, 30).toISOString(),
  };
  // This zone is 14 hours ahead of UTC. On a device set to UTC, 23:30 on January 5 is 13:30 on
  // January 6 there.
  const zone = 'Pacific/Kiritimati';
  const next = { ...row({ status: 'In Progress', timesheet_date: new Date(2026, 0, 6, 9).toISOString() }) };
  expect(groupByDate([late, next]).map(({ dateKey }) => dateKey)).toEqual(['2026-01-06', '2026-01-05']);
  expect(computeDaySummary([{ ...late, eventTimeZone: zone }])).toEqual([
    { date: '2026-01-06', pending: 0, approved: 1 },
  ]);
  // Reviewers count by the entry's own date, and without hours that are paid out.
  const paid = { ...late, timesheetDate: late.timeStart };
  // `late` has no date of its own and is skipped. `paid` has one, so its day appears, but with
  // zeros. `next` counts once as running, which is pending here, and once as approved.
  expect(computeWeekSummary([late, paid, next, { ...next, status: 'Approved' }])).toEqual({
    approvedCount: 1,
    days: [
      { date: '2026-01-05', pending: 0, approved: 0 },
      { date: '2026-01-06', pending: 1, approved: 1 },
    ],
  });
});

test('who has most to review comes first, then who worked longest, then by name', () => {
  const entry = (contractor: string | undefined, durationSeconds: number) => ({
    ...row({}),
    contractor,
    durationSeconds,
  });
  const named = (name: string) => ({ name, bubbleId: null, authUserId: null, role: null, photoUrl: null });
  const names = new Map(['Bo', 'Al', 'Cy'].map((name) => [name, named(name)]));
  // The two entries without a contractor form one group. With two entries it precedes Cy, though
  // it lasts only 2 seconds against 9. Al and Bo tie on both, so the name decides.
  const entries = [entry('Bo', 5), entry('Al', 5), entry('Cy', 9), entry(undefined, 1), entry(undefined, 1)];
  expect(groupByProvider(entries, names).map(({ provider }) => provider.name)).toEqual([
    'Unknown provider',
    'Cy',
    'Al',
    'Bo',
  ]);
});
