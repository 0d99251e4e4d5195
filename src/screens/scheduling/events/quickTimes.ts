import { formatDayLocally } from '@/lib/time/days';
import { bumpEndDateIfNeeded } from '@/api/scheduling/events/eventDates';
import { serverNow } from '@/services/serverClock';

import type { EventDates } from '../eventFields/useEventDates';

const HOUR_MS = 60 * 60 * 1000;

/** The next quarter of an hour. A time within the first minute of a quarter is rounded down to it. */
export function roundUpTo15(time: Date): Date {
  const quarter = Math.ceil(time.getMinutes() / 15) * 15;
  return new Date(time.getFullYear(), time.getMonth(), time.getDate(), time.getHours(), quarter);
}

/** From the next quarter of an hour, for an hour. */
export function nextHour(): EventDates {
  const start = roundUpTo15(new Date(serverNow()));
  const end = new Date(start.getTime() + HOUR_MS);
  return { startDate: start, startTime: start, endDate: end, endTime: end };
}

/** The day on which the event ends after its start has moved to another day. The end is never before the start. */
export function endDayFrom(startDate: Date, { startTime, endDate, endTime }: EventDates): Date {
  return bumpEndDateIfNeeded(startDate, startTime, endDate < startDate ? startDate : endDate, endTime);
}

/** Sat, Jul 4 in this year, and else Jul 4, 2031, in the phone's language. */
export function formatDay(day: Date): string {
  const isThisYear = day.getFullYear() === new Date().getFullYear();
  return formatDayLocally(day, isThisYear ? 'Mon, Jan 5' : 'Jan 5, 2026');
}
