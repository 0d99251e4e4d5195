import { isLeftAlone, type CadUnitRow, type CrewDataEntry } from '@/api/dispatch/board';
import {
  formatCrewShiftTimes,
  formatElapsed,
  formatGpsAge,
  formatNextShift,
  getGpsColor,
} from '@/components/dispatch/unitTimes';
import { formatTime24 } from '@/lib/time/time24';

import { getUnitCardLines, groupUnitSections } from './unitSections';
import { actionsFor } from './unitState';

const NOW = Date.parse('2026-06-05T12:00:00Z');
const ago = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();
const ahead = (minutes: number) => ago(-minutes);

const unitWith = (fields: Partial<CadUnitRow>) =>
  ({ status: 'Available', post: null, active_incident_id: null, ...fields }) as CadUnitRow;

test.each([
  [null, 'destructive', '--'],
  [ahead(1), 'success', '--'],
  [ago(0.5), 'success', '<1m'],
  [ago(4.98), 'success', '4m'],
  [ago(5), 'alert', '5m'],
  [ago(29.9), 'alert', '29m'],
  [ago(30), 'destructive', '30m'],
  [ago(120), 'destructive', '2h'],
  [ago(125), 'destructive', '2h5m'],
])('a position of %s is %s and %s old', (fix, color, age) => {
  expect([getGpsColor(fix, NOW), formatGpsAge(fix, NOW)]).toEqual([color, age]);
});

test('times of units', () => {
  expect([null, ahead(1), ago(0.5), ago(61), ago(120)].map((since) => formatElapsed(since, NOW))).toEqual([
    '',
    '',
    '0m',
    '1h 1m',
    '2h 0m',
  ]);
  const [soon, later] = [ahead(24 * 60 - 1), ahead(24 * 60)];
  expect(formatNextShift(soon, NOW)).toBe(`Next ${formatTime24(soon)}`);
  expect(formatNextShift(later, NOW)).toMatch(/^Next Jun \d+ \d\d:\d\d$/);
  expect(formatNextShift(ago(1), NOW)).toBe('No upcoming shift');
  expect(formatCrewShiftTimes(ago(60), 'soon')).toBe('');
  expect(formatCrewShiftTimes(ago(60), ahead(32 * 60))).toMatch(
    /^Jun \d · \d\d:\d\d – \w+, Jun \d, \d\d:\d\d$/,
  );
});

const member = (name: string, checked_in: boolean, start: string) =>
  ({ name, checked_in, shift_start: start, shift_end: ahead(120) }) as CrewDataEntry;
const early = member('Jo Ames', true, ahead(20));
const late = member('Li Wu', false, ago(5));
const later = member('Al Roy', false, ahead(60));

test.each<[Partial<CadUnitRow>, string, string]>([
  [{}, 'Available', 'Available'],
  [{ post: 'Gate 4', shift_end: ahead(60) }, 'Gate 4', `Off ${formatTime24(ahead(60))}`],
  [{ shift_end: ahead(32 * 60) }, 'Available', expect.stringMatching(/^Off Jun \d \d\d:\d\d$/)],
  [{ status: 'OOS - Heat Break' }, 'Heat Break', ''],
  [{ status: 'En Route', active_incident_id: 'i', post: 'Post 1' }, 'En Route', 'Incident assigned'],
  [{ status: 'End of Shift', post: 'Post 1' }, 'End of Shift', 'Post 1'],
  [{ status: 'OOS - Logged Off', post: 'Gate 4' }, 'Logged Off', 'No upcoming shift'],
  [
    { status: 'OOS - Logged Off', crew_data: [early, later], next_shift_start: ahead(60) },
    'Logged Off',
    'Jo Ames',
  ],
  [{ status: 'OOS - Logged Off', crew_data: [late] }, 'Logged Off', 'Li Wu · Nobody checked in'],
  [
    { status: 'OOS - Logged Off', crew_data: [later], next_shift_start: ahead(60) },
    'Logged Off',
    `Next ${formatTime24(ahead(60))}`,
  ],
  [
    { status: 'OOS - Logged Off', crew_data: [{ ...late, shift_end: ago(1) }] },
    'Logged Off',
    'No upcoming shift',
  ],
])('the card of %j', (fields, primary, secondary) => {
  expect(getUnitCardLines(unitWith(fields), NOW)).toEqual({ primary, secondary });
});

