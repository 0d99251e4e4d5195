/** Null: nobody has asked. */
export type AllergyAnswer = 'none' | 'yes' | 'unknown' | null;

export interface Allergies {
  answer: AllergyAnswer;
  /** What the patient is allergic to; only after "yes". */
  list: string;
}

/** The allergies as a form holds them. */
export interface AskedAllergies {
  /** Empty where nobody has asked. */
  allergyStatus: '' | 'nkda' | 'yes' | 'unknown';
  allergies: string;
}

const NONE = 'NKDA';
const UNKNOWN = 'Unknown';
const UNNAMED = 'Yes (not specified)';

/** A chart holds one text for both the answer and the list. */
export function readAllergies(stored: string | null | undefined): Allergies {
  const text = stored?.trim() ?? '';
  const isStoredAs = (form: string) => text.toLowerCase() === form.toLowerCase();
  if (!text) return { answer: null, list: '' };
  if (isStoredAs(NONE)) return { answer: 'none', list: '' };
  if (isStoredAs(UNKNOWN)) return { answer: 'unknown', list: '' };
  return { answer: 'yes', list: isStoredAs(UNNAMED) ? '' : text };
}

/** The text for the chart. A "yes" without a list is stored, too. */
export function storeAllergies(answer: AllergyAnswer, list = ''): string | null {
  switch (answer) {
    case 'none':
      return NONE;
    case 'unknown':
      return UNKNOWN;
    case 'yes':
      return list.trim() || UNNAMED;
    case null:
      return null;
  }
}

/** The text that the chart will store. Null if nobody has asked. */
export function allergiesOf({ allergyStatus, allergies }: AskedAllergies): string | null {
  return storeAllergies(allergyStatus === 'nkda' ? 'none' : allergyStatus || null, allergies);
}
