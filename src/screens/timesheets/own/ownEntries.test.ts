/*
 * Checks the rules behind a person's own timesheets without rendering a screen: overdue ends, the
 * next step for each viewer, the wording of times and changes, and the limits for hours entered
 * afterwards. Entries are built from a few facts over shared defaults, and moments are fixed, so
 * the results don't depend on when the tests run.
 */
import { isEndOverdue } from '@/api/timesheets/missingEnd';
import type { TimesheetHistoryEntry } from '@/api/timesheets/queries';
import type { Timesheet } from '@/api/timesheets/timesheet';
import { formatPhoneNumber } from '@/lib/text/phoneNumber';

import { barHeight } from './detail/MiniChart';
import { formatValue, groupChanges } from './detail/changes';
import { actualTimes, withoutMarks } from './detail/detailTexts';
import { nextStepOf, type Viewer } from './detail/rights';
import { limitsOf, explainRefusal, problemOfSpan, withStart } from './missedTimesheet';
import { timesInList } from './ownEntries';

const at = (time: string) => new Date(time);
/**
 * By default the entry is a submitted shift without times. The cast hides that the other fields
 * are absent, so a function that reads one of them needs it among the facts.
 */
const entryOf = (facts: Partial<Timesheet>) =>
  ({ type: 'shift', status: 'Submitted', timeStart: '', timeEnd: null, ...facts }) as Timesheet;

// The clock stands at 18:00 UTC on 4 March. A scheduled end one minute earlier is overdue, and one
// still ahead isn't, even with a start three days back. Running office work is overdue after 48
// hours but not after one, while submitted office work without an end is overdue after one hour
// already. A recorded end or a rejection rules it out.
test.each<[Partial<Timesheet>, boolean]>([
  [{ scheduledEnd: '2026-03-04T17:59:00Z' }, true],
  [{ scheduledEnd: '2026-03-04T18:01:00Z', timeStart: '2026-03-01T09:00:00Z' }, false],
  [{ timeStart: '2026-03-02T18:00:00Z', type: 'admin', status: 'In Progress' }, true],
  [{ timeStart: '2026-03-04T17:00:00Z', type: 'admin', status: 'In Progress' }, false],
  [{ timeStart: '2026-03-04T17:00:00Z', type: 'admin' }, true],
  [{ scheduledEnd: '2026-03-04T12:00:00Z', timeEnd: '2026-03-04T12:10:00Z' }, false],
  [{ scheduledEnd: '2026-03-04T12:00:00Z', status: 'Rejected' }, false],
])('whose end is overdue: %j', (facts, isOverdue) => {
  expect(isEndOverdue(entryOf(facts), Date.parse('2026-03-04T18:00:00Z'))).toBe(isOverdue);
});

// For the owner of a submitted entry, the end decides: with one the entry can be withdrawn,
// without one the end is asked for first.
test.each<[Viewer, Partial<Timesheet>, string | null]>([
  ['reviewer', { status: 'Submitted', type: 'admin' }, 'decide'],
  ['reviewer', { status: 'Rejected' }, 'reinstate'],
  ['reviewer', { status: 'In Progress' }, null],
  ['owner', { status: 'Submitted', type: 'admin', timeEnd: '2026-03-04T18:00:00Z' }, 'withdraw'],
  ['owner', { status: 'Submitted', type: 'admin' }, 'enterEnd'],
  ['owner', { status: 'Submitted' }, 'enterEnd'],
  ['owner', { status: 'Rejected' }, 'correct'],
  ['owner', { status: 'Approved' }, null],
  ['reader', { status: 'Rejected' }, null],
])('what the %s of %j is asked for', (viewer, facts, step) => {
  expect(nextStepOf(entryOf(facts), viewer)).toBe(step);
});

test('a list by the phone’s calendar names the day where the event has another one', () => {
  // 07:30 UTC is 21:30 on the day before in Honolulu, so the day is named there. The case for UTC
  // expects no day, which holds where the test's own time zone also puts this moment on 4 March.
  const start = '2026-03-04T07:30:00Z';
  const entry = entryOf({ timeStart: start, timesheetDate: start, eventTimeZone: 'Pacific/Honolulu' });
  expect(timesInList(entry)).toBe('Tue, Mar 3, 21:30 HST');
  expect(timesInList({ ...entry, eventTimeZone: 'UTC' })).toBe('07:30 UTC');
});

