import { zonedWallTimesToUtc, zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

import type { NativeChart } from '../chart';
import type { Treatment } from '../treatments';
import type { Vital } from '../vitals';

const MINUTE_MS = 60_000;
const HOUR_MS = 60 * MINUTE_MS;
const HALF_A_DAY_MS = 12 * HOUR_MS;
const minuteOf = (at: number) => Math.floor(at / MINUTE_MS);
const hoursBetween = (start: string, end: string) => (Date.parse(end) - Date.parse(start)) / HOUR_MS;

/** What a chart tells of when its patient was here. */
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
 * When new vitals, a treatment or a disposition happened, until somebody picks a time: now, or in a late chart the last
 * thing told of the patient. A chart is late if it was begun six hours after the intake, or if that last thing is half a day
 * old.
 */
export function usualMoment(told: ToldCare, now: string): string {
  const { intakeTime, createdAt } = told.chart ?? {};
  const last = lastTold(told) ?? now;
  const isLate = hoursBetween(intakeTime ?? '', createdAt ?? '') >= 6 || hoursBetween(last, now) >= 12;
  return isLate ? last : now;
}

/**
 * The moment that a picked time of day means. Around midnight its day is easily the wrong one: it is then the day before
 * or after if only that lies in the patient's stay, or the day after if the other lies long before the intake. A stay ends
 * now, or half a day after the last thing told of the patient. Of a time that came twice, as the clocks went back, it is the
 * last.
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

/** For what has been done already: never later than now. Two minutes ahead is now, and half a day ahead was yesterday. */
export function momentDone(picked: Date, zone: Zone, told: ToldCare, now: number): string {
  const moment = momentOfCare(picked, zone, told, now);
  const ahead = Date.parse(moment) - now;
  if (ahead <= 0) return moment;
  if (ahead < HALF_A_DAY_MS) return new Date(now).toISOString();
  const dayBefore = new Date(picked);
  dayBefore.setDate(dayBefore.getDate() - 1);
  return zonedWallTimeToUtc(dayBefore, zone).toISOString();
}
