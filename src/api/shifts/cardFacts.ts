import { formatDateShort, formatTime24, roundIsoToQuarterHour } from '@/lib/time/time24';
import { foreignZoneNameAt } from '@/lib/time/zoneTime';
import { serverTime } from '@/services/serverClock';

import { getShiftPhase } from './phase';
import type { Shift } from './shift';
import { formatETA } from './travel';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const DAY_MS = 24 * HOUR_MS;

/** What a card says first about a shift. */
export type ShiftState = Shift['status'] | 'missed_check_in' | 'late' | 'upcoming';

type CardShift = Pick<
  Shift,
  | 'status'
  | 'startDate'
  | 'endDate'
  | 'isUpcoming'
  | 'clockInTime'
  | 'clockOutTime'
  | 'enrouteTime'
  | 'eta'
  | 'etaMinutes'
  | 'timeZone'
>;

export function getShiftState(shift: CardShift, now = serverTime()): ShiftState {
  if (getShiftPhase(shift, now) === 'missed_check_in') return 'missed_check_in';
  if (shift.status !== 'not_checked_in') return shift.status;
  if (minutesLate(shift, now) !== null) return 'late';
  return shift.isUpcoming ? 'upcoming' : 'not_checked_in';
}

/** Null for providers who have checked in, and before the start. */
export function minutesLate({ status, startDate }: CardShift, now = serverTime()): number | null {
  const late = now - Date.parse(startDate);
  const isThere = status === 'checked_in' || status === 'checked_out';
  return late > 0 && !isThere ? Math.floor(late / MINUTE_MS) : null;
}

/** "5h 12m left", "48 min left", or null once the end has come. */
export function timeLeft({ endDate }: Pick<Shift, 'endDate'>, now = serverTime()): string | null {
  const left = Date.parse(endDate) - now;
  if (!(left > 0)) return null;
  const minutes = Math.floor(left / MINUTE_MS);
  return minutes < 60 ? `${minutes} min left` : `${Math.floor(minutes / 60)}h ${minutes % 60}m left`;
}

/** "Starts in 2 hours", or null once it has begun. */
export function startsIn({ startDate }: Pick<Shift, 'startDate'>, now = serverTime()): string | null {
  const ahead = Date.parse(startDate) - now;
  if (!(ahead >= 0)) return null;
  const [unit, length] =
    ahead >= DAY_MS ? ['day', DAY_MS] : ahead >= HOUR_MS ? ['hour', HOUR_MS] : ['min', MINUTE_MS];
  const count = Math.floor(ahead / Number(length));
  return `Starts in ${count} ${unit}${count > 1 ? 's' : ''}`;
}

export interface CardTime {
  label: string;
  value: string;
  /** The day, with the time zone if the phone has another, or how long the provider's way still takes. */
  note: string;
}

/** When the shift begins, or when its provider set out, will arrive or clocked in. */
export function firstTimeOf(shift: CardShift): CardTime {
  const { status, startDate, clockInTime, enrouteTime, eta, etaMinutes, timeZone } = shift;
  const isOnTheWay = status === 'in_route';
  const note = isOnTheWay && etaMinutes ? `~${etaMinutes} min` : dayOf(startDate, timeZone);
  if (status === 'checked_in' && clockInTime) {
    return clocked('Clocked In', clockInTime, timeZone);
  }
  if (isOnTheWay && eta) return { label: 'ETA', value: formatETA(eta, timeZone), note };
  if (isOnTheWay && enrouteTime) return { label: 'En Route At', value: timeOf(enrouteTime, timeZone), note };
  return { label: 'Start', value: startDate ? timeOf(startDate, timeZone) : '--:--', note };
}

export function lastTimeOf({ status, endDate, clockOutTime, timeZone }: CardShift): CardTime {
  if (status === 'checked_out' && clockOutTime) return clocked('Clocked Out', clockOutTime, timeZone);
  return {
    label: 'End',
    value: endDate ? timeOf(endDate, timeZone) : '--:--',
    note: dayOf(endDate, timeZone),
  };
}

/** A clock time with its own day: around midnight, the schedule may have another. */
function clocked(label: string, instant: string, zone: string | null): CardTime {
  const rounded = roundIsoToQuarterHour(instant);
  return { label, value: timeOf(rounded, zone), note: dayOf(rounded, zone) };
}

function timeOf(instant: string, zone: string | null): string {
  return Number.isNaN(Date.parse(instant)) ? '' : formatTime24(instant, zone);
}

/** Sat, Jun 7, and where the phone's clock shows another time, Sat, Jun 7 · PDT */
function dayOf(instant: string, zone: string | null): string {
  if (Number.isNaN(Date.parse(instant))) return '';
  return [formatDateShort(instant, zone), foreignZoneNameAt(instant, zone)].filter(Boolean).join(' · ');
}
