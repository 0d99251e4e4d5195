/** The top row first. What a key shows is what it reports. */
export const WHOLE_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', 'C', '0', '⌫'] as const;
export const DECIMAL_KEYS = ['1', '2', '3', '4', '5', '6', '7', '8', '9', '.', '0', '⌫'] as const;

export type Key = (typeof WHOLE_KEYS | typeof DECIMAL_KEYS)[number];

export const isKey = (text: string): text is Key => [...WHOLE_KEYS, '.'].includes(text);

const MOST_DIGITS = 3;
/** The length of a value such as 104.2. */
const MOST_DECIMAL_CHARACTERS = 5;

/** The value's text after a key was pressed. A key that doesn't fit changes nothing. */
export function afterKey(text: string, key: Key, decimal = false): string {
  if (key === 'C') return '';
  if (key === '⌫') return text.slice(0, -1);
  if (!decimal) return text.length < MOST_DIGITS ? text + key : text;
  const isFull = text.length >= MOST_DECIMAL_CHARACTERS;
  const fits = key === '.' ? text !== '' && !text.includes('.') : !/\.\d/.test(text);
  return fits && !isFull ? text + key : text;
}

/** No blood pressure reaches 400, so a value that begins with 4 or more has only two digits. */
export const isWholePressure = (text: string) => text.length === MOST_DIGITS || /^[4-9]\d$/.test(text);
