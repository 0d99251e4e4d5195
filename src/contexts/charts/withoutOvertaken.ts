import { formatTime24 } from '@/lib/time/time24';
import { isWritten } from '@/services/unsent/writeUnlessChanged';

import type { Step } from './unsentEntry';

/** These columns are compared together, since the same number is another dose for another medicine or in another unit. */
const DOSE = ['medName', 'medDose', 'medDoseUnit', 'otcName', 'otcDose'];
/** This name belongs to `performedBy`, and is corrected only together with it. */
const GIVER_NAME = 'performerName';
/** This place on the body map isn't named to the user, since another column tells it in words. */
const UNTOLD = 'ivBodyCoords';

type Values = Record<string, unknown>;

/**
 * Finds what is still to be corrected in a record that is now as `now`. `left` lacks what has arrived before, and what a
 * colleague has corrected since the writer saw the record. `overtaken` names the latter, each with the colleague's value and
 * the writer's.
 */
export function withoutOvertaken<Fields>(
  { fields, was = {} }: Step<Fields>,
  now: object,
): { left: Partial<Fields>; overtaken: string[] } {
  const [meant, seen, held] = [fields, was, now] as [Values, Values, Values];
  // If the phone's clock was ahead, the server has stored its own time. The record still counts as the writer saw it.
  const isSeen = (name: string) => !(name in seen) || isWritten(seen[name], held[name], null);
  const isAsSeen = (name: string) => (DOSE.includes(name) ? DOSE.every(isSeen) : isSeen(name));
  // While the record holds the time that the writer saw, a corrected time close to it hasn't arrived yet.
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
