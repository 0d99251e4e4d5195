import { Alert } from 'react-native';

import { computeOutOfRangeDirection, promptOutOfRangeChoice } from './eventWindow';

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

test("asks by the event's calendar, and widens only what is too short", async () => {
  const alert = jest.spyOn(Alert, 'alert').mockImplementation();
  const ask = () =>
    promptOutOfRangeChoice({
      direction: 'after',
      shiftStartIso: '2025-03-09T04:30:00Z',
      shiftEndIso: '2025-03-09T09:00:00Z',
      eventStartIso: EVENT[0],
      eventEndIso: EVENT[1],
      tz: 'America/New_York',
    });
  const extended = ask();
  const [title, message, buttons] = alert.mock.lastCall!;
  expect([title, message]).toEqual([
    'Shift outside event range',
    'This shift is on Sat, Mar 8, which is after the event ends. Event runs Mar 8 – Mar 8. Save and extend the event to fit?',
  ]);
  buttons![1]!.onPress!();
  expect(await extended).toEqual({ end_date: '2025-03-09T09:00:00Z' });
  const dismissed = ask();
  alert.mock.lastCall![3]!.onDismiss!();
  expect(await dismissed).toBeNull();
});
