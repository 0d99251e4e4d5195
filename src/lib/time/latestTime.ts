const MINUTE_MS = 60_000;

/**
 * The moment that somebody means who picks a time of day for what they have done: 23:55 picked at 00:05 was yesterday.
 * Give the day when it is known, as of a record that is corrected.
 */
export function latestTime(picked: Date, { day, now = new Date() }: { day?: Date; now?: Date } = {}): Date {
  const time = new Date(day ?? now);
  time.setHours(picked.getHours(), picked.getMinutes(), picked.getSeconds(), 0);
  // The running minute isn't ahead, whatever its seconds are.
  if (time.getTime() - now.getTime() >= MINUTE_MS) time.setDate(time.getDate() - 1);
  return time;
}
