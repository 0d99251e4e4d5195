import type { Shift } from '@/api/shifts/shift';

import { shiftAcross } from './useAcceptAppointment';

const night = {
  startDate: '2026-07-04T22:30:00Z',
  endDate: '2026-07-05T06:00:00Z',
  timeZone: 'America/New_York',
  bubbleStatus: 'Confirmed',
  status: 'not_checked_in',
} as Shift;

test.each<[day: string, hour: number, shift: Partial<Shift>, isAcross: boolean]>([
  ['2026-07-04', 17, {}, false],
  ['2026-07-04', 18, {}, true],
  ['2026-07-05', 1, {}, true],
  ['2026-07-05', 2, {}, false],
  ['2026-07-04', 15, { timeZone: 'America/Los_Angeles' }, true],
  ['2026-07-04', 23, { timeZone: 'America/Los_Angeles' }, false],
  ['2026-07-04', 20, { bubbleStatus: 'Cancelled' }, false],
  ['2026-07-04', 20, { status: 'checked_out' }, false],
  ['', 20, {}, false],
])('an appointment on %s at %s lies across a night shift with %j: %s', (date, time, fields, isAcross) => {
  expect(shiftAcross({ date, time }, [{ ...night, ...fields }]) !== undefined).toBe(isAcross);
});
