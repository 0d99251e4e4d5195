import { isStrayTouch, noteChange } from './quickTaps';

const HERE = { x: 100, y: 700 };
const ELSEWHERE = { x: 300, y: 300 };
const KEYPAD = { isOnKeypad: true };

let now = 0;
beforeEach(() => (now += 10_000));

test.each([
  ['the second of two quick taps', 'comes', { ...HERE, at: 120 }, true],
  ['a tap on what has been read', 'comes', { ...HERE, at: 460 }, false],
  ['a tap elsewhere before anybody could see what came', 'comes', { ...ELSEWHERE, at: 250 }, true],
  ['a digit that is typed by heart', 'comes', { ...ELSEWHERE, at: 310 }, false],
  ['the first digit on a keypad that has just come', 'comes', { ...ELSEWHERE, at: 150, ...KEYPAD }, false],
  ['the second of two quick taps on its tile', 'comes', { ...HERE, at: 120, ...KEYPAD }, true],
  ['the second tap on what was closed', 'goes', { ...HERE, at: 120 }, true],
  ['the second click of a slow double click', 'comes', { ...HERE, at: 590, isByMouse: true }, true],
  ['the second click on what was closed', 'goes', { ...HERE, at: 490, isByMouse: true }, true],
  ['the next step on a screen that one knows', 'goes', { ...ELSEWHERE, at: 120 }, false],
] as const)('%s, after something %s', (_, change, { at, ...place }, isStray) => {
  isStrayTouch({ ...HERE, at: now });
  jest.spyOn(performance, 'now').mockReturnValue(now + 100);
  noteChange(change);
  expect(isStrayTouch({ ...place, at: now + at })).toBe(isStray);
});

test('a digit that is quickly clicked twice counts twice, right after its pad has come', () => {
  isStrayTouch({ ...HERE, at: now });
  jest.spyOn(performance, 'now').mockReturnValue(now + 100);
  noteChange('comes');
  const clicks = [350, 480].map((at) => isStrayTouch({ ...ELSEWHERE, at: now + at, isByMouse: true }));
  expect(clicks).toEqual([false, false]);
});

test('two equal digits count before a busy phone has noted that their keypad has come', () => {
  isStrayTouch({ ...HERE, at: now });
  jest.spyOn(performance, 'now').mockReturnValue(now + 400);
  noteChange('comes');
  const taps = [300, 440].map((at) => isStrayTouch({ ...ELSEWHERE, at: now + at, ...KEYPAD }));
  expect(taps).toEqual([false, false]);
});
