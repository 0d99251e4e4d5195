import {
  clocksChangeAround,
  readWallClock,
  shortZoneNameAt,
  type TimeValue,
  type WallClock,
  type Zone,
} from './zoneTime';

const HOUR_MS = 60 * 60 * 1000;
const QUARTER_HOUR_MS = HOUR_MS / 4;
const DAY_MS = 24 * HOUR_MS;
const WEEKDAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
export const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

type Moments = readonly (TimeValue | null | undefined)[];

/** Such as "14:05", but "01:30 EDT" in the hour that comes twice when the clocks go back. */
export function formatTime24(value: TimeValue, zone?: Zone): string {
  return nameIfTwice(formatBareTime24(value, zone), value, zone);
}

/** Such as "14:05", without the zone's name even in the hour that comes twice. */
export function formatBareTime24(value: TimeValue, zone?: Zone): string {
  return time(clockAt(value, zone));
}

/** Such as "14:05:09", but "01:30:09 EDT" in the hour that comes twice when the clocks go back. */
export function formatTimeWithSeconds24(value: TimeValue, zone?: Zone): string {
  return nameIfTwice(timeWithSeconds(clockAt(value, zone)), value, zone);
}

/** Such as "14:05 EST". */
export function formatTime24WithTz(value: TimeValue, zone?: Zone): string {
  return `${formatBareTime24(value, zone)} ${shortZoneNameAt(value, zone)}`;
}

/**
 * The day of an end that is 24 hours or more after the start, such as "Tue, Jan 6": its time alone would mislead. Empty for
 * an earlier end.
 */
export function dayOfLateEnd(start: TimeValue, end: TimeValue, zone?: Zone): string {
  return new Date(end).getTime() - new Date(start).getTime() >= DAY_MS ? formatDateShort(end, zone) : '';
}

/** The label above an end time, such as "End". For an end 24 hours or more after the start, "End · Tue, Jan 6". */
export function labelOfEnd(label: string, start: TimeValue, end: TimeValue, zone?: Zone): string {
  const day = dayOfLateEnd(start, end, zone);
  return day ? `${label} · ${day}` : label;
}

/**
 * Such as "14:05 – 16:30", for places where the time zone is clear. If the end is 24 hours or more after the start, "14:05 –
 * Tue, Jan 6, 16:30".
 */
export function formatTimeRange24(start: TimeValue, end: TimeValue, zone?: Zone, between?: string): string {
  return `${formatTime24(start, zone)}${upTo(start, end, zone, between)}${formatTime24(end, zone)}`;
}

/**
 * Such as "14:05 – 16:30 EST", by the device's clock if the time zone isn't known. If the end is 24 hours or more after the
 * start, "14:05 – Tue, Jan 6, 16:30 EST".
 */
export function formatClocks(moments: Moments, zone?: Zone, between?: string): string {
  const [start, end] = moments;
  return formatBareClocks(moments, zone, start && end ? upTo(start, end, zone, between) : between);
}

function upTo(start: TimeValue, end: TimeValue, zone: Zone, between = ' – '): string {
  const day = dayOfLateEnd(start, end, zone);
  return day ? ` – ${day}, ` : between;
}

/**
 * As `formatClocks`, but never with a day, for places that show the days already. In the night in which the clocks change,
 * "20:00 PDT – 04:00 PST".
 */
export function formatBareClocks(moments: Moments, zone?: Zone, between = ' – '): string {
  const [zoneName, ...others] = new Set(
    moments.flatMap((moment) => (moment ? shortZoneNameAt(moment, zone) : [])),
  );
  const format = others.length > 0 ? formatTime24WithTz : formatBareTime24;
  const clocks = moments.map((moment) => (moment ? format(moment, zone) : '—')).join(between);
  return zoneName && others.length === 0 ? `${clocks} ${zoneName}` : clocks;
}

