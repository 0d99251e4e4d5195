type Instant = string | null | undefined;

/** In epoch milliseconds; 0 for one that is missing or can't be read. */
export function instantOf(text: Instant): number {
  return Date.parse(text ?? '') || 0;
}

/** False when either is missing. */
export function isBefore(earlier: Instant, later: Instant): boolean {
  return Date.parse(earlier ?? '') < Date.parse(later ?? '');
}
