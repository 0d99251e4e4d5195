/*
 * Checks, without a backend, how a shift's stored status and the times of its progress become one
 * label, and when a shift counts as open. The two can differ: an 'Open' shift with a provider is
 * labeled 'Open' but isn't open.
 */
import { displayOfShiftByWords, getShiftDisplay, isOpenShift, type ShiftStatusInput } from './shiftStatus';

const AT = '2026-01-05T10:00:00Z';

// The rows pin the order of precedence: a check-out beats a check-in, and being en route beats a
// confirmation. A missing status reads as a draft, an unknown one shows as it is, and 'Empty'
// gives way to a provider.
test.each<[ShiftStatusInput, string]>([
  [{ status: 'Cancelled', clock_out: AT }, 'Cancelled'],
  [{ status: 'Unpublished', provider: 'maya', confirmation: AT }, 'Draft'],
  [{ status: 'In Progress', clock_in: AT, clock_out: AT }, 'Checked Out'],
  [{ status: 'Assigned', enroute: AT, confirmation: AT }, 'En Route'],
  [{ status: 'Assigned', enroute: AT, enroute_eta: AT, time_zone: 'UTC' }, 'En Route · ETA 10:00'],
  [{ status: 'Assigned', confirmation: AT }, 'Confirmed'],
  [{ status: 'Assigned' }, 'Unconfirmed'],
  [{ status: 'Assigned', confirmation: AT, is_provider_gone: true }, "Can't Come"],
  [{ status: 'In Progress', clock_in: AT, is_provider_gone: true }, "Can't Stay"],
  [{ status: 'Open', provider: 'maya' }, 'Open'],
  [{ status: 'In Progress' }, 'In Progress'],
  [{ status: 'On hold' }, 'On hold'],
  [{}, 'Draft'],
  [{ status: 'Empty' }, 'Empty'],
  [{ status: 'Empty', provider: 'maya' }, 'Unconfirmed'],
])('%j shows as %s', (shift, label) => {
  expect(getShiftDisplay(shift).label).toBe(label);
});

test('a word in the status stands for a time that is missing', () => {
  expect(displayOfShiftByWords({ status: 'checked_in' }).label).toBe('Checked In');
  expect(displayOfShiftByWords({ status: 'in_route', isOpen: false }).label).toBe('En Route');
});

test('who has a provider or a draft is not open', () => {
  expect(isOpenShift({ status: 'Open', provider: 'maya' })).toBe(false);
  expect(isOpenShift({ status: 'Assigned' })).toBe(true);
  expect(isOpenShift({ status: 'Unpublished' })).toBe(false);
});
