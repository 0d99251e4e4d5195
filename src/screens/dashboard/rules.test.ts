/*
 * Tests the plain rules behind the dashboard, without rendering anything: the order of shifts, the
 * facts in the header, the actions on offer, the variant shown, the reminder to check out, the
 * collapse of the cards and the wording of distances. Times are built as minutes from one fixed
 * NOW that is passed into the rules, so the results don't depend on the clock.
 */
import type { Shift } from '@/api/shifts/shift';
import { formatDistance } from '@/lib/places/formatDistance';

import { dashboardActions, isCheckoutDue, selectDashboardVariant } from './console/rules';
import { collapseRange } from './page/useCollapse';
import { chipFacts, shiftList } from './shifts/shiftList';

const NOW = Date.parse('2026-07-04T18:00:00Z');
const at = (minutes: number) => new Date(NOW + minutes * 60_000).toISOString();
/**
 * Holds only the fields these rules need, hence the cast. Whatever is in "more" wins over the
 * defaults.
 */
const shift = (shiftId: string, minutes: number, more: Partial<Shift> = {}) =>
  ({ shiftId, startDate: at(minutes), status: 'not_checked_in', ...more }) as Shift;

test('the shifts show once each, the running one first, and none that is over or called off', () => {
  const running = shift('running', -60, { status: 'checked_in', eventId: 'fair' });
  const calledOff = shift('off', 60, { bubbleStatus: 'Cancelled' });
  // Out of order on purpose, and with the running shift among the others, to show that the list is
  // sorted and names it once.
  const all = [shift('late', 900), shift('past', -900), calledOff, shift('soon', 30), running];
  const ids = (active: Shift | null, others = all) =>
    shiftList(active, others, NOW).map(({ shiftId }) => shiftId);
  expect(ids(running)).toEqual(['running', 'soon', 'late']);
  expect(ids({ ...running, status: 'checked_out' })).toEqual(['soon', 'late']);
  // The twin has another id but the same event and start, so it counts as the same shift and is
  // dropped.
  const next = shift('next', 30, { eventId: 'fair' });
  expect(ids(next, [{ ...next, shiftId: 'twin' }])).toEqual(['next']);
  // Somebody who never checked in to their last shift still finds the next one, which has begun since.
  const missed = shift('missed', -490, { status: 'in_route', endDate: at(-10) });
  // The missed shift ended 10 minutes ago and yet stays first, because the active shift only gives
  // way once it is checked out.
  const begun = shift('begun', -2, { endDate: at(470) });
  const worked = { ...begun, shiftId: 'worked', status: 'checked_out' as const };
  expect(ids(missed, [missed, worked, begun])).toEqual(['missed', 'begun']);
});

// The columns are the minutes until the start, then startsIn and late. At 16 the start is beyond
// the limit of 15, so both are null.
test.each([
  [10, 10, null],
  [16, null, null],
  [-7, null, 7],
])('a shift that starts in %i minutes', (minutes, startsIn, late) => {
  expect(chipFacts(shift('one', minutes), NOW)).toEqual({ startsIn, late });
});

/**
 * The first two rows below differ only in the facility's name, and that alone brings
 * CreateIncident.
 */
const TENT = {
  isCheckedIn: true,
  hasCharting: true,
  eventUseCad: true,
  dispatchConsole: true,
  unitId: null,
  isUnitAwaited: false,
  facilityName: ' ridaru ',
  unitStatus: null,
  hasActiveIncident: false,
  isOos: false,
};
/**
 * Charting and dispatch stay on as in the tent, yet a crew with a unit is offered FlagDown alone.
 */
const CREW = { ...TENT, unitId: 'cart', facilityName: null, unitStatus: 'Available' };

test.each([
  ['who takes calls in a tent', TENT, 'WalkIn Receive FlagDown CreateIncident'],
  ['a tent', { ...TENT, facilityName: 'Main Tent' }, 'WalkIn Receive FlagDown'],
  ['who can’t document patients', { ...TENT, facilityName: 'Main Tent', hasCharting: false }, 'FlagDown'],
  ['a tent without dispatch', { ...TENT, eventUseCad: false }, 'WalkIn'],
  ['a free crew', CREW, 'FlagDown'],
  ['a crew on its way', { ...CREW, unitStatus: 'En Route', hasActiveIncident: true }, ''],
  ['a crew whose unit is not known yet', { ...CREW, unitId: null, isUnitAwaited: true }, ''],
  ['who has gone home', { ...TENT, isCheckedIn: false }, ''],
])('%s is offered what belongs to the work there', (_who, crew, offered) => {
  // Cuts "show" off the names of the flags, so showWalkIn is compared as WalkIn. Sets leave the
  // order out of it, and filter(Boolean) makes an empty string mean no action at all.
  const flags = Object.entries(dashboardActions(crew)).filter(([, isOffered]) => isOffered);
  expect(new Set(flags.map(([name]) => name.slice('show'.length)))).toEqual(
    new Set(offered.split(' ').filter(Boolean)),
  );
});

test('a crew in the field comes before a tent, and a tent before nothing', () => {
  const none = { hasUnit: false, currentPost: false, hasActiveIncident: false, hasFacility: false };
  // A post is enough for "field", even without a unit and with a facility present.
  expect(selectDashboardVariant({ ...none, currentPost: true, hasFacility: true })).toBe('field');
  expect(selectDashboardVariant({ ...none, hasFacility: true })).toBe('facility');
  expect(selectDashboardVariant(none)).toBe('minimal');
});

test('the reminder to check out comes a quarter of an hour before the end, and stays', () => {
  // The limit is inclusive: 15 minutes before the end is due, 16 is not.
  const due = (end: number, status = 'checked_in') => isCheckoutDue({ status, endDate: at(end) }, NOW);
  expect([due(16), due(15), due(-60), due(15, 'in_route')]).toEqual([false, true, true, false]);
  expect(isCheckoutDue({ status: 'checked_in', endDate: '' }, NOW)).toBe(false);
});

test('the cards have gone when their lower edge reaches the header', () => {
  // The range covers the last 50 before the edge and is cut off at 0, so 30 gives [0, 30]. Without
  // any height there is no range.
  expect([350, 30, 0].map(collapseRange)).toEqual([[300, 350], [0, 30], null]);
});

// Feet are rounded to tens: 100 m are about 328 ft, shown as 330, and 1 m falls to 0. Miles take
// over at 1609.34 m.
test.each([
  [1, '0 ft'],
  [100, '330 ft'],
  [1_609.33, '5280 ft'],
  [1_609.34, '1.0 mi'],
  [5_000, '3.1 mi'],
])('%d metres', (metres, text) => {
  expect(formatDistance(metres)).toBe(text);
});
