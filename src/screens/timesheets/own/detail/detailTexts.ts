import type { Timesheet } from '@/api/timesheets/timesheet';
import { formatDay } from '@/lib/time/days';
import { formatTime24 } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

/** The notes without the remarks in brackets that the review has added. */
export function withoutMarks(notes = ''): string {
  return notes.replace(/\[(?:Rejected|Resubmitted)\b[^\]]*\]/g, '').trim();
}

/** Saturday, June 14, 2025 */
export function formatLongDate(moment: string | null, zone: Zone): string {
  return moment ? formatDay(moment, 'Monday, January 5, 2026', zone) : '—';
}

function formatClock(moment: string | null, zone: Zone): string {
  return moment ? formatTime24(moment, zone) : '—';
}

/** When the provider really came and left, if this differs from the times that count. */
export function actualTimes(entry: Timesheet): string[] {
  const { timeStart, timeEnd, actualTimeStart, actualTimeEnd, eventTimeZone: zone } = entry;
  const line = (label: string, actual: string | null, counted: string | null) =>
    actual && formatClock(actual, zone) !== formatClock(counted, zone)
      ? [`${label}: ${formatClock(actual, zone)}`]
      : [];
  return [...line('Actual in', actualTimeStart, timeStart), ...line('Actual out', actualTimeEnd, timeEnd)];
}
