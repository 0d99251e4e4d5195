import { zonedWallTimesToUtc, zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

const MINUTE_MS = 60_000;
const DAY_MS = 24 * 60 * MINUTE_MS;
const HALF_A_DAY_MS = DAY_MS / 2;
const minuteOf = (at: number) => Math.floor(at / MINUTE_MS);
const isChartedLate = (intake: number, now: number) => now - intake >= DAY_MS;

/**
 * When new care was given, until somebody picks a time: now. A patient who came a day ago is charted late, and then it is
 * their intake, or what else is known.
 */
export function usualMoment(intakeTime: string | null, now: string, ifLate = intakeTime): string {
  const isLate = intakeTime !== null && isChartedLate(Date.parse(intakeTime), Date.parse(now));
  return (isLate && ifLate) || now;
}

/**
 * The moment that a picked time of day means. Around midnight its day is easily the wrong one: it is then the day before
 * or after if only that lies between the patient's intake and now, or the day after if the other lies long before the
 * intake. Of a time that came twice, as the clocks went back, it is the last.
 */
export function momentOfCare(picked: Date, zone: Zone, intakeTime: string | null, now: number): string {
  function onDay(shift: number): Date {
    const day = new Date(picked);
    day.setDate(day.getDate() + shift);
    const moments = zonedWallTimesToUtc(day, zone);
    return moments.findLast((at) => minuteOf(at.getTime()) <= minuteOf(now)) ?? moments[0]!;
  }
  function minutesFromStay(at: Date): number {
    const minute = minuteOf(at.getTime());
    const intake = Date.parse(intakeTime!);
    // Charted days later, they have long left.
    const end = isChartedLate(intake, now) ? intake + HALF_A_DAY_MS : now;
    return Math.max(minuteOf(intake) - minute, minute - minuteOf(end), 0);
  }
  const [sameDay, dayBefore, dayAfter] = [0, -1, 1].map(onDay) as [Date, Date, Date];
  if (intakeTime === null) return sameDay.toISOString();
  const during = [sameDay, dayBefore, dayAfter].find((at) => minutesFromStay(at) === 0);
  const isAfter = minutesFromStay(dayAfter) < minutesFromStay(sameDay);
  return (during ?? (isAfter ? dayAfter : sameDay)).toISOString();
}

/** For what has been done already: never later than now. Two minutes ahead is now, and half a day ahead was yesterday. */
export function momentDone(picked: Date, zone: Zone, intakeTime: string | null, now: number): string {
  const moment = momentOfCare(picked, zone, intakeTime, now);
  const ahead = Date.parse(moment) - now;
  if (ahead <= 0) return moment;
  if (ahead < HALF_A_DAY_MS) return new Date(now).toISOString();
  const dayBefore = new Date(picked);
  dayBefore.setDate(dayBefore.getDate() - 1);
  return zonedWallTimeToUtc(dayBefore, zone).toISOString();
}
