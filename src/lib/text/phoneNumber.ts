const LEAST_DIGITS = 8;
/** Recognizes an extension, such as "x12". Dialed as part of the number, its digits would reach somebody else. */
const EXTENSION = /\d\D*[a-z#,;]\D*\d/i;

/**
 * Lets a number that names its country begin with the plus. iPhones put invisible marks around a number that is copied, and
 * some people write "(+47) …".
 */
export const withoutMarks = (number: string): string =>
  number
    .replace(/\p{Cf}/gu, '')
    .replace(/^[\s(]+\+/, '+')
    .trim();

/** Such as "(555) 123-4567". A number with another country code than +1 stays as it is. */
export function formatPhoneNumber(number: string): string {
  const text = withoutMarks(number);
  const isForeign = text.startsWith('+') && !text.startsWith('+1');
  const [, area, exchange, line] = /^1?(\d{3})(\d{3})(\d{4})$/.exec(text.replace(/\D/g, '')) ?? [];
  return area && !isForeign ? `(${area}) ${exchange}-${line}` : number;
}

/**
 * A phone number as it is stored and dialed, such as +12125550101, or null if the text isn't one. Numbers without a plus are
 * taken for numbers of the United States.
 */
export function normalizePhoneE164(number: string | null | undefined): string | null {
  const text = withoutMarks(number ?? '');
  if (EXTENSION.test(text)) return null;
  // In "+44 (0)20 …" the zero is only dialed within the country.
  const digits = text.replace(/^(\+.*)\(0\)/, '$1').replace(/\D/g, '');
  if (text.startsWith('+')) return digits.length >= LEAST_DIGITS ? `+${digits}` : null;
  if (digits.length === 10) return `+1${digits}`;
  return /^1\d{10}$/.test(digits) ? `+${digits}` : null;
}

/** What is wrong with a phone number, or null if it can be texted. An empty field is fine. */
export const phoneProblem = (number: string): string | null =>
  number.trim() && !normalizePhoneE164(number)
    ? "This number can't be texted. Enter a 10-digit US number, or a full international number starting with +."
    : null;

/** As `normalizePhoneE164`, but what is no phone number gives a plus and its digits. */
export function toE164(number: string): string {
  return normalizePhoneE164(number) ?? `+${number.replace(/\D/g, '')}`;
}

/** How a number may stand in older records. */
export function phoneSearchCandidates(number: string): string[] {
  const whole = normalizePhoneE164(number);
  if (!whole) return [];
  return /^\+1\d{10}$/.test(whole) ? [whole, whole.slice(2)] : [whole];
}
