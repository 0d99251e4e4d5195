/*
 * Puts the age of a timestamp into words, rounding each unit from the smaller one: 90 seconds make
 * 2 minutes.
 */
import { countOf } from '@/lib/text/countOf';
import { formatDay } from '@/lib/time/days';

/** How long ago something was done, and after a month its day. */
export function formatRelative(time: string, now: number): string {
  const seconds = Math.round((now - Date.parse(time)) / 1000);
  // An unreadable time gives an empty text.
  if (Number.isNaN(seconds)) return '';
  const minutes = Math.round(seconds / 60);
  const hours = Math.round(minutes / 60);
  const days = Math.round(hours / 24);
  // Also catches times slightly in the future, whose seconds are negative.
  if (seconds < 60) return 'just now';
  if (minutes < 60) return ago(minutes, 'min');
  if (hours < 24) return ago(hours, 'hr');
  return days < 30 ? ago(days, 'day') : formatDay(time, 'Jan 5, 2026');
}

const ago = (count: number, unit: string) => `${countOf(count, unit)} ago`;
