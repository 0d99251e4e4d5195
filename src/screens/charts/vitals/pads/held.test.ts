import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';

import { VITAL_TILES } from '../vitalTiles';
import { afterAct, opened, textsIn, type Act, type Held } from './held';
import type { Key } from './keys';

const tile = (key: string) => VITAL_TILES.find((one) => one.key === key)!;
const keys = (typed: string): Act[] => [...typed].map((key) => ({ does: 'key', key: key as Key }));
const next = (at: number): Act => ({ does: 'next', at });
const tachy = (at: number): Act => ({ does: 'set', field: '_hrRhythm', text: 'Tachycardic', at });

const after = (held: Held, ...acts: Act[]) => acts.reduce(afterAct, held);
/** What the form gets from a pad that was opened at this vital sign. */
const entered = (key: string, before: VitalFormParams, ...acts: Act[]) =>
  after(opened(tile(key), before), ...acts).entered;

test('keys type a value that can be read', () => {
  const heartRate = (typed: string) => entered('hr', {}, ...keys(typed))._heartRate;
  expect(['1204', '12⌫3C07', '9.8'].map(heartRate)).toEqual(['120', '07', '98']);
  const temperature = (typed: string) => entered('temp', {}, ...keys(typed))._temperature;
  expect(['.98..64', '100.45', '98.6⌫⌫'].map(temperature)).toEqual(['98.6', '100.4', '98']);
});

test.each([
  ['', '12080', '120/80'],
  // A low pressure has two digits.
  ['', '9258', '92/58'],
  ['', '128⌫080', '120/80'],
  ['', '128C12080', '120/80'],
  ['', '1208⌫⌫70', '120/70'],
  ['180/', '1', '180/'],
  ['182/112', 'C12482', '124/82'],
  ['118/76', 'C12181', '121/81'],
  ['118/76', '⌫9', '119/76'],
  ['118/76', '⌫9⌫8', '119/78'],
  ['118/76', '⌫9C80', '119/80'],
  ['118/76', '⌫9.', '119/76'],
])('a blood pressure of "%s" is opened again: the keys %s make it %s', (old, typed, expected) => {
  const [_systolic = '', _diastolic = ''] = old.split('/');
  const { _systolic: high, _diastolic: low } = textsIn(
    after(opened(tile('bp'), { _systolic, _diastolic }), ...keys(typed)),
  );
  expect(`${high}/${low}`).toBe(expected);
});

test('whoever goes back from the diastolic value to the systolic one edits that', () => {
  const back: Act = { does: 'turn', field: '_systolic' };
  expect(entered('bp', { _diastolic: '112' }, ...keys('124'), back, ...keys('5⌫⌫18'))).toEqual({
    _systolic: '118',
  });
});

test('a digit counts for the vital sign to which "Next" has led, and an old value stays as it came', () => {
  const before = { _heartRate: '088', _respRate: '', _spo2: '97.0' };
  expect(entered('bp', before, ...keys('11070'), next(0), ...keys('16'), next(900), ...keys('98.6'))).toEqual(
    {
      _systolic: '110',
      _diastolic: '70',
      _respRate: '16',
      _temperature: '98.6',
    },
  );
});

test.each([
  ['a double tap', [next(0), next(300)], '_heartRate'],
  ['a slow one, which leaves the heart rate out', [next(0), next(600)], '_respRate'],
  ['a quick one after a value', [next(0), ...keys('88'), next(300)], '_respRate'],
  // A screen reader presses without a touch.
  ['two by a screen reader', [next(0), next(0)], '_respRate'],
])('%s on "Next" leads on by as many signs as were meant', (_, acts, field) => {
  expect(after(opened(tile('bp'), {}), ...acts).field).toBe(field);
});

test('the "Done" that takes the place of "Next" ignores a double tap too, and nothing counts after it', () => {
  const last = after(opened(tile('bgl'), {}), next(0), next(300));
  expect(last).toMatchObject({ field: '_etco2', isDone: false });
  expect(after(last, ...keys('35'), next(400), ...keys('7'))).toMatchObject({
    entered: { _etco2: '35' },
    isDone: true,
  });
});

test('a choice counts for the vital sign that the pad holds, once somebody can have seen it', () => {
  const rhythm = (...acts: Act[]) => entered('bp', {}, ...acts)._hrRhythm;
  expect(rhythm(tachy(0))).toBeUndefined();
  expect(rhythm(next(0), tachy(150))).toBeUndefined();
  expect(rhythm(next(0), tachy(250))).toBe('Tachycardic');
  expect(rhythm(next(0), ...keys('1'), tachy(150))).toBe('Tachycardic');
  expect(rhythm(next(0), next(600), tachy(900))).toBeUndefined();
});
