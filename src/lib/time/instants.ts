type Instant = string | null | undefined;

/** A time in epoch milliseconds; 0 if it is missing or can't be read. */
export function instantOf(text: Instant): number {
  return Date.parse(text ?? '') || 0;
}

/** An ISO 8601 time in epoch milliseconds, or NaN for any other value. */
export function momentOf(value: unknown): number {
  return typeof value === 'string' && /^\d{4}-\d\d-\d\dT\d\d:/.test(value) ? Date.parse(value) : NaN;
}

/** False also when either time is missing. */
export function isBefore(earlier: Instant, later: Instant): boolean {
  return Date.parse(earlier ?? '') < Date.parse(later ?? '');
}
