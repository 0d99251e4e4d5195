/*
 * Converts a set of vital signs between the stored record, which holds numbers and words, and the
 * texts of the form, which are all strings. Two tables pair each text with its stored field, and
 * reading, comparing and storing run over them, so a pair added there takes part in all of these.
 * A missing text and an empty one count as equal.
 */
import type { VitalFormParams } from '@/api/charts/rules/vitalSigns';
import type { Vital, VitalFields } from '@/api/charts/vitals';

type Field = keyof VitalFormParams;

/** Where each text of the form is stored. */
const NUMBERS = [
  ['_systolic', 'systolicBp'],
  ['_diastolic', 'diastolicBp'],
  ['_heartRate', 'heartRate'],
  ['_respRate', 'respRate'],
  ['_spo2', 'spo2'],
  ['_temperature', 'temperature'],
  ['_bloodGlucose', 'bloodGlucose'],
  ['_etco2', 'etco2'],
] as const satisfies [Field, keyof Vital][];
/**
 * Kept apart from the numbers because fieldsOf stores these as they are and passes the others
 * through Number.
 */
const WORDS = [
  ['_hrRhythm', 'hrRhythm'],
  ['_hrQuality', 'hrQuality'],
  ['_respQuality', 'respQuality'],
  ['_respEffort', 'respEffort'],
  ['_notes', 'notes'],
] as const satisfies [Field, keyof Vital][];
const FIELDS = [...NUMBERS, ...WORDS];

export function textsOf(vital: Partial<Vital>): VitalFormParams {
  // Null and undefined get no key, but 0 is kept: a heartRate of 0 with notes of null gives {
  // _heartRate: '0' }.
  return Object.fromEntries(
    FIELDS.filter(([, field]) => vital[field] != null).map(([text, field]) => [text, String(vital[field])]),
  );
}

/** Adds the missing fields as empty texts, so that nothing remains of a set that is replaced. */
export function completeTexts(texts: VitalFormParams): VitalFormParams {
  return Object.fromEntries(FIELDS.map(([text]) => [text, texts[text] ?? '']));
}

export const isSameSet = (one: VitalFormParams, other: VitalFormParams) =>
  FIELDS.every(([text]) => (one[text] ?? '') === (other[text] ?? ''));

export const isEmptySet = (texts: VitalFormParams) => isSameSet(texts, {});

/** The values to store. Empty ones are left out. */
export function fieldsOf(texts: VitalFormParams, recordedAt: string): VitalFields {
  // Empty texts have to go before Number sees them: Number('') is 0 and would be stored as a
  // measured zero. The text '0' is truthy and stays.
  const numbers = NUMBERS.filter(([text]) => texts[text]).map(([text, field]) => [
    field,
    Number(texts[text]),
  ]);
  const words = WORDS.filter(([text]) => texts[text]).map(([text, field]) => [field, texts[text]]);
  return { recordedAt, ...Object.fromEntries([...numbers, ...words]) };
}
