/** By the phone's calendar, also where a day has another length than 24 hours. */
export const addDays = (day: Date, days: number) =>
  new Date(day.getFullYear(), day.getMonth(), day.getDate() + days);

export const startOfDay = (date: Date) => addDays(date, 0);

export const daysBetween = (from: Date, to: Date) =>
  Math.round((startOfDay(to).getTime() - startOfDay(from).getTime()) / (24 * 60 * 60 * 1000));

/** Below the day itself: how far away it is. */
export function distanceLabel(day: Date, today: Date): string | null {
  if (day.getFullYear() !== today.getFullYear()) return String(day.getFullYear());
  const days = daysBetween(today, day);
  if (days === 0) return 'Today';
  if (days === 1) return 'Tomorrow';
  if (days === -1) return 'Yesterday';
  if (Math.abs(days) > 6) return null;
  return days > 0 ? `In ${days} days` : `${-days} days ago`;
}
