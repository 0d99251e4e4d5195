import { changedPart } from './changedPart';

test('of a long text only what is new is told, also what was taken out', () => {
  const half = 'He walked off to the gate. '.repeat(40);
  const around = `…${half.slice(-30)}Awake. ${half.slice(0, 30)}…`;
  expect(changedPart(half + half, `${half}Awake. ${half}`)).toBe(around);
  expect(changedPart('', half)).toBe(`${half.slice(0, 200)}…`);
  expect(changedPart(half + half, half)).toBe(`…${half.slice(-30)}`);
  expect(changedPart(half, 'Awake.')).toBe('Awake.');
});
