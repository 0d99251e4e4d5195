import { readDecimal } from '@/lib/text/decimals';

import type { Medication } from '../medications';

/** After these medications, the patient's breathing is watched by capnography. */
export const NARCOTIC_MEDICATIONS = [
  'Fentanyl',
  'Morphine',
  'Ketamine',
  'Midazolam',
  'Diazepam',
  'Lorazepam',
  'Droperidol',
  'Haloperidol',
] as const;

/** Also finds a name with a strength, a salt or a brand around it. */
export function isNarcoticMedication(name: string | null | undefined): boolean {
  const text = name?.trim().toLowerCase() ?? '';
  return NARCOTIC_MEDICATIONS.some((narcotic) => text.includes(narcotic.toLowerCase()));
}

export const MEDICATION_ROUTES = [
  'IV',
  'IV Drip',
  'IM',
  'PO',
  'SQ',
  'SL',
  'IN',
  'INH',
  'Topical',
  'Irrigation',
];

const NUMBER = /[\d.]+/;
const RANGE = /([\d.]+)\s*[–-]\s*([\d.]+)/;

/** The unit in a dose range, such as "mg" in "0.3–0.5 mg IM". */
export function unitIn(doseRange: string | null | undefined): string | undefined {
  return /\d\s*([a-zµμ%][^\s,;)]*)/i.exec(doseRange ?? '')?.[1];
}

/** The doses that are offered first: those of the catalogue, else the ends and the middle of the usual range. */
export function presetDoses({ commonDosages, doseRange = '' }: Partial<Medication>): string[] {
  const common = commonDosages?.map((dose) => String(dose).trim()).filter(Boolean) ?? [];
  if (common.length > 0) return common;
  const range = RANGE.exec(doseRange);
  if (!range) return NUMBER.exec(doseRange)?.slice(0, 1) ?? [];
  const low = Number(range[1]);
  const high = Number(range[2]);
  const middle = Math.round(((low + high) / 2) * 10) / 10;
  return [...new Set([low, middle, high])].map(String);
}

/**
 * Whether a dose in the catalogue's unit is unusual for its route. `doseRange` may hold a range for each route: "1–2 mg/kg
 * IV, 4–6 mg/kg IM".
 */
export function isUnusualDose(dose: string, doseRange = '', route = ''): boolean {
  const given = readDecimal(dose);
  if (given === null || !/^[\d.]/.test(doseRange)) return false;
  return !doseRange
    .split(/[,;]\s+(?=[\d.])/)
    .some((usual) => isGivenBy(route, usual) && isWithin(usual, given));
}

function isGivenBy(route: string, usual: string): boolean {
  const words = usual.split(/[^A-Za-z]+/);
  return !route || words.includes(route) || !MEDICATION_ROUTES.some((other) => words.includes(other));
}

function isWithin(usual: string, given: number): boolean {
  const range = RANGE.exec(usual);
  if (range?.index === 0) return given >= Number(range[1]) && given <= Number(range[2]);
  return given === Number(NUMBER.exec(usual)![0]);
}

/** The units to choose from. A dose in "mg/kg" can also be told in "mg", as the total that was given. */
export function doseUnits(unit: string): string[] {
  return unit.endsWith('/kg') ? [unit, unit.slice(0, -'/kg'.length)] : [unit];
}

interface HeldDose {
  medName: string;
  medDose: string;
  medDoseUnit: string;
}

/** What becomes of an entered dose when a medication is chosen. */
export function doseFor(
  { doseUnit }: Pick<Medication, 'doseUnit'>,
  { medName, medDose, medDoseUnit }: HeldDose,
): Omit<HeldDose, 'medName'> {
  const units = doseUnits(doseUnit ?? '');
  if (medDose === '' || units.includes(medDoseUnit)) return { medDose, medDoseUnit };
  // A dose that was entered before any medication has no unit yet. It gets the medication's, if there is only one.
  if (medName === '' && units.length === 1) return { medDose, medDoseUnit: units[0]! };
  // A dose in another unit was meant for another medication.
  return { medDose: '', medDoseUnit: '' };
}
