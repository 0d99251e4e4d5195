/*
 * Writes a range of days as short text, reading and showing them in UTC so that the device's time
 * zone cannot shift a day.
 */
import { formatDay } from '@/lib/time/days';

/** Such as "Jun 1", "Jun 1 – 5" or "Jun 28 – Jul 2". The days are given as "2026-06-01". */
export function formatDateRange(startDay: string, endDay: string): string {
  const [start, end] = [dayOf(startDay), dayOf(endDay)];
  if (!start) return '';
  // A missing or unreadable end is treated like a one-day range.
  if (!end || end.getTime() === start.getTime()) return show(start);
  const isSameMonth = end.getUTCMonth() === start.getUTCMonth();
  return `${show(start)} – ${isSameMonth ? end.getUTCDate() : show(end)}`;
}

/**
 * Ten characters hold the date, so a full timestamp works too. A date alone is parsed as midnight
 * UTC.
 */
function dayOf(text: string): Date | null {
  const day = new Date(text.slice(0, 10));
  return Number.isNaN(day.getTime()) ? null : day;
}

const show = (day: Date) => formatDay(day, 'Jan 5', 'UTC');
