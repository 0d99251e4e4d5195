/** A moment: as a date, as ISO 8601 text, or in milliseconds since 1970. */
export type TimeValue = Date | string | number;

/** A name such as America/New_York. Without one, the device's own zone counts. */
export type Zone = string | null | undefined;

/** What the clocks and calendars of a zone show. The month counts from 1. */
export interface WallClock {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
  second: number;
}

/** English, or what the phone speaks. */
export type Language = 'en-US' | 'phone';

const HOUR_MS = 60 * 60 * 1000;
const DAY_MS = 24 * HOUR_MS;

const CLOCK_FIELDS: Intl.DateTimeFormatOptions = {
  year: 'numeric',
  month: '2-digit',
  day: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
  second: '2-digit',
  hourCycle: 'h23',
};

/**
 * The instant at which the zone's clocks show what the given value shows on the device. Of a time that comes twice when the
 * clocks go back it is the first; one that is skipped when they go forward moves on by as much.
 */
export const zonedWallTimeToUtc = (wallTime: Date, zone?: string | null): Date =>
  zonedWallTimesToUtc(wallTime, zone)[0]!;

/** As `zonedWallTimeToUtc`, but gives both instants of a time that comes twice. */
export function zonedWallTimesToUtc(wallTime: Date, zone?: string | null): Date[] {
  const wanted = asUtc(readWallClock(wallTime));
  // A change of the clocks lies between the day before and the day after, if there is one.
  const before = wanted - offsetAt(wanted - DAY_MS, zone);
  const after = wanted - offsetAt(wanted + DAY_MS, zone);
  const fitting = [...new Set([before, after])].filter((instant) => shows(instant, wanted, zone));
  return (fitting.length > 0 ? fitting : [before]).map((instant) => new Date(instant));
}

/** A value that shows on the device what the zone's clocks show at the instant. */
export function utcToZonedWallTime(instant: Date, zone?: string | null): Date {
  const { year, month, day, hour, minute, second } = readWallClock(instant, zone);
  return new Date(year, month - 1, day, hour, minute, second);
}

export function formatInTz(
  value: Date | number,
  zone: Zone,
  fields: Intl.DateTimeFormatOptions,
  language: Language = 'en-US',
): string {
  return formatterFor(zone || undefined, fields, language).format(value);
}

/** The zone's short name at a time, or now: EST in winter and EDT in summer. */
export function shortTzLabel(zone?: Zone, at: TimeValue | null = null): string {
  if (!zone) return '';
  try {
    return shortZoneNameAt(at ?? new Date(), zone) || zone;
  } catch {
    return zone;
  }
}

export function shortZoneNameAt(value: TimeValue, zone?: Zone): string {
  const parts = formatterFor(zone || undefined, { timeZoneName: 'short' }).formatToParts(toDate(value));
  return parts.find(({ type }) => type === 'timeZoneName')?.value ?? '';
}

/** The zone's short name if its clocks differ from the phone's, and otherwise nothing. "Local" if the zone isn't known. */
export function foreignZoneNameAt(value: TimeValue, zone: Zone): string {
  if (!zone) return 'Local';
  const instant = toDate(value).getTime();
  return offsetAt(instant, zone) !== offsetAt(instant) ? shortZoneNameAt(value, zone) : '';
}

export function readWallClock(value: TimeValue, zone?: string | null): WallClock {
  const date = toDate(value);
  if (zone === undefined || zone === null) {
    return {
      year: date.getFullYear(),
      month: date.getMonth() + 1,
      day: date.getDate(),
      hour: date.getHours(),
      minute: date.getMinutes(),
      second: date.getSeconds(),
    };
  }
  const clock: WallClock = { year: 0, month: 0, day: 0, hour: 0, minute: 0, second: 0 };
  for (const { type, value: text } of formatterFor(zone, CLOCK_FIELDS).formatToParts(date)) {
    if (type in clock) clock[type as keyof WallClock] = Number(text) || 0;
  }
  // Some phones write midnight as 24.
  return { ...clock, hour: clock.hour % 24 };
}

function toDate(value: TimeValue): Date {
  const date = new Date(value);
  if (Number.isNaN(date.getTime())) throw new RangeError(`Not a time: ${value}`);
  return date;
}

/** The instant at which UTC shows these fields. */
function asUtc({ year, month, day, hour, minute, second }: WallClock): number {
  return Date.UTC(year, month - 1, day, hour, minute, second);
}

function offsetAt(instant: number, zone?: string | null): number {
  return asUtc(readWallClock(instant, zone)) - instant;
}

const changing = new Map<string, boolean>();

/** Whether the zone's clocks change on this day, or an hour before or after it. Long lists ask for each of their times. */
export function clocksChangeAround(instant: number, zone: Zone): boolean {
  const start = Math.floor(instant / DAY_MS) * DAY_MS;
  const key = `${zone} ${start}`;
  const change =
    changing.get(key) ?? offsetAt(start - HOUR_MS, zone) !== offsetAt(start + DAY_MS + HOUR_MS, zone);
  // Answers for the phone's own zone aren't kept: the phone may travel to another.
  if (zone) changing.set(key, change);
  return change;
}

function shows(instant: number, wanted: number, zone?: string | null): boolean {
  return instant + offsetAt(instant, zone) === wanted;
}

const formatters = new Map<string, Intl.DateTimeFormat>();

/** Formatters take a phone milliseconds to make, so each is made once and kept. */
function formatterFor(
  zone: string | undefined,
  fields: Intl.DateTimeFormatOptions,
  language: Language = 'en-US',
): Intl.DateTimeFormat {
  // A formatter for the device's own zone stays in the zone where it was made, but the phone may travel.
  const place = zone ?? new Date().getTimezoneOffset();
  const key = `${language} ${place} ${JSON.stringify(fields)}`;
  let formatter = formatters.get(key);
  if (!formatter) {
    formatter = new Intl.DateTimeFormat(language === 'phone' ? undefined : language, {
      ...fields,
      timeZone: zone,
    });
    formatters.set(key, formatter);
  }
  return formatter;
}
