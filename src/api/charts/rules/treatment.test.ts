import { readDecimal } from '@/lib/text/decimals';

import type { Medication } from '../medications';

import { doseFor, isNarcoticMedication, isUnusualDose, presetDoses, unitIn } from './doses';
import {
  asksForDay,
  asksForTimeOfRefusal,
  hasComeBack,
  notAhead,
  pickedDisposition,
  pickedMoment,
  timeOfNewCare,
  timeOfNewDisposition,
} from './momentOfCare';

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
const told = (intake: string, given?: string, begun = intake) => ({
  chart: { intakeTime: timeOf(intake), createdAt: timeOf(begun) },
  vitals: [],
  treatments: given ? [{ performedAt: timeOf(given) }] : [],
});

test.each([
  [
    'an intake that waited for the network',
    told('04T20:00', undefined, '04T22:00'),
    '04T22:05',
    'now',
    'now',
  ],
  ['paper of the same evening', told('04T19:00', undefined, '04T23:00'), '04T23:05', 'now', 'now'],
  ['somebody who stays for days', told('04T10:10', '05T09:00'), '05T20:34', 'now', 'now'],
  ['a chart that nobody closed', told('04T20:00', '04T21:00'), '05T09:30', 'now', '04T21:00'],
  ['paper of another day', told('02T09:50', '02T10:10', '04T15:00'), '04T15:20', '02T10:10', '02T10:10'],
  ['paper of the last night', told('03T23:00', undefined, '04T07:00'), '04T07:05', '03T23:00', '03T23:00'],
  ['paper of somebody who is still here', told('03T23:00', '04T07:10', '04T07:00'), '04T07:30', 'now', 'now'],
])('of %s, new care and a disposition start at the right time', (_, told, now, care, disposition) => {
  const momentOf = (time: string) => timeOf(time === 'now' ? now : time);
  expect(timeOfNewCare(told, at(now).getTime())).toBe(momentOf(care));
  expect(timeOfNewDisposition(told, at(now).getTime())).toBe(momentOf(disposition));
});

test.each([
  ['before midnight, entered after it, was yesterday', '05T23:55', '04T22:00', '05T00:05', '04T23:55'],
  [
    'after midnight, picked where 23:40 stood, is the next day',
    '04T00:10',
    '04T22:00',
    '05T00:30',
    '05T00:10',
  ],
  ['of a wheel that slipped is now', '05T21:50', '04T10:00', '05T21:25', '05T21:25'],
  ['of a wheel that is put back is today', '05T21:20', '04T10:00', '05T21:25', '05T21:20'],
  ['later today was yesterday for somebody who was here', '05T23:00', '04T10:00', '05T21:25', '04T23:00'],
  ['later today is now for somebody who came today', '05T23:00', '05T20:00', '05T21:25', '05T21:25'],
  ['that corrects an old entry keeps its day', '02T21:15', '02T09:00', '04T12:00', '02T21:15'],
  ['just before the intake keeps its day', '02T21:10', '02T22:00', '04T12:00', '02T21:10'],
  ['of an old night goes on into the next day', '02T00:10', '02T22:00', '04T12:00', '03T00:10'],
])('a picked time %s', (_, picked, intake, now, expected) => {
  const moment = pickedMoment(at(picked), null, told(intake), at(now).getTime());
  expect(notAhead(moment, at(now).getTime())).toBe(timeOf(expected));
});

const BOTH = [4, 5];
const stayedTheNight = told('04T08:05', '04T21:00');

test.each([
  ['before the last care was entered', told('04T10:00', '04T12:30'), '05T13:00', '04T10:40', BOTH],
  ['long before it was entered', told('04T10:00', '04T18:00'), '05T13:00', '04T10:40', BOTH],
  [
    'before it was entered, corrected weeks later',
    told('04T12:00', '04T14:30'),
    '29T10:00',
    '04T13:00',
    BOTH,
  ],
  ['in the morning after the night', stayedTheNight, '05T09:40', '04T09:40', BOTH],
  ['just before the last care', stayedTheNight, '05T09:40', '04T20:30', [4]],
  ['later today, as planned', stayedTheNight, '05T09:40', '04T12:00', BOTH],
  ['later today, with the day picked first', stayedTheNight, '05T09:40', '05T12:00', BOTH],
  ['before midnight, entered after it', told('04T22:00'), '05T00:05', '05T23:55', [4]],
  ['on the day of the intake', told('05T10:00', '05T12:30'), '05T13:00', '05T10:40', [5]],
])('whoever left %s has left on that day, or the user is asked', (_, told, now, picked, days) => {
  // The picker keeps the seconds of the time with which it opens.
  const withSeconds = new Date(at(picked).setSeconds(30));
  const moments = pickedDisposition(withSeconds, null, told, at(now).getTime());
  expect(moments).toEqual(days.map((day) => timeOf(`0${day}${picked.slice(2)}`)));
});

test('a time that comes twice as the clocks go back is still on one day', () => {
  const chart = { intakeTime: '2026-11-01T04:30:00Z', createdAt: '' };
  const vitals = [{ recordedAt: '2026-11-01T05:20:00Z' }];
  const [picked, now] = [new Date('2026-11-01T01:10:00'), Date.parse('2026-11-01T06:05:00Z')];
  const moments = pickedDisposition(picked, 'America/New_York', { chart, vitals, treatments: [] }, now);
  expect(moments).toHaveLength(1);
});

test.each([
  ['09:15', false],
  ['09:20', false],
  ['11:04', true],
])('somebody who left at 09:20 and was cared for at %s has come back: %s', (time, isBack) => {
  const given = new Date(at(`04T${time}`).getTime() + 50_000).toISOString();
  const care = { ...told('04T09:00'), vitals: [{ recordedAt: given }] };
  expect(hasComeBack(care, timeOf('04T09:20'))).toBe(isBack);
});

test.each([
  ['04T21:55', false, false],
  ['04T22:00', false, true],
  ['05T08:00', true, true],
])(
  'of a patient of 20:00, at %s the day is asked for: %s, and the time of a refusal: %s',
  (now, day, time) => {
    const patient = told('04T20:00');
    expect(asksForDay(patient, at(now).getTime())).toBe(day);
    expect(asksForTimeOfRefusal(patient, at(now).getTime())).toBe(time);
  },
);
