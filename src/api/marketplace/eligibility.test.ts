import { hasScheduleConflict, isQualifiedForShift } from './eligibility';

const at = (start: string, end: string) => ({
  startDate: `2026-10-31T${start}:00Z`,
  endDate: `2026-10-31T${end}:00Z`,
});

test('shifts may touch, but not overlap by a minute; the first that does is named', () => {
  const own = [at('06:00', '10:00'), at('13:59', '18:00'), at('12:00', '16:00')];
  expect(hasScheduleConflict(at('10:00', '12:00'), own)).toBeNull();
  expect(hasScheduleConflict(at('10:00', '14:00'), own)).toBe(own[1]);
  expect(hasScheduleConflict({ startDate: '', endDate: '' }, own)).toBeNull();
});

test.each([
  ['nothing required', {}, {}, true],
  ['one role of two', { requiredRoles: ['EMT', 'RN'] }, { role: 'EMT' }, false],
  ['both roles', { requiredRoles: ['EMT', 'RN'] }, { role: 'EMT', authorizedRoles: ['RN'] }, true],
  ['the home state', { venueState: 'NY' }, { homeState: 'NY' }, true],
  ['other regions', { venueState: 'NY' }, { homeState: 'NY', authorizedRegions: ['NJ'] }, false],
  ['a listed region', { venueState: 'NJ' }, { homeState: 'NY', authorizedRegions: ['NJ'] }, true],
  ['another division', { eventDivisions: ['West'] }, { division: 'East' }, false],
  ['no division', { eventDivisions: ['West'] }, {}, false],
])('qualified by %s: %j for %j', (_, shift, profile, expected) => {
  expect(isQualifiedForShift({ ...at('08:00', '16:00'), ...shift }, profile, [])).toBe(expected);
});
