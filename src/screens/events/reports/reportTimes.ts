/*
 * Turns instants into the texts that the schedule screens show, from single times up to whole
 * periods. The smaller formatters build the larger ones: formatAbsolute and formatRel add a day to
 * formatTime12, and describe joins two absolute times. Only the event's date range takes a zone
 * from its caller.
 */
import type { ProgressReportSchedule } from '@/api/events/reportSchedules';
import { formatDayLocally } from '@/lib/time/days';
import { lastMomentOf } from '@/lib/time/eventTime';
import { sameCalendarDayInTz } from '@/lib/time/time24';
import { formatInTz, shortZoneNameAt, type Zone } from '@/lib/time/zoneTime';

// Report times are written in the phone's language, and in its time zone unless another is given.

type Instant = string | Date;

/**
 * The zone's name is looked up for the present moment, so it can differ from the name in force at
 * a listed time across a clock change.
 */
export const clocksNote = () => `Times shown in this phone's time zone (${shortZoneNameAt(new Date())}).`;

/** 3:05 PM */
export const formatTime12 = (time: Instant) =>
  formatInTz(new Date(time), null, { hour: 'numeric', minute: '2-digit' }, 'phone');

/** Wed, Mar 4, 2026 */
export const formatDate = (time: Instant) => formatDayLocally(time, 'Mon, Jan 5, 2026');

/** Mar 4, 3:05 PM */
export const formatAbsolute = (time: Instant) => `${formatDayLocally(time, 'Jan 5')}, ${formatTime12(time)}`;

/** today 3:05 PM; Wed, Mar 4 3:05 PM */
export function formatRel(time: Instant, now = new Date()): string {
  // "Today" is a matter of the calendar day, not of 24 hours: at 23:00, a time two hours later is
  // already written with its date.
  const day = sameCalendarDayInTz(time, now) ? 'today' : formatDayLocally(time, 'Mon, Jan 5');
  return `${day} ${formatTime12(time)}`;
}

type Period = Pick<ProgressReportSchedule, 'period_start_at' | 'period_end_at'>;

export const describe = ({ period_start_at, period_end_at }: Period) =>
  `${formatAbsolute(period_start_at)} → ${formatAbsolute(period_end_at)}`;

/** Mar 4, 2026; Mar 4 – Mar 6, 2026; Dec 30, 2025 – Jan 2, 2026 */
export function formatEventDateRange(start: string | null, end: string | null, zone: Zone): string {
  // Without a readable start there is no range, even if an end is given. A missing end makes it a
  // single day.
  if (!isTime(start)) return '';
  const last = isTime(end) ? lastMomentOf(start, end) : start;
  if (sameCalendarDayInTz(start, last, zone)) return formatDayLocally(start, 'Jan 5, 2026', zone);
  // The years are compared in the given zone, because they can differ from those in UTC: 02:00 UTC
  // on January 1, 2026 is still 2025 in New York. In a shared year, just the last date carries it.
  const isOneYear = formatInTz(new Date(start), zone, YEAR) === formatInTz(new Date(last), zone, YEAR);
  return `${formatDayLocally(start, isOneYear ? 'Jan 5' : 'Jan 5, 2026', zone)} – ${formatDayLocally(last, 'Jan 5, 2026', zone)}`;
}

const YEAR = { year: 'numeric' } as const;

/**
 * Null takes the same path as unreadable text: both parse to NaN and count as no time.
 */
const isTime = (text: string | null): text is string => !Number.isNaN(Date.parse(text ?? ''));
