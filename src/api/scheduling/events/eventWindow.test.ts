import { showAlert } from '@/services/alert';

import { computeOutOfRangeDirection, promptOutOfRangeChoice, type OutOfRangeDirection } from './eventWindow';

jest.mock('@/services/alert', () => ({ showAlert: jest.fn() }));

const EVENT = ['2025-03-08T08:00:00Z', '2025-03-08T20:00:00Z'] as const;

test.each([
  ['2025-03-08T08:00:00Z', '2025-03-08T20:00:00Z', null],
  ['2025-03-08T07:59:00Z', '2025-03-08T18:00:00Z', 'before'],
  ['2025-03-08T10:00:00Z', '2025-03-08T20:01:00Z', 'after'],
  ['2025-03-08T07:00:00Z', '2025-03-09T20:00:00Z', 'both'],
  ['not a time', '2025-03-08T18:00:00Z', null],
])('a shift from %s to %s lies %s', (start, end, direction) => {
  expect(computeOutOfRangeDirection(start, end, ...EVENT)).toBe(direction);
  expect(computeOutOfRangeDirection(start, end, null, '')).toBeNull();
});

const LATE = ['2025-03-09T04:30:00Z', '2025-03-09T09:00:00Z'] as const;

function ask([shiftStartIso, shiftEndIso]: readonly [string, string], direction: OutOfRangeDirection) {
  const [eventStartIso, eventEndIso] = EVENT;
  const tz = 'America/New_York';
  return promptOutOfRangeChoice({ direction, shiftStartIso, shiftEndIso, eventStartIso, eventEndIso, tz });
}

test.each([
  [
    'on another day',
    ['2025-03-07T14:00:00Z', '2025-03-07T20:00:00Z'],
    'This shift is on Fri, Mar 7, which is before the event starts. Event runs Mar 8 – Mar 8.',
  ],
  [
    "on the event's own day, there",
    LATE,
    'This shift is on Sat, Mar 8, 23:30 – 05:00, which is after the event ends. Event runs Mar 8, 03:00 – Mar 8, 15:00.',
  ],
  [
    "that begins on the event's day and lasts more than one",
    ['2025-03-08T14:00:00Z', '2025-03-09T21:00:00Z'],
    'This shift is on Sat, Mar 8, 09:00 – Sun, Mar 9, 17:00, which is after the event ends. Event runs Mar 8, 03:00 – Mar 8, 15:00.',
  ],
  [
    'that begins before and lasts for days',
    ['2025-03-07T14:00:00Z', '2025-03-09T21:00:00Z'],
    'This shift is on Fri, Mar 7 – Sun, Mar 9, which is outside the event window. Event runs Mar 8 – Mar 8.',
  ],
] as const)('the question about a shift %s says what is outside', (_, shift, message) => {
  const alert = jest.mocked(showAlert);
  void ask(shift, computeOutOfRangeDirection(shift[0], shift[1], ...EVENT)!);
  expect(alert.mock.lastCall!.slice(0, 2)).toEqual([
    'Shift outside event range',
    `${message} Save and extend the event to fit?`,
  ]);
});

test('widens only what is too short', async () => {
  const alert = jest.mocked(showAlert);
  const extended = ask(LATE, 'after');
  alert.mock.lastCall![2]![1]!.onPress!();
  expect(await extended).toEqual({ end_date: LATE[1] });
  const dismissed = ask(LATE, 'after');
  alert.mock.lastCall![2]!.find(({ style }) => style === 'cancel')!.onPress!();
  expect(await dismissed).toBeNull();
});
