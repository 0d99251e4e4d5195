/*
 * Checks the rounding, the wording of elapsed time and the limits of a finish that a reminded
 * provider picks.
 */
import { formatElapsed, possibleFinish, roundUpTo15, type ShiftNudge } from './nudges';

const MINUTE = 60 * 1000;

test.each([
  ['2026-01-05T22:07:30.000Z', '2026-01-05T22:15:00.000Z'],
  ['2026-01-05T22:15:00.000Z', '2026-01-05T22:15:00.000Z'],
])('%s is rounded up to %s', (time, rounded) => {
  expect(roundUpTo15(new Date(time)).toISOString()).toBe(rounded);
});

// Zero minutes are still written out, but 120 drops its "0m". A time ahead of now gives an empty
// text.
test.each([
  [0, '0m ago'],
  [45, '45m ago'],
  [120, '2h ago'],
  [125, '2h 5m ago'],
  [-1, ''],
])('%i minutes since are shown as "%s"', (minutes, shown) => {
  expect(formatElapsed(new Date(Date.now() - minutes * MINUTE))).toBe(shown);
});

test.each([
  ['before the check-in', '08:00:00', '13:02:00'],
  ['in between', '20:10:33', '20:10:00'],
  ['after the reminder', '23:00:00', '22:15:00'],
])('a finish picked %s', (_, picked, finish) => {
  const day = (time: string) => `2026-01-05T${time}.000Z`;
  // The reminder at 22:07:30 allows finishes up to 22:15, so 23:00 is cut to that, 08:00 is raised
  // to the clock-in, and 20:10:33 only loses its seconds.
  const nudge = { clockInIso: day('13:02:00'), lastNudgedIso: day('22:07:30') } as ShiftNudge;
  expect(possibleFinish(nudge, new Date(day(picked))).toISOString()).toBe(day(finish));
});
