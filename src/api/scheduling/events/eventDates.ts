import { formatDay } from '@/lib/time/days';
import { shortZoneNameAt, zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';
import { formatBareTime24 } from '@/lib/time/time24';
import { addDays } from '@/lib/time/week';

// Dates and times in this file are what the clocks at the event show, whatever the phone's zone. `zonedWallTimeToUtc` makes
// instants of them.

/** The day of `date` at the time of `time`, without seconds. */
export function combineDateAndTime(date: Date, time: Date): Date {
  return new Date(date.getFullYear(), date.getMonth(), date.getDate(), time.getHours(), time.getMinutes());
}

/** An end that isn't after the start lies on the next day. */
export function bumpEndDateIfNeeded(startDate: Date, startTime: Date, endDate: Date, endTime: Date): Date {
  const isAfter = combineDateAndTime(endDate, endTime) > combineDateAndTime(startDate, startTime);
  return isAfter ? endDate : addDays(endDate, 1);
}

/** What a client has booked, as the texts of the request say it. */
export interface BookedTime {
  date?: string | null;
  startTime?: string | null;
  endTime?: string | null;
}

const CLOCK = /^(\d{1,2}):(\d{2})(?::(\d{2}))?(?:\s*([ap]m))?$/i;
const ISO = /^\d{4}-\d{2}-\d{2}(T\d{2}:\d{2}(:\d{2}(\.\d+)?)?(Z|[+-]\d{2}:?\d{2})?)?$/i;

/** Reads texts such as "19:00", "7:05 pm" or a whole date-time. */
export function parseSuggestionTime(text: string, dateText?: string | null): Date | null {
  const trimmed = text.trim();
  if (!trimmed) return null;
  const clock = CLOCK.exec(trimmed);
  if (clock) return readClock(clock, datePrefix(dateText));
  return readIso(trimmed) ?? readIso(`${datePrefix(dateText)}T${trimmed}`);
}

function readClock([, hours, minutes, seconds = '0', half]: RegExpExecArray, day: string): Date | null {
  let hour = Number(hours);
  const [minute, second] = [Number(minutes), Number(seconds)];
  if (half) {
    if (hour < 1 || hour > 12) return null;
    hour = (hour % 12) + (half.toLowerCase() === 'pm' ? 12 : 0);
  }
  const isEndOfDay = hour === 24 && minute === 0 && second === 0;
  if ((hour > 23 && !isEndOfDay) || minute > 59 || second > 59) return null;
  const [year, month, date] = day.split('-').map(Number) as [number, number, number];
  return new Date(year, month - 1, date, hour, minute, second);
}

function readIso(text: string): Date | null {
  const date = ISO.test(text) ? new Date(text) : null;
  return date && !Number.isNaN(date.getTime()) ? date : null;
}

/** The text's day in UTC, or today if the text has none. */
function datePrefix(text?: string | null): string {
  return (readIso(text?.trim() ?? '') ?? new Date()).toISOString().slice(0, 10);
}

export function parseSuggestionDate(dateText: string): Date | null {
  return readIso(dateText.trim()) && parseSuggestionTime('00:00', dateText);
}

/** A booking that ends no later than it begins runs into the next day. */
export function parseSuggestionRange({ date, startTime, endTime }: BookedTime): {
  start: Date | null;
  end: Date | null;
} {
  if (!date) return { start: null, end: null };
  const start = parseSuggestionTime(startTime ?? '', date);
  const end = parseSuggestionTime(endTime ?? '', date);
  return { start, end: start && end && end <= start ? addDays(end, 1) : end };
}

/** Such as "Sun, Jun 1, 2025 • 19:00 – 03:00 EDT"; the day alone where a time is missing. */
export function formatSuggestionTimeLabel(booked: BookedTime, zone?: Zone): string | null {
  if (!booked.date || !(booked.startTime || booked.endTime)) return null;
  const { start, end } = parseSuggestionRange(booked);
  const anchor = start ?? end ?? parseSuggestionDate(booked.date);
  if (!anchor) return null;
  const day = formatDay(anchor, 'Mon, Jan 5, 2026');
  if (!start || !end) return day;
  const clocks = zone && shortZoneNameAt(zonedWallTimeToUtc(start, zone), zone);
  return [`${day} • ${formatPickedRange(start, end)}`, clocks].filter(Boolean).join(' ');
}

/** 14:05 – 16:30, without a time zone: picked times have none yet. */
export const formatPickedRange = (start: Date, end: Date): string =>
  `${formatBareTime24(start)} – ${formatBareTime24(end)}`;
