import { zonedWallTimesToUtc, zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

import type { NativeChart } from '../chart';
import type { Treatment } from '../treatments';
import type { Vital } from '../vitals';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const HALF_A_DAY_MS = 12 * HOUR_MS;
const minuteOf = (at: number) => Math.floor(at / MINUTE_MS);
const hoursBetween = (start: string, end: string) => (Date.parse(end) - Date.parse(start)) / HOUR_MS;

/** The times in a chart that tell when its patient was here. */
export interface ToldCare {
  chart: Pick<NativeChart, 'intakeTime' | 'createdAt'> | null;
  /** The newest first. */
  vitals: Pick<Vital, 'recordedAt'>[];
  /** The newest first. */
  treatments: Pick<Treatment, 'performedAt'>[];
}

function lastTold({ chart, vitals, treatments }: ToldCare): string | undefined {
  return [chart?.intakeTime, vitals[0]?.recordedAt, treatments[0]?.performedAt]
    .filter((time) => typeof time === 'string')
    .sort((one, other) => Date.parse(other) - Date.parse(one))[0];
}

/**
 * The time that a form suggests for new vitals, a treatment or a disposition: now, or in a late chart the last time that it
 * holds. A chart is late if it was begun six hours after the intake, or if that last time is half a day ago.
 */
export function usualMoment(told: ToldCare, now: string): string {
  const { intakeTime, createdAt } = told.chart ?? {};
  const last = lastTold(told) ?? now;
  const isLate = hoursBetween(intakeTime ?? '', createdAt ?? '') >= 6 || hoursBetween(last, now) >= 12;
  return isLate ? last : now;
}

/**
 * The moment that somebody means by a picked time of day. Around midnight, the picked day is easily wrong. It is then the
 * day before or after if only that lies in the patient's stay, or the day after if the picked one lies long before the
 * intake. The stay ends now, or half a day after the last time in the chart. A time that comes twice, as clocks go back, is
 * the later one, unless that is still ahead.
 */
export function momentOfCare(picked: Date, zone: Zone, told: ToldCare, now: number): string {
  const intake = Date.parse(told.chart?.intakeTime ?? '');
  const end = Math.min(now, Date.parse(lastTold(told) ?? '') + HALF_A_DAY_MS);
  function onDay(shift: number): Date {
    const day = new Date(picked);
    day.setDate(day.getDate() + shift);
    const moments = zonedWallTimesToUtc(day, zone);
    return moments.findLast((at) => minuteOf(at.getTime()) <= minuteOf(now)) ?? moments[0]!;
  }
  function minutesFromStay(at: Date): number {
    const minute = minuteOf(at.getTime());
    return Math.max(minuteOf(intake) - minute, minute - minuteOf(end), 0);
  }
  const [sameDay, dayBefore, dayAfter] = [0, -1, 1].map(onDay) as [Date, Date, Date];
  if (!told.chart?.intakeTime) return sameDay.toISOString();
  const during = [sameDay, dayBefore, dayAfter].find((at) => minutesFromStay(at) === 0);
  const isAfter = minutesFromStay(dayAfter) < minutesFromStay(sameDay);
  return (during ?? (isAfter ? dayAfter : sameDay)).toISOString();
}

/** Like `momentOfCare`, for care that was already given. A time shortly ahead is now, half a day ahead was yesterday. */
export function momentDone(picked: Date, zone: Zone, told: ToldCare, now: number): string {
  const moment = momentOfCare(picked, zone, told, now);
  const ahead = Date.parse(moment) - now;
  if (ahead <= 0) return moment;
  if (ahead < HALF_A_DAY_MS) return new Date(now).toISOString();
  const dayBefore = new Date(picked);
  dayBefore.setDate(dayBefore.getDate() - 1);
  return zonedWallTimeToUtc(dayBefore, zone).toISOString();
}
