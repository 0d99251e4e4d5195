const MIN_REASON_LENGTH = 10;

/** "6 min late", "1h early", "2h 10m late" */
export function formatOffSchedule(minutes: number, word: 'late' | 'early'): string {
  const off = Math.max(0, Math.floor(minutes));
  const rest = off % 60;
  if (off < 60) return `${off} min ${word}`;
  return `${Math.floor(off / 60)}h ${rest > 0 ? `${rest}m ` : ''}${word}`;
}

/** How many characters are still to be written. */
export function missingOfReason(reason: string): number {
  return Math.max(0, MIN_REASON_LENGTH - reason.trim().length);
}
