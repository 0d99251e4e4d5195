/** @jest-environment node */
import { formatInTz, shortTzLabel, utcToZonedWallTime, zonedWallTimeToUtc } from './zoneTime';

/** A date that shows the given wall-clock time on this device. */
function onDevice(wallTime: string): Date {
  const [year, month, day, hour, minute, second] = wallTime.split(/\D/).map(Number);
  return new Date(year!, month! - 1, day, hour, minute, second);
}

const NEW_YORK = 'America/New_York';

test.each([
  ['winter', NEW_YORK, '2026-01-05 09:00:00', '2026-01-05T14:00:00Z'],
  ['summer', NEW_YORK, '2026-07-06 09:00:00', '2026-07-06T13:00:00Z'],
  ['the last minute before the spring change', NEW_YORK, '2026-03-08 01:59:00', '2026-03-08T06:59:00Z'],
  ['the morning after the spring change', NEW_YORK, '2026-03-08 04:00:00', '2026-03-08T08:00:00Z'],
  ['the hour before the autumn change', NEW_YORK, '2026-11-01 00:30:00', '2026-11-01T04:30:00Z'],
  ['the morning after the autumn change', NEW_YORK, '2026-11-01 03:00:00', '2026-11-01T08:00:00Z'],
  [
    'east of Greenwich, just after the spring change',
    'Europe/Berlin',
    '2026-03-29 03:00:00',
    '2026-03-29T01:00:00Z',
  ],
  ['a change of half an hour', 'Australia/Lord_Howe', '2026-10-04 04:00:00', '2026-10-03T17:00:00Z'],
  ['no daylight saving time', 'America/Phoenix', '2026-07-06 09:00:00', '2026-07-06T16:00:00Z'],
])('a wall-clock time and its instant: %s', (_, zone, wallTime, instant) => {
  expect(zonedWallTimeToUtc(onDevice(wallTime), zone)).toEqual(new Date(instant));
  expect(utcToZonedWallTime(new Date(instant), zone)).toEqual(onDevice(wallTime));
});

test.each([
  ['the first of two', NEW_YORK, '2026-11-01 01:30:00', '2026-11-01T05:30:00Z'],
  ['the first of two', 'Europe/Berlin', '2026-10-25 02:30:00', '2026-10-25T00:30:00Z'],
  ['moved past the gap', NEW_YORK, '2026-03-08 02:30:00', '2026-03-08T07:30:00Z'],
  ['moved past the gap', 'Europe/Berlin', '2026-03-29 02:30:00', '2026-03-29T01:30:00Z'],
])('a time that comes twice or never is %s in %s', (_, zone, wallTime, instant) => {
  // A device in the zone itself can't show a skipped time, and has moved it on already.
  expect(zonedWallTimeToUtc(onDevice(wallTime), zone)).toEqual(new Date(instant));
});

test('milliseconds are dropped, and a zone that nobody knows is refused', () => {
  const time = new Date('2026-01-05T14:05:09.750Z');
  expect(zonedWallTimeToUtc(time)).toEqual(new Date('2026-01-05T14:05:09Z'));
  expect(() => zonedWallTimeToUtc(time, 'Mars/Olympus')).toThrow(RangeError);
  expect(() => utcToZonedWallTime(new Date(NaN), NEW_YORK)).toThrow(RangeError);
});

test('formats in a zone with fields of the caller', () => {
  const fields = { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' } as const;
  expect(formatInTz(new Date('2026-01-06T03:00:00Z'), NEW_YORK, fields)).toBe('Mon, Jan 5, 2026');
  expect(formatInTz(onDevice('2026-01-05 23:00:00'), null, fields)).toBe('Mon, Jan 5, 2026');
});

test('the label of a zone is that of today', () => {
  jest.useFakeTimers({ now: new Date('2026-07-06T12:00:00Z') });
  expect(shortTzLabel(NEW_YORK)).toBe('EDT');
  jest.setSystemTime(new Date('2026-12-06T12:00:00Z'));
  expect(['America/Chicago', 'Mars/Olympus', '', null].map(shortTzLabel)).toEqual([
    'CST',
    'Mars/Olympus',
    '',
    '',
  ]);
});