test.each([
  ['En Route', {}, '#9 · Section 101'],
  ['Patient Contact', {}, '#9 · Section 101'],
  ['Transporting', {}, '#9'],
  ['Ext Arrival', {}, '#9'],
  ['Assigned', { location: null }, '#9'],
  ['Assigned', { location: 'Flag Down at 40.74470, -73.94850' }, '#9 · Flag Down'],
  ['En Route', { status: 'Completed' }, 'Incident closed'],
])('the card of a unit in "%s" shows its call, not its post: %j', (status, fields, secondary) => {
  const unit = unitWith({ status, active_incident_id: 'i', post: 'Post 1' });
  const call = { status: 'In Progress', incident_num: 9, location: 'Section 101', ...fields };
  expect(getUnitCardLines(unit, NOW, call)).toEqual({ primary: status, secondary });
});

test('units stand in sections, and who comes back first leads those that are logged off', () => {
  const off = (id: string, next: string | null) =>
    unitWith({ id, status: 'OOS - Logged Off', next_shift_start: next });
  const units = [
    off('never', null),
    off('late', ahead(90)),
    off('soon', ahead(30)),
    { ...off('there', null), crew_data: [early] },
    unitWith({ id: 'meal', status: 'OOS - Meal Break' }),
    unitWith({ id: 'ready', status: 'Start of Shift' }),
    unitWith({ id: 'ended', status: 'End of Shift' }),
  ];
  expect(groupUnitSections(units, NOW).map(({ title, data }) => [title, data.map(({ id }) => id)])).toEqual([
    ['ACTIVE', ['ended']],
    ['AVAILABLE', ['ready']],
    ['OOS', ['meal']],
    ['LOGGED OFF', ['there', 'soon', 'late', 'never']],
  ]);
});

test.each([
  ['OOS - Logged Off', null, ['activates']],
  ['OOS - Restocking', null, ['goesAvailable', 'assigns', 'goesToMeal', 'logsOff']],
  ['On Scene', 'i', ['steps', 'clears', 'assigns', 'goesOut']],
  ['Transporting', 'i', ['steps', 'assigns', 'goesOut']],
  ['Start of Shift', null, ['goesAvailable', 'assigns', 'goesToMeal', 'goesOut', 'logsOff']],
  ['Available', null, ['assigns', 'goesToMeal', 'goesOut', 'logsOff']],
  ['End of Shift', null, ['assigns', 'goesToMeal', 'goesOut']],
])('a unit in "%s" on call %s offers %j', (status, call, offered) => {
  const offer = actionsFor(unitWith({ status, active_incident_id: call }));
  expect(Object.entries(offer).flatMap(([name, isOffered]) => (isOffered ? name : []))).toEqual(offered);
});

test.each<[string, Partial<CadUnitRow>, boolean]>([
  ['whose crew went home on its call', { status: 'On Scene', crew_data: null }, true],
  ['whose crew went home from its meal', { status: 'OOS - Meal Break', crew_data: null }, true],
  ['whose crew is still to come', { crew_data: [{ checked_in: false }] as CadUnitRow['crew_data'] }, true],
  ['with somebody there', { crew_data: [{ checked_in: true }] as CadUnitRow['crew_data'] }, false],
  ['whose crew is known by name', { crew_names: 'Jo Ames' }, false],
  ['that is logged off', { status: 'OOS - Logged Off' }, false],
  ['that is readied before its crew has come', { status: 'Start of Shift' }, true],
])('a unit %s is marked as left alone, or not', (_, fields, isAlone) => {
  expect(isLeftAlone(unitWith(fields))).toBe(isAlone);
});
