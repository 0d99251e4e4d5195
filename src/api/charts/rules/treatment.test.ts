import { readDecimal } from '@/lib/text/decimals';
import { latestTime } from '@/lib/time/latestTime';

import type { Medication } from '../medications';

import { isNarcoticMedication, isUnusualDose, presetDoses } from './doses';

test.each<[typed: string, number: number | null]>([
  ['1,5', 1.5],
  ['1,000', 1000],
  ['1,250.5', 1250.5],
  ['0,125', 0.125],
  ['.5', 0.5],
  ['1.2.3', null],
  ['', null],
])('%s is %s', (typed, number) => expect(readDecimal(typed)).toBe(number));

test.each<[Partial<Medication>, doses: string]>([
  [{ doseRange: '6–12 mg' }, '6 9 12'],
  [{ doseRange: '0.5 - 1 mg' }, '0.5 0.8 1'],
  [{ doseRange: '324–325 mg' }, '324 324.5 325'],
  [{ doseRange: '1–2 mg/kg IV, 4–6 mg/kg IM' }, '1 1.5 2'],
  [{ doseRange: '1 mg' }, '1'],
  [{ doseRange: '2–4 mg', commonDosages: [' 4 ', '', '2'] }, '4 2'],
  [{}, ''],
])('%j offers %s', (medication, doses) => expect(presetDoses(medication).join(' ')).toBe(doses));

test.each<[dose: string, range: string, isUnusual: boolean]>([
  ['4', '2–4 mg', false],
  ['5', '2–4 mg', true],
  ['1.5', '2-4 mg', true],
  ['1.0', '1 mg', false],
  ['2', '1 mg', true],
  ['2', 'up to 1 mg', false],
  ['', '1 mg', false],
])('%s of usually %s is unusual: %s', (dose, range, isUnusual) =>
  expect(isUnusualDose(dose, range)).toBe(isUnusual),
);

test('a narcotic is known by any name that has it', () => {
  const names = ['  KETAMINE ', 'Midazolam (Versed)', 'Naloxone (Narcan)', '', null];
  expect(names.filter(isNarcoticMedication)).toEqual(names.slice(0, 2));
});

test('a picked time is never ahead, and a corrected record keeps its day', () => {
  const at = (text: string) => new Date(`2026-07-${text}`);
  const now = at('05T00:05:20');
  expect(latestTime(at('05T23:55:00'), { now })).toEqual(at('04T23:55:00'));
  expect(latestTime(at('04T00:02:00'), { now })).toEqual(at('05T00:02:00'));
  expect(latestTime(at('05T00:05:59'), { now })).toEqual(at('05T00:05:59'));
  expect(latestTime(at('02T21:00:00'), { now, day: at('02T20:00:00') })).toEqual(at('02T21:00:00'));
});
