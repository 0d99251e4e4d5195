import type { TimeValue } from './zoneTime';

const DAY_MS = 24 * 60 * 60 * 1000;

/** Monday's first moment in the week of the value, on the device's calendar. */
export function getWeekStart(value: TimeValue): Date {
  const start = new Date(value);
  start.setDate(start.getDate() - daysSinceMonday(start));
  start.setHours(0, 0, 0, 0);
  return start;
}

/** Sunday's last moment in the week that begins with the given one. */
export function getWeekEnd(weekStart: TimeValue): Date {
  const end = new Date(weekStart);
  end.setDate(end.getDate() + 6);
  end.setHours(23, 59, 59, 999);
  return end;
}

/** The same time of day so many days later, also when the clocks change between. */
export function addDays(date: Date, days: number): Date {
  const moved = new Date(date);
  moved.setDate(moved.getDate() + days);
  return moved;
}

/** A week belongs to the year in which its Thursday lies. */
export function getIsoWeekNumber(date: Date): number {
  const thursday = new Date(Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()));
  thursday.setUTCDate(thursday.getUTCDate() - daysSinceMonday(date) + 3);
  const newYear = Date.UTC(thursday.getUTCFullYear(), 0, 1);
  return Math.floor((thursday.getTime() - newYear) / DAY_MS / 7) + 1;
}

/** The days of a month in weeks from Monday to Sunday; places before its first and after its last day are empty. */
export function getMonthWeeks(year: number, month: number): (number | null)[][] {
  const daysBefore = daysSinceMonday(new Date(year, month, 1));
  const daysInMonth = new Date(year, month + 1, 0).getDate();
  const weekCount = Math.ceil((daysBefore + daysInMonth) / 7);
  return Array.from({ length: weekCount }, (_, week) =>
    Array.from({ length: 7 }, (_, weekday) => {
      const day = week * 7 + weekday - daysBefore + 1;
      return day >= 1 && day <= daysInMonth ? day : null;
    }),
  );
}

function daysSinceMonday(date: Date): number {
  return (date.getDay() + 6) % 7;
}
