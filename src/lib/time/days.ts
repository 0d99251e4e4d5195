import { formatInTz, type Language, type TimeValue, type Zone } from './zoneTime';

/** The ways to write a day, each named by an example. */
const FORMS = {
  Jan: { month: 'short' },
  'Jan 5': { month: 'short', day: 'numeric' },
  'Mon, Jan 5': { weekday: 'short', month: 'short', day: 'numeric' },
  'Jan 5, 2026': { month: 'short', day: 'numeric', year: 'numeric' },
  'Mon, Jan 5, 2026': { weekday: 'short', month: 'short', day: 'numeric', year: 'numeric' },
  'January 2026': { month: 'long', year: 'numeric' },
  'January 5, 2026': { month: 'long', day: 'numeric', year: 'numeric' },
  'Monday, January 5': { weekday: 'long', month: 'long', day: 'numeric' },
  'Monday, January 5, 2026': { weekday: 'long', month: 'long', day: 'numeric', year: 'numeric' },
  'Mon, 1/5/26': { weekday: 'short', month: 'numeric', day: 'numeric', year: '2-digit' },
  '01/05/26': { month: '2-digit', day: '2-digit', year: '2-digit' },
  '1/5/2026': { month: 'numeric', day: 'numeric', year: 'numeric' },
} satisfies Record<string, Intl.DateTimeFormatOptions>;

export type DayForm = keyof typeof FORMS;

/** A day in English: `formatDay(start, 'Mon, Jan 5', zone)`. Empty if the value is no time. */
export function formatDay(value: TimeValue, form: DayForm, zone?: Zone): string {
  return write(value, form, zone, 'en-US');
}

/** As `formatDay`, but in the phone's language and its usual order of day and month. */
export function formatDayLocally(value: TimeValue, form: DayForm, zone?: Zone): string {
  return write(value, form, zone, 'phone');
}

function write(value: TimeValue, form: DayForm, zone: Zone, language: Language): string {
  const date = new Date(value);
  return Number.isNaN(date.getTime()) ? '' : formatInTz(date, zone, FORMS[form], language);
}

/** A day of the calendar, such as "2026-01-05": the same one wherever the phone is. What is no day stays as it is. */
export function formatCalendarDay(day: string, form: DayForm): string {
  return formatDay(`${day.slice(0, 10)}T12:00:00Z`, form, 'UTC') || day;
}

/** Such as America/New_York. */
export function phoneZone(): string {
  return Intl.DateTimeFormat().resolvedOptions().timeZone;
}
