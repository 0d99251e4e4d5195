import { formatDay } from '@/lib/time/days';
import { dateKeyInTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import { needsSomebody } from '../scheduling/shifts/shiftStatus';

// An event is planned in days of its own zone. A day is a text such as "2026-07-04", which sorts as days do.

type Instant = string | null | undefined;

interface DatedShift {
  startDate: string;
  isOpen: boolean;
  isProviderGone?: boolean;
}

export interface EventDay {
  date: string;
  /** How many shifts begin on this day. */
  shiftCount: number;
  openCount: number;
  /** Whether the day lies before the event's first day or after its last. */
  isOutsideRange: boolean;
}

export interface EventRange {
  startKey?: string;
  endKey?: string;
}

/** The day of an instant in this zone. Empty if it isn't a valid time. */
export function dayKeyFromIso(instant: Instant, zone: Zone): string {
  return instant && !Number.isNaN(Date.parse(instant)) ? dateKeyInTz(instant, zone) : '';
}

/**
 * Like `dayKeyFromIso`, for many instants of which most are the same. Each is looked up only once, since a calendar takes
 * its time.
 */
export function dayReader(zone: Zone): (instant: Instant) => string {
  const known = new Map<Instant, string>();
  return (instant) => {
    let day = known.get(instant);
    if (day === undefined) known.set(instant, (day = dayKeyFromIso(instant, zone)));
    return day;
  };
}

export function todayKeyInTz(zone: Zone): string {
  return dateKeyInTz(new Date(), zone);
}

export function addDayKey(day: string, days: number): string {
  const date = dateForKey(day);
  date.setUTCDate(date.getUTCDate() + days);
  return date.toISOString().slice(0, 10);
}

/** Noon in UTC on this day. */
export function dateForKey(day: string): Date {
  return new Date(`${day}T12:00:00.000Z`);
}

/** SAT · JUL 4 */
export function formatDayHeaderLabel(day: string): string {
  const [weekday = '', date = ''] = formatDay(dateForKey(day), 'Mon, Jan 5', 'UTC').split(', ');
  return `${weekday} · ${date}`.toUpperCase();
}

export function eventRangeKeys(start: Instant, end: Instant, zone: Zone): EventRange {
  return {
    startKey: dayKeyFromIso(start, zone) || undefined,
    endKey: dayKeyFromIso(end, zone) || undefined,
  };
}

export function isDayOutsideEventRange(day: string, { startKey, endKey }: EventRange): boolean {
  return Boolean((startKey && day < startKey) || (endKey && day > endKey));
}

/** The days on which an event's shifts begin, in order. Without shifts it is the event's first day. */
export function buildEventDays(
  shifts: readonly DatedShift[],
  start: Instant,
  end: Instant,
  zone: Zone,
): string[] {
  const dayOf = dayReader(zone);
  const days = new Set(shifts.map(({ startDate }) => dayOf(startDate)).filter(Boolean));
  if (days.size > 0) return [...days].sort();
  const only = dayOf(start) || dayOf(end);
  return only ? [only] : [];
}

export function computeDayMeta(
  days: readonly string[],
  shifts: readonly DatedShift[],
  zone: Zone,
  start: Instant,
  end: Instant,
): EventDay[] {
  const range = eventRangeKeys(start, end, zone);
  const meta = new Map(
    days.map((date) => [
      date,
      { date, shiftCount: 0, openCount: 0, isOutsideRange: isDayOutsideEventRange(date, range) },
    ]),
  );
  const dayOf = dayReader(zone);
  for (const shift of shifts) {
    const day = meta.get(dayOf(shift.startDate));
    if (!day) continue;
    day.shiftCount += 1;
    if (needsSomebody(shift)) day.openCount += 1;
  }
  return [...meta.values()];
}

/** The requested day, or today, or the event's first day: the first of these that the event has. */
export function pickInitialDate(
  requested: string | null | undefined,
  today: string,
  days: readonly string[],
): string {
  if (requested && days.includes(requested)) return requested;
  return days.includes(today) ? today : (days[0] ?? today);
}

/** By day, the groups that begin on it, the earliest first. */
export function bucketApprovalGroupsByDay<Group extends { startDate: string }>(
  groups: readonly Group[],
  zone: Zone,
): Map<string, Group[]> {
  const dayOf = dayReader(zone);
  const days = new Map<string, Group[]>();
  for (const group of groups) {
    const day = dayOf(group.startDate);
    if (day) days.set(day, [...(days.get(day) ?? []), group]);
  }
  for (const some of days.values())
    some.sort((one, other) => Date.parse(one.startDate) - Date.parse(other.startDate));
  return days;
}

/** The shifts that begin on no day of an event with these limits. */
export function findStrandedShifts<Shift extends { startDate: string }>(
  shifts: readonly Shift[],
  start: Instant,
  end: Instant,
  zone: Zone,
): Shift[] {
  const range = eventRangeKeys(start, end, zone);
  const dayOf = dayReader(zone);
  return shifts.filter(({ startDate }) => {
    const day = dayOf(startDate);
    return day !== '' && isDayOutsideEventRange(day, range);
  });
}
