import { inHours } from '@/testing/inHours';

import { pickActiveShift, settleShift } from './activeShift';
import type { Shift } from './shift';

/** A shift of eight hours. */
function shift(shiftId: string, startsIn: number, fields: Partial<Shift> = {}): Shift {
  const times = { startDate: inHours(startsIn), endDate: inHours(startsIn + 8) };
  return { shiftId, status: 'not_checked_in', bubbleStatus: 'Assigned', ...times, ...fields } as Shift;
}
const enRoute = (hours: number): Partial<Shift> => ({ status: 'in_route', enrouteTime: inHours(hours) });
const checkedIn = (hours: number): Partial<Shift> => ({ status: 'checked_in', clockInTime: inHours(hours) });

test.each<[string, Shift[], string | undefined, Partial<Shift>?]>([
  ['none', [], undefined],
  ['the next of those ahead', [shift('b', 9), shift('a', 2), shift('c', 30)], 'a', { isUpcoming: true }],
  ['the one that runs before the next', [shift('next', 1), shift('runs', -1)], 'runs', { isActive: true }],
  [
    'the one clocked in last before all others',
    [
      shift('runs', -1),
      shift('way', 1, enRoute(0)),
      shift('old', -9, checkedIn(-9)),
      shift('new', -8, checkedIn(-8)),
    ],
    'new',
    { isActive: true, isUpcoming: false },
  ],
  [
    'of two on the way, the later one to set out',
    [shift('a', 2, enRoute(-2)), shift('b', 1, enRoute(-1))],
    'b',
  ],
  [
    'one whose check-in was missed, while the next takes none yet',
    [shift('missed', -9, enRoute(-10)), shift('next', 3)],
    'missed',
  ],
  [
    'the next one once that takes check-ins, although the last check-in was missed',
    [shift('missed', -9, enRoute(-10)), shift('next', 1.9)],
    'next',
  ],
  [
    'the one that runs, although the last check-in was missed',
    [shift('missed', -9, enRoute(-10)), shift('runs', -1)],
    'runs',
  ],
  ['none that was left open long ago', [shift('forgotten', -13, checkedIn(-13)), shift('next', 9)], 'next'],
  [
    'none that is no more than a draft or was called off',
    [shift('a', 1, { bubbleStatus: 'Cancelled' }), shift('b', 1, { bubbleStatus: 'Pending' }), shift('c', 2)],
    'c',
  ],
  [
    'the one left early, while no other comes',
    [shift('a', -1, { status: 'checked_out', clockInTime: inHours(-1), clockOutTime: inHours(0) })],
    'a',
    { isActive: false, isUpcoming: false },
  ],
])('the active shift is %s', (_, shifts, shiftId, flags = {}) => {
  const active = pickActiveShift(shifts);
  expect(active?.shiftId).toBe(shiftId);
  if (active) expect(active).toMatchObject(flags);
});

test('a check-in that the server has never listed stays; one that it has listed was taken back', () => {
  const fresh = shift('a', 0, { confirmed: true });
  const known = shift('a', 0, checkedIn(0));
  expect(settleShift(known, fresh)).toMatchObject({ status: 'checked_in', confirmed: true });
  expect(settleShift({ ...known, bubbleStatus: 'In Progress' }, fresh)).toBe(fresh);
});
