/*
 * Checks the pure rules behind the page of a shift: its phase and open sections, the merging of
 * reads, the time limits and the travel estimates. Times are minutes since the epoch and "now" is
 * mostly passed in, so the limits can be tested right at their edges.
 */
import { deriveEventPagePhase, isCheckOutDue, mergeShiftForward, useEventPageState } from './eventPage';
import { earlyCheckOutMinutes, isPastCheckOut, lateCheckInMinutes } from './schedule';
import type { Shift } from './shift';
import { calculateETA, calculateTravelTime, formatETA } from './travel';

const MINUTE = 60_000;
const at = (minutes: number) => new Date(minutes * MINUTE).toISOString();

// An empty clockIn counts as none, and clockOut alone changes nothing. A clock-in outranks the
// status, so in_route with clockIn set is active.
test.each([
  [{}, 'upcoming'],
  [{ clockIn: '', clockOut: at(1), status: 'checked_out' }, 'upcoming'],
  [{ clockOut: at(1), status: 'checked_out', confirmed: true }, 'confirmed'],
  [{ status: 'Confirmed' }, 'confirmed'],
  [{ status: 'En Route', confirmed: true }, 'en_route'],
  [{ clockIn: at(0), status: 'in_route' }, 'active'],
  [{ clockIn: at(0), clockOut: at(1), status: 'in_route' }, 'completed'],
])('the phase of %j is %s', (input, phase) => {
  expect(deriveEventPagePhase(input)).toBe(phase);
});

test('each phase opens its sections, and stays the same object', () => {
  const active = useEventPageState({ clockInTime: at(0) } as Shift);
  // The 7 sections that are open in each phase, and 7 more while the provider works.
  expect(active.unlocked).toHaveLength(14);
  // Another clock-in time, but the same phase: toBe demands the identical object, not an equal
  // one.
  expect(useEventPageState({ clockInTime: at(5) } as Shift)).toBe(active);
  expect(useEventPageState({ status: 'in_route' } as Shift).locked).toEqual(['PatientTracking']);
  expect(useEventPageState(null)).toEqual({ phase: 'upcoming', unlocked: [], locked: [] });
});

test('an older read takes no progress back, but brings all else', () => {
  const fresh = {
    status: 'not_checked_in',
    eventName: 'New name',
    confirmed: true,
    confirmedAt: at(0),
  } as Shift;
  expect(mergeShiftForward(null, fresh)).toBe(fresh);
  expect(mergeShiftForward({ clockInTime: at(1), timesheetId: 'a' } as Shift, fresh)).toMatchObject({
    ...fresh,
    status: 'checked_in',
    clockInTime: at(1),
    timesheetId: 'a',
  });
  // Without an enrouteTime, inRoute and the status aren't kept, since both are worked out from the
  // merged times.
  expect(mergeShiftForward({ status: 'in_route', inRoute: true } as Shift, fresh)).toMatchObject({
    status: 'not_checked_in',
    inRoute: false,
  });
});

test('the limits of a shift of 10 hours', () => {
  const shift = { startDate: at(0), endDate: at(600) };
  // 60% of 600 minutes is 360, and that minute itself counts as due.
  expect([359.9, 360].map((now) => isCheckOutDue(shift, now * MINUTE))).toEqual([false, true]);
  // An end before the start counts as length 0, so the check-out is due from the start on.
  expect(isCheckOutDue({ startDate: at(0), endDate: at(-1) }, 0)).toBe(true);
  expect(isCheckOutDue({ startDate: '', endDate: at(1) }, 0)).toBe(false);

  expect([5.99, 6].map((now) => lateCheckInMinutes(shift, now * MINUTE))).toEqual([null, 6]);
  // At 569.9 there are 30.1 minutes left, shown as 31; exactly 30 isn't early yet.
  expect([570, 569.9].map((now) => earlyCheckOutMinutes(shift, now * MINUTE))).toEqual([null, 31]);
  expect([600, 600.1].map((now) => isPastCheckOut(shift, 0, now * MINUTE))).toEqual([false, true]);
  expect([600.9, 601].map((now) => isPastCheckOut(shift, MINUTE, now * MINUTE))).toEqual([false, true]);
  const endless = { startDate: '', endDate: '' };
  expect([lateCheckInMinutes(endless), earlyCheckOutMinutes(endless), isPastCheckOut(endless)]).toEqual([
    null,
    null,
    false,
  ]);
});

test('how long the way takes', () => {
  const minutes = ['walking', 'public_transit', 'driving', 'by sledge'].map((mode) =>
    calculateTravelTime(1, mode),
  );
  // An unknown mode takes as long as driving.
  expect(minutes).toEqual([12, 3, 2, 2]);
  // One degree of latitude is about 111.2 km; at 1.5 minutes per km that makes 167 minutes.
  expect(calculateETA(40, -74, 41, -74, 'driving')).toMatchObject({ etaMinutes: 167, distanceKm: 111.2 });
  expect(formatETA('soon')).toBe('');
});
