import { phoneClock, serverTime } from '@/services/serverClock';

import { offTimeProblem } from '../timesheets/missedCheckOut';
import { getShiftPhase, isCurrentShift, isEngagementExpired } from './phase';
import { isPastCheckOut, lateCheckInMinutes } from './schedule';
import {
  canMarkEnRoute,
  getActionButtonVisibility,
  getConfirmationAlertMessage,
  getConfirmationUrgency,
  getPreConfirmLabel,
  isConfirmAlertRequired,
  isConfirmWindowOpen,
  isTooEarlyToCheckIn,
} from './timing';
import { arrivalIn } from './travel';

const NOW = Date.parse('2026-06-06T12:00:00.000Z');
const SECOND = 1000;
const MINUTE = 60 * SECOND;
const HOUR = 60 * MINUTE;

beforeAll(() => jest.useFakeTimers({ now: NOW }));
afterAll(() => jest.useRealTimers());

const at = (ms: number) => new Date(NOW + ms).toISOString();
const starting = (ms: number) => ({ startDate: at(ms) });

test.each([
  ['untouched, also after its end', { endDate: at(-HOUR) }, 'upcoming', false],
  ['on the way, without an end', { enrouteTime: at(-9 * HOUR) }, 'in_progress', true],
  ['on the way at its end', { enrouteTime: at(-HOUR), endDate: at(0) }, 'in_progress', true],
  ['on the way past its end', { enrouteTime: at(-HOUR), endDate: at(-1) }, 'missed_check_in', true],
  ['clocked in before its start', { clockInTime: at(0), endDate: at(HOUR) }, 'working', true],
  ['clocked in, 4 hours past its end', { clockInTime: at(0), endDate: at(-4 * HOUR) }, 'working', true],
  ['clocked in, later still', { clockInTime: at(0), endDate: at(-4 * HOUR - 1) }, 'working', false],
  [
    'clocked in, later still, but worked on since',
    { clockInTime: at(0), endDate: at(-9 * HOUR), lastExtendedAt: at(-4 * HOUR) },
    'working',
    true,
  ],
  ['clocked out', { clockInTime: at(-9 * HOUR), clockOutTime: at(0), endDate: at(-8 * HOUR) }, 'done', false],
])('a shift %s', (_, shift, phase, isCurrent) => {
  expect(getShiftPhase(shift)).toBe(phase);
  expect(isCurrentShift(shift)).toBe(isCurrent);
  expect(isEngagementExpired(shift)).toBe(phase === 'working' && !isCurrent);
});

test.each([
  ['in 15 minutes', 15 * MINUTE, { showConfirm: true, showOnMyWay: true, showCheckIn: true }],
  ['a moment later', 15 * MINUTE + 1, { showConfirm: true, showOnMyWay: true, showCheckIn: false }],
  ['in 2 hours', 2 * HOUR, { showConfirm: true, showOnMyWay: true, showCheckIn: false }],
  ['a moment later', 2 * HOUR + 1, { showConfirm: true, showOnMyWay: false, showCheckIn: false }],
  ['in 2 days', 48 * HOUR, { showConfirm: true, showOnMyWay: false, showCheckIn: false }],
  ['a moment later', 48 * HOUR + 1, { showConfirm: false, showOnMyWay: false, showCheckIn: false }],
  ['now', 0, { showConfirm: false, showOnMyWay: true, showCheckIn: true }],
  ['yesterday', -24 * HOUR, { showConfirm: false, showOnMyWay: true, showCheckIn: true }],
])('what a shift offers that starts %s', (_, untilStart, offered) => {
  expect(getActionButtonVisibility(starting(untilStart))).toMatchObject(offered);
  expect(canMarkEnRoute(starting(untilStart))).toBe(!isTooEarlyToCheckIn(starting(untilStart)));
});

test('check-out is offered from 30 minutes before the end on, and never without an end', () => {
  const offersCheckOut = (endDate?: string) =>
    getActionButtonVisibility({ status: 'checked_in', endDate }).showCheckOut;
  expect([at(30 * MINUTE + 1), at(30 * MINUTE), at(-9 * HOUR), undefined].map(offersCheckOut)).toEqual([
    false,
    true,
    true,
    false,
  ]);
});

test.each([
  [12, 13 * HOUR, 'Confirm 12h before'],
  [36, 37 * HOUR, 'Confirm 1 day before'],
  [undefined, 49 * HOUR, 'Confirm 2 days before'],
  [72, 73 * HOUR, 'Confirm 3 days before'],
  [72, 72 * HOUR, null],
])('with a window of %s hours, %i ms ahead', (eventConfirmationWindowHours, untilStart, label) => {
  const shift = { ...starting(untilStart), eventConfirmationWindowHours };
  expect(getPreConfirmLabel(shift)).toBe(label);
  expect(isConfirmWindowOpen(shift)).toBe(label === null);
  expect(getPreConfirmLabel({ ...shift, confirmed: true })).toBeNull();
});

test.each([
  [2 * HOUR, 'high'],
  [24 * HOUR, 'medium'],
  [72 * HOUR, 'low'],
  [72 * HOUR + 1, 'none'],
  [0, 'none'],
])('%i ms before the start, confirming is of urgency %s', (untilStart, urgency) => {
  expect(getConfirmationUrgency(starting(untilStart))).toBe(urgency);
  expect(getConfirmationUrgency({ ...starting(untilStart), confirmed: true })).toBe('none');
  expect(isConfirmAlertRequired(starting(untilStart))).toBe(urgency === 'high' || urgency === 'medium');
});

test.each([
  [30 * SECOND, 'Your shift starts in 0 minutes. Please confirm your attendance.'],
  [90 * SECOND, 'Your shift starts in 1 minute. Please confirm your attendance.'],
  [5 * HOUR, 'Your shift starts in 5 hours. Please confirm your attendance.'],
  [24 * HOUR, 'Please confirm your attendance for your upcoming shift.'],
])('the alert %i ms before the start', (untilStart, message) => {
  expect(getConfirmationAlertMessage(starting(untilStart))).toBe(message);
});

test.each([
  ['none', {}],
  ['one that cannot be read', { startDate: 'soon' }],
])('with %s for a start, nothing is open and all else is far away', (_, shift) => {
  expect(Object.values(getActionButtonVisibility(shift))).not.toContain(true);
  expect(isTooEarlyToCheckIn(shift)).toBe(false);
  expect(getConfirmationUrgency(shift)).toBe('none');
  expect(getPreConfirmLabel(shift)).toBe('Confirm 2 days before');
});

test('a wrong phone clock makes nobody late, early or done with their shift', () => {
  const shift = { startDate: at(-2 * HOUR), endDate: at(-HOUR) };
  phoneClock.change({ minutesAhead: 180 });
  expect([lateCheckInMinutes(shift), isPastCheckOut(shift)]).toEqual([null, false]);
  expect(isCurrentShift({ clockInTime: at(-13 * HOUR), endDate: at(-5 * HOUR) })).toBe(true);
  expect(arrivalIn(20)).toBe(at(-3 * HOUR + 20 * MINUTE));
  expect(offTimeProblem(new Date(NOW), at(-13 * HOUR), serverTime())).toBe(
    'Off-time cannot be in the future.',
  );
  phoneClock.change({ minutesAhead: -180 });
  expect(isTooEarlyToCheckIn({ startDate: at(4 * HOUR) })).toBe(false);
  phoneClock.change({ minutesAhead: 0 });
});
