import { formatTime24 } from '@/lib/time/time24';
import { isWritten } from '@/services/unsent/writeUnlessChanged';

import type { Step } from './unsentEntry';

/** Neither another medicine's dose nor one in another unit is the same. */
const DOSE = ['medName', 'medDose', 'medDoseUnit', 'otcName', 'otcDose'];
/** It goes with who gave it. */
const GIVER_NAME = 'performerName';
/** The place on the body map is also told in words. */
const UNTOLD = 'ivBodyCoords';

type Values = Record<string, unknown>;

/**
 * What is left of a correction where the record is as `now`: not what has arrived before, nor what a colleague has corrected
 * since its writer saw it. That is told in words, theirs and the writer's own.
 */
export function withoutOvertaken<Fields>(
  { fields, was = {} }: Step<Fields>,
  now: object,
): { left: Partial<Fields>; overtaken: string[] } {
  const [meant, seen, held] = [fields, was, now] as [Values, Values, Values];
  // A phone's clock may be ahead: then the server has set its own time.
  const isSeen = (name: string) => !(name in seen) || isWritten(seen[name], held[name], null);
  const isAsSeen = (name: string) => (DOSE.includes(name) ? DOSE.every(isSeen) : isSeen(name));
  // While the value before stands, also one that was set back, this one hasn't arrived.
  const isThere = (name: string) => isWritten(meant[name], held[name], isSeen(name) ? undefined : seen[name]);
  const missing = Object.keys(meant).filter((name) => name !== GIVER_NAME && !isThere(name));
  const left = missing.filter(isAsSeen);
  if (left.includes('performedBy')) left.push(GIVER_NAME);
  return {
    left: Object.fromEntries(left.map((name) => [name, meant[name]])) as Partial<Fields>,
    overtaken: missing
      .filter((name) => !left.includes(name) && name !== UNTOLD)
      .map((name) => `${inWords(name)}: ${valueIn(held, name)} (yours: ${valueIn(meant, name)})`),
  };
}

/** heartRate: "heart rate" */
const inWords = (name: string) => name.replace(/[A-Z]/g, (letter) => ` ${letter.toLowerCase()}`);

function valueIn(values: Values, name: string): string {
  const value = values[name === 'performedBy' ? GIVER_NAME : name];
  return name.endsWith('At') ? formatTime24(String(value)) : String(value ?? 'none');
}
