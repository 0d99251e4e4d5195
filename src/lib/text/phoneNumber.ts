const LEAST_DIGITS = 8;
/** Between digits. Dialled with them, it would lead to somebody else. */
const EXTENSION = /\d\D*[a-z#,;]\D*\d/i;

/** (555) 123-4567; a number from elsewhere stays as it is. */
export function formatPhoneNumber(number: string): string {
  const isForeign = number.trim().startsWith('+') && !number.trim().startsWith('+1');
  const [, area, exchange, line] = /^1?(\d{3})(\d{3})(\d{4})$/.exec(number.replace(/\D/g, '')) ?? [];
  return area && !isForeign ? `(${area}) ${exchange}-${line}` : number;
}

/**
 * As numbers are stored and dialled: +12125550101. Null for what is none. What begins with a plus names its country itself;
 * the rest are numbers of the United States.
 */
export function normalizePhoneE164(number: string | null | undefined): string | null {
  const text = number?.trim() ?? '';
  if (EXTENSION.test(text)) return null;
  // +44 (0)20 …: the zero is only dialled within the country.
  const digits = text.replace(/^(\+.*)\(0\)/, '$1').replace(/\D/g, '');
  if (text.startsWith('+')) return digits.length >= LEAST_DIGITS ? `+${digits}` : null;
  if (digits.length === 10) return `+1${digits}`;
  return /^1\d{10}$/.test(digits) ? `+${digits}` : null;
}

/** What to say about a number that may be left out. Null where it can be texted. */
export const phoneProblem = (number: string): string | null =>
  number.trim() && !normalizePhoneE164(number)
    ? "This number can't be texted. Enter a 10-digit US number, or a full international number starting with +."
    : null;

/** As `normalizePhoneE164`, for looking somebody up: what is no number is found nowhere. */
export function toE164(number: string): string {
  return normalizePhoneE164(number) ?? `+${number.replace(/\D/g, '')}`;
}

/** How a number may stand in older records. */
export function phoneSearchCandidates(number: string): string[] {
  const whole = normalizePhoneE164(number);
  if (!whole) return [];
  return /^\+1\d{10}$/.test(whole) ? [whole, whole.slice(2)] : [whole];
}
