type Instant = string | null | undefined;

/** In epoch milliseconds; 0 for one that is missing or can't be read. */
export function instantOf(text: Instant): number {
  return Date.parse(text ?? '') || 0;
}

/** In epoch milliseconds, however the phone or the server writes it. NaN for whatever is no moment. */
export function momentOf(value: unknown): number {
  return typeof value === 'string' && /^\d{4}-\d\d-\d\dT\d\d:/.test(value) ? Date.parse(value) : NaN;
}

/** False when either is missing. */
export function isBefore(earlier: Instant, later: Instant): boolean {
  return Date.parse(earlier ?? '') < Date.parse(later ?? '');
}
