import { readDecimal } from '@/lib/text/decimals';

import type { Medication } from '../medications';

import { doseFor, isNarcoticMedication, isUnusualDose, presetDoses, unitIn } from './doses';
import { momentDone, momentOfCare, usualMoment } from './momentOfCare';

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

const EPINEPHRINE = '0.3–0.5 mg IM';
const KETAMINE = '1–2 mg/kg IV, 4–6 mg/kg IM';

test.each<[dose: string, route: string, range: string, isUnusual: boolean]>([
  ['4', 'IV', '2–4 mg', false],
  ['0.5', '', EPINEPHRINE, false],
  ['0.5', 'IM', EPINEPHRINE, false],
  ['0.5', 'IV', EPINEPHRINE, true],
  ['5', '', KETAMINE, false],
  ['5', 'IM', KETAMINE, false],
  ['5', 'IV', KETAMINE, true],
  ['1.5', 'IM', KETAMINE, true],
  ['1.5', 'IN', KETAMINE, true],
  ['3', '', KETAMINE, true],
])('%s by "%s" of usually %s is unusual: %s', (dose, route, range, isUnusual) =>
  expect(isUnusualDose(dose, range, route)).toBe(isUnusual),
);

test.each([
  ['50–100 mcg', 'mcg'],
  ['0.3–0.5 mg IM', 'mg'],
  ['1–2 mg/kg IV, 4–6 mg/kg IM', 'mg/kg'],
  ['2 - 4mg', 'mg'],
  ['2–4', undefined],
  [null, undefined],
])('the unit of %s is %s', (range, unit) => expect(unitIn(range)).toBe(unit));

test.each<[held: string, doseUnit: string, kept: string]>([
  ['|4|', 'mg', '4 mg'],
  ['|4|', 'mg/kg', ''],
  ['Ketamine|80|mg', 'mg/kg', '80 mg'],
  ['Morphine|4|mg', 'mcg', ''],
  ['Something else|4|', 'mg', ''],
])('of the dose %s, a medicine in %s keeps "%s"', (held, doseUnit, kept) => {
  const [medName, medDose, medDoseUnit] = held.split('|') as [string, string, string];
  const dose = doseFor({ doseUnit }, { medName, medDose, medDoseUnit });
  expect(`${dose.medDose} ${dose.medDoseUnit}`.trim()).toBe(kept);
});

test('a narcotic is known by any name that has it', () => {
  const names = ['  KETAMINE ', 'Midazolam (Versed)', 'Naloxone (Narcan)', '', null];
  expect(names.filter(isNarcoticMedication)).toEqual(names.slice(0, 2));
});

const at = (text: string) => new Date(`2026-07-${text}:00`);
const timeOf = (text: string) => at(text).toISOString();
/** The times of the patient's intake, of the last treatment, and of the chart's beginning. */
const told = (intake: string | null, given?: string, begun = intake) => ({
  chart: { intakeTime: intake && timeOf(intake), createdAt: begun ? timeOf(begun) : '' },
  vitals: [],
  treatments: given ? [{ performedAt: timeOf(given) }] : [],
});

test.each([
  ['charted an hour late, it is now', told('02T09:00', undefined, '02T10:00'), '02T10:05', '02T10:05'],
  ['who stays for days is cared for now', told('02T09:00', '03T23:10'), '04T08:00', '04T08:00'],
  [
    'charted days later, it follows the last care',
    told('02T09:50', '02T10:10', '04T15:00'),
    '04T15:20',
    '02T10:10',
  ],
  [
    'charted the next day, it was the day before',
    told('02T20:00', undefined, '03T07:00'),
    '03T07:05',
    '02T20:00',
  ],
  ['a chart that was left open goes on where it ended', told('02T20:00', '02T21:00'), '03T09:30', '02T21:00'],
])('%s', (_, told, now, expected) => expect(usualMoment(told, timeOf(now))).toBe(timeOf(expected)));

test.each([
  ['two minutes ahead is now', '05T14:07', '05T12:00', '05T14:05', '05T14:05'],
  ['before midnight was yesterday', '05T23:55', '04T22:00', '05T00:05', '04T23:55'],
  ['a correction may change the day', '04T00:10', '04T22:00', '05T01:00', '05T00:10'],
  ['a correction keeps the day of a patient of then', '02T21:00', '02T19:00', '04T12:00', '02T21:00'],
  [
    'charted late, what came just before the intake keeps its day',
    '02T21:50',
    '02T22:00',
    '04T12:00',
    '02T21:50',
  ],
  ['charted late, the night goes on into the next day', '02T00:10', '02T22:00', '04T12:00', '03T00:10'],
  ['charted late, a wrong pick is put right', '03T23:50', '02T22:00', '04T12:00', '02T23:50'],
  ['half a day ahead was yesterday, whenever they came', '05T23:55', null, '05T00:05', '04T23:55'],
])('%s', (_, picked, intake, now, expected) => {
  const moment = momentDone(at(picked), null, told(intake), at(now).getTime());
  expect(moment).toBe(timeOf(expected));
});

test.each([
  [
    'before midnight, entered after it, was yesterday',
    '05T23:50',
    told('04T11:00', '04T20:00'),
    '05T03:13',
    '04T23:50',
  ],
  ['a while ago was today', '05T11:55', told('04T09:00', '05T08:00'), '05T12:00', '05T11:55'],
])('of a long stay, %s', (_, picked, told, now, expected) => {
  expect(momentOfCare(at(picked), null, told, at(now).getTime())).toBe(timeOf(expected));
});
