import { zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

const MINUTE_MS = 60_000;
const minuteOf = (at: number) => Math.floor(at / MINUTE_MS);

/**
 * The moment that a picked time of day means. Around midnight its day is easily the wrong one: it is then the day before
 * or after if only that lies between the patient's intake and now.
 */
export function momentOfCare(picked: Date, zone: Zone, intakeTime: string | null, now: number): string {
  function onDay(shift: number): Date {
    const day = new Date(picked);
    day.setDate(day.getDate() + shift);
    return zonedWallTimeToUtc(day, zone);
  }
  const wasHere = (at: Date) =>
    intakeTime !== null &&
    minuteOf(at.getTime()) >= minuteOf(Date.parse(intakeTime)) &&
    minuteOf(at.getTime()) <= minuteOf(now);
  return ([0, -1, 1].map(onDay).find(wasHere) ?? onDay(0)).toISOString();
}
