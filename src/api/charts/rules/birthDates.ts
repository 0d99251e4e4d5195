import { MONTHS } from '@/lib/time/time24';

const ADULT_AGE = 18;

/** Dates of birth are texts such as "2009-03-05"; some arrive with a time. */
export function normaliseDob(dob: string | null | undefined): string {
  return dob?.split('T')[0] ?? '';
}

/** 03/05/2009 */
export function formatDobUS(dob: string | null | undefined): string {
  const parts = (dob ?? '').split('-');
  if (parts.length !== 3) return dob ?? '';
  const [year, month, day] = parts;
  return `${month}/${day}/${year}`;
}

/** Mar 5, 2009. Empty if the text isn't a date. */
export function formatDobLong(dob: string | null | undefined): string {
  const parts = normaliseDob(dob).split('-');
  const [year, month, day] = parts;
  const monthName = MONTHS[Number(month) - 1];
  const isDate = parts.length === 3 && year && monthName && Number(day) >= 1 && Number(day) <= 31;
  return isDate ? `${monthName} ${Number(day)}, ${year}` : '';
}

/** In whole years on the phone's date. */
export function calcAgeFromDob(dob: string | null | undefined, today = new Date()): number | null {
  const [year, month, day] = (dob ?? '').split('-').map(Number);
  if (!year || !month || !day) return null;
  const months = today.getMonth() + 1 - month;
  const isBeforeBirthday = months < 0 || (months === 0 && today.getDate() < day);
  return today.getFullYear() - year - (isBeforeBirthday ? 1 : 0);
}

export function isMinorFromDob(dob: string | null | undefined): boolean {
  return isMinorAge(calcAgeFromDob(dob));
}

interface Aged {
  dob?: string | null;
  age?: number | null;
}

/** By the date of birth, else the age that somebody gave or guessed; a baby's is 0. */
export function ageOf({ dob, age }: Aged): number | null {
  return calcAgeFromDob(normaliseDob(dob)) ?? age ?? null;
}

export function isMinor(patient: Aged): boolean {
  return isMinorAge(ageOf(patient));
}

function isMinorAge(age: number | null): boolean {
  return age !== null && age >= 0 && age < ADULT_AGE;
}

/**
 * The years of an age, as its field shows them while somebody types. Only the first number counts. A point after it stands
 * for the rest: without it, the 3 of "2-3" would make a 23.
 */
export function typedAge(typed: string): string {
  const [, years = '', rest] = /^[^\d.,]*(\d*)(.?)/.exec(typed)!;
  return rest ? `${years || 0}.` : years;
}

/** Drops a date of birth that contradicts the `typedAge`. A "3" doesn't contradict an age of 34. */
export function dobBesideTyped(dob: string, typed: string): string {
  const age = calcAgeFromDob(dob);
  return age !== null && `${age}.`.startsWith(typed) ? dob : '';
}

/** Drops a date of birth that contradicts the entered age. */
export function dobGiving(dob: string, age: string): string {
  return !age || calcAgeFromDob(dob) === Number(age) ? dob : '';
}
