/** Counts days of the phone's calendar, since a day can be longer or shorter than 24 hours. */
export const addDays = (day: Date, days: number) =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + days);

export const startOfDay = (date: Date) => addDays(date, 0);

export const daysBetween = (from: Date, to: Date) =>
  Math.round((startOfDay(to).getTime() - startOfDay(from).getTime()) / (24 * 60 * 60 * 1000));

/**
 * How far away a day is, such as "In 3 days". For a day in another year, the year. Null for a day of this year that is a
 * week or more away.
 */
export function distanceLabel(day: Date, today: Date): string | null {
  if (day.getFullYear() !== today.getFullYear()) return String(day.getFullYear());
  const days = daysBetween(today, day);
  if (days === 0) return 'Today';
  if (days === 1) return 'Tomorrow';
  if (days === -1) return 'Yesterday';
  if (Math.abs(days) > 6) return null;
  return days > 0 ? `In ${days} days` : `${-days} days ago`;
}
