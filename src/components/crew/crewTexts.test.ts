/*
 * Checks the functions that word and group what crew screens show, without rendering anything. The
 * times are fixed and handed in as arguments, so no result depends on the clock of the machine.
 */
import type { TentCrewMember } from '@/api/crew/tent';

import { mealTimer } from './assignment/mealTimer';
import { describeAiSource, formatAge, nextUnitStatus, stripFlagDownPrefix } from './incident/incidentTexts';
import { groupTentCrew } from './tent/tentCrew';

// The third row is the exact limit: a break with nothing left already counts as over. The last one
// is 125 seconds past it, hence +2:05.
test.each([
  [0, '30:00', false],
  [1_799_000, '0:01', false],
  [1_800_000, '+0:00', true],
  [1_925_000, '+2:05', true],
])('a meal break after %d ms shows %s', (passed, text, isOver) => {
  const start = '2026-01-05T12:00:00Z';
  expect(mealTimer(start, Date.parse(start) + passed)).toEqual({ text, isOver });
});

test('a call leads from one step to the next, and every other status back to work', () => {
  const steps = ['Assigned'];
  // Each answer is fed back in as the next status, so the loop ends only if the chain reaches
  // "Available".
  while (steps.at(-1) !== 'Available') steps.push(nextUnitStatus(steps.at(-1)!));
  expect(steps.slice(1).join()).toBe('En Route,On Scene,Patient Contact,Transporting,Arrival,Available');
  expect(nextUnitStatus('OOS - Meal Break')).toBe('Available');

  // Dispatch has closed the call. Only a crew that is with its patient goes on.
  const closed = { status: 'Completed' };
  const next = ['Assigned', 'On Scene', 'Patient Contact'].map((status) => nextUnitStatus(status, closed));
  expect(next).toEqual(['Available', 'Available', 'Transporting']);
});

test('texts about a call', () => {
  // Date.UTC counts months from zero, so 0 is January, and minute 75 rolls over to 13:15.
  const at = (minutes: number) => formatAge('2026-01-05T12:00:00Z', Date.UTC(2026, 0, 5, 12, minutes));
  expect([at(0), at(59), at(75)]).toEqual(['Just now', '59m ago', '1h 15m ago']);

  expect(stripFlagDownPrefix('Flag Down — Gate 4 food court')).toBe('Gate 4 food court');
  expect(stripFlagDownPrefix('Flag Down at Gate 4')).toBe('Flag Down at Gate 4');
  expect(stripFlagDownPrefix(' ')).toBeNull();

  const source = { locationAiSource: 'ai', locationAiConfidence: 0.78, locationEdited: false };
  expect(describeAiSource(source)).toContain('(78% confidence). Tap');
  expect(describeAiSource({ ...source, locationEdited: true })).toContain('overridden');
});

test('a tent has one lead, and everybody else stands with those who do the same', () => {
  // Ben leads although two tent leads are in the list, one of them clocked in. Both then stand
  // with the nurse, whose role matches in lower case too. Within a group the names are sorted.
  const crew = [
    ['Zoe', 'EMT'],
    ['Hal', 'Tent Lead'],
    ['Ben', 'Medical lead RN'],
    ['Amy', 'EMT'],
    ['Cal', 'Tent Lead'],
    ['Dee', 'rn'],
    ['Eli', 'Physician'],
  ].map(([fullName, role]) => ({ fullName, role, clockedIn: fullName !== 'Hal' }) as TentCrewMember);
  const { lead, ...groups } = groupTentCrew(crew);
  const names = Object.values(groups).map((group) => group.map(({ fullName }) => fullName));
  expect([lead?.fullName, ...names]).toEqual(['Ben', ['Eli'], ['Amy', 'Zoe'], ['Cal', 'Dee', 'Hal']]);
});