/** Such as "Jan 5, 14:05", but "Nov 1, 01:30 EDT" in the hour that comes twice when the clocks go back. */
export function formatDateTime24(value: TimeValue, zone?: Zone): string {
  return `${monthDay(clockAt(value, zone))}, ${formatTime24(value, zone)}`;
}

/** Such as "Jan 5, 14:05 EST". */
export function formatDateTime24WithTz(value: TimeValue, zone?: Zone): string {
  return `${monthDay(clockAt(value, zone))}, ${formatTime24WithTz(value, zone)}`;
}

/** Such as "Mon, Jan 5, 14:05". */
export function formatDateTime24Full(value: TimeValue, zone?: Zone): string {
  const clock = clockAt(value, zone);
  return `${weekday(clock)}, ${monthDay(clock)}, ${formatTime24(value, zone)}`;
}

/** Such as "Mon, Jan 5". */
export function formatDateShort(value: TimeValue, zone?: Zone): string {
  const clock = clockAt(value, zone);
  return `${weekday(clock)}, ${monthDay(clock)}`;
}

/** Such as "1/5/2026, 14:05:09", but "11/1/2026, 01:30:09 EDT" in the hour that comes twice when the clocks go back. */
export function formatLogTimestamp24(value: TimeValue, zone?: Zone): string {
  return `${numericDay(clockAt(value, zone))}, ${formatTimeWithSeconds24(value, zone)}`;
}

/** Such as "1/5/2026, 14:05:09 EST". */
export function formatLogTimestamp24WithTz(value: TimeValue, zone?: Zone): string {
  const clock = clockAt(value, zone);
  return `${numericDay(clock)}, ${timeWithSeconds(clock)} ${shortZoneNameAt(value, zone)}`;
}

/** A day as "2026-01-05", so that days can be sorted and compared as texts. */
export function dateKeyInTz(value: TimeValue, zone?: Zone): string {
  const { year, month, day } = clockAt(value, zone);
  return `${String(year).padStart(4, '0')}-${pad2(month)}-${pad2(day)}`;
}

export function sameCalendarDayInTz(a: TimeValue, b: TimeValue, zone?: Zone): boolean {
  return dateKeyInTz(a, zone) === dateKeyInTz(b, zone);
}

/** A text that is no time comes back as it is. */
export function roundIsoToQuarterHour<Text extends string | null | undefined>(text: Text): Text | string {
  const instant = text ? Date.parse(text) : NaN;
  if (Number.isNaN(instant)) return text;
  return new Date(Math.round(instant / QUARTER_HOUR_MS) * QUARTER_HOUR_MS).toISOString();
}

/** Writes 5 as "05". */
export function pad2(count: number): string {
  return String(Math.max(0, Math.floor(count))).padStart(2, '0');
}

export function formatHourMinute24(hours: number, minutes = 0): string {
  return `${pad2(hours)}:${pad2(minutes)}`;
}

function nameIfTwice(shown: string, value: TimeValue, zone: Zone): string {
  const at = new Date(value).getTime();
  if (!clocksChangeAround(at, zone || undefined)) return shown;
  const comesTwice = [at - HOUR_MS, at + HOUR_MS].some(
    (other) => formatBareTime24(other, zone) === formatBareTime24(at, zone),
  );
  return comesTwice ? `${shown} ${shortZoneNameAt(value, zone)}` : shown;
}

function clockAt(value: TimeValue, zone: Zone): WallClock {
  return readWallClock(value, zone || undefined);
}

function time({ hour, minute }: WallClock): string {
  return formatHourMinute24(hour, minute);
}

function timeWithSeconds(clock: WallClock): string {
  return `${time(clock)}:${pad2(clock.second)}`;
}

function weekday({ year, month, day }: WallClock): string {
  return WEEKDAYS[new Date(Date.UTC(year, month - 1, day)).getUTCDay()]!;
}

function numericDay({ year, month, day }: WallClock): string {
  return `${month}/${day}/${year}`;
}

function monthDay({ month, day }: WallClock): string {
  return `${MONTHS[month - 1]} ${day}`;
}