test('what the detail makes of notes, clocks and numbers', () => {
  expect(withoutMarks('Two tents\n[Rejected: Which event?][Resubmitted: Ask]\n[Late check-in: rain]')).toBe(
    'Two tents\n\n[Late check-in: rain]',
  );
  // The starts differ by 40 seconds within the same minute and yield no text. The ends differ by
  // 20 minutes, so the actual one is told.
  const times = { timeStart: '2026-03-04T09:00:10Z', actualTimeStart: '2026-03-04T09:00:50Z' };
  const late = { actualTimeEnd: '2026-03-04T17:20:00Z', timeEnd: '2026-03-04T17:00:00Z' };
  expect(actualTimes(entryOf({ ...times, ...late, eventTimeZone: 'UTC' }))).toEqual(['Actual out: 17:20']);
  expect(['+1 555 123 4567', '5551234567', '555 1234'].map(formatPhoneNumber)).toEqual([
    '(555) 123-4567',
    '(555) 123-4567',
    '555 1234',
  ]);
  // The heights follow the share of the largest count: 3 of 5 gives 13.2 of 22, shown as 13. A
  // count of zero still gets a height of 2.
  expect([5, 1, 3, 0].map((count) => barHeight(count, 5))).toEqual([22, 4, 13, 2]);
});

test('changes of one moment and one person stand together, as long as nothing lies between them', () => {
  const change = (changedAt: string, changedByUsersId: string) =>
    ({ changedAt, changedByUsersId }) as TimesheetHistoryEntry;
  // The fourth row has the moment and person of the first two, but the row of "b" lies between
  // them, so it forms a group of its own.
  const rows = [change('3', 'a'), change('3', 'a'), change('3', 'b'), change('3', 'a'), change('2', 'a')];
  expect(groupChanges(rows).map(({ length }) => length)).toEqual([2, 1, 1, 1]);
  // The time is told in the zone that is passed in. A text that is no date comes back unchanged,
  // and null becomes a dash.
  expect(formatValue('time_end', '2026-06-14T13:30:00Z', 'America/New_York')).toBe('Jun 14, 09:30 EDT');
  expect(formatValue('time_end', 'soon', null)).toBe('soon');
  expect(formatValue('status', null, null)).toBe('—');
});

test('forgotten hours lie between the window and the moment the form was opened', () => {
  // Fourteen days back from 15 March is 1 March, so the start on 27 February below is too early.
  // An end exactly at the latest moment is still allowed.
  const limits = limitsOf(at('2026-03-15T12:00:00Z'), 14);
  const span = { start: at('2026-03-15T11:00:00Z'), end: at('2026-03-15T12:00:00Z') };
  expect(problemOfSpan(span, limits)).toBeNull();
  expect(problemOfSpan({ ...span, end: at('2026-03-15T12:01:00Z') }, limits)).toMatch(/or earlier/);
  expect(problemOfSpan({ ...span, start: at('2026-02-27T12:00:00Z') }, limits)).toMatch(/or later/);

  // Start and end are equal here, which counts as not before the end, so the end moves on by 30
  // minutes.
  const early = withStart({ ...span, end: at('2026-03-15T11:10:00Z') }, at('2026-03-15T11:10:00Z'), limits);
  expect(early.end).toEqual(at('2026-03-15T11:40:00Z'));
  // Thirty minutes more would pass the latest end, so the end is held at 12:00. That leaves a span
  // without length, which problemOfSpan has to refuse.
  const atTheEnd = withStart(span, at('2026-03-15T12:00:00Z'), limits);
  expect(atTheEnd.end).toEqual(limits.latest);
  expect(problemOfSpan(atTheEnd, limits)).toMatch(/after the start/);
});

// The first text matches two refusals and gets the title that is listed first. The empty text
// matches none and falls back to the general message.
test.each([
  ['This overlaps, and no passes remaining', 'No Passes Left', 'This overlaps, and no passes remaining'],
  ['Duration must be at least 1 minute(s).', 'Duration Issue', 'Duration must be at least 1 minute(s).'],
  ['', 'Submission Failed', 'Could not submit. Please try again.'],
])('the refusal "%s" is titled "%s"', (said, title, message) => {
  expect(explainRefusal(new Error(said))).toEqual({ title, message });
});
