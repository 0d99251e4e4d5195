import { instantOf } from '@/lib/time/instants';
import { readWallClock, zonedWallTimesToUtc, type Zone } from '@/lib/time/zoneTime';

import type { NativeChart } from '../chart';
import type { Treatment } from '../treatments';
import type { Vital } from '../vitals';

import { isAhead } from './closeOut';

const HOUR_MS = 60 * 60 * 1000;

/** What tells when a patient was cared for. */
export interface ToldCare {
  chart: Pick<NativeChart, 'intakeTime' | 'createdAt'> | null;
  /** The newest first. */
  vitals: Pick<Vital, 'recordedAt'>[];
  /** The newest first. */
  treatments: Pick<Treatment, 'performedAt'>[];
}

/** The times in a chart. `begun` is when it reached the server, and stands in for an intake time that an old chart lacks. */
function timesIn({ chart, vitals, treatments }: ToldCare) {
  const begun = instantOf(chart?.createdAt);
  const intake = instantOf(chart?.intakeTime) || begun;
  const last = Math.max(intake, instantOf(vitals[0]?.recordedAt), instantOf(treatments[0]?.performedAt));
  return { begun, intake, last };
}

/**
 * New vitals, treatments and pending transports are now. In a late chart, which was begun six hours or more after the
 * intake, they start at the last time that it tells, until it tells of something since it was begun.
 */
export function timeOfNewCare(told: ToldCare, now: number): string {
  const { begun, intake, last } = timesIn(told);
  const isLate = begun - intake >= 6 * HOUR_MS;
  return new Date(isLate && last < begun ? last : now).toISOString();
}

/**
 * A disposition starts like new care, unless the chart has told of nothing for half a day: then at the last time that it
 * tells.
 */
export function timeOfNewDisposition(told: ToldCare, now: number): string {
  const { last } = timesIn(told);
  return now - last >= 12 * HOUR_MS ? new Date(last).toISOString() : timeOfNewCare(told, now);
}

/**
 * A picked time keeps its day if it then lies between the intake and now, give or take an hour. Otherwise it is on that day,
 * the one before or the one after, whichever comes nearest.
 */
export const pickedMoment = (picked: Date, zone: Zone, told: ToldCare, now: number) =>
  momentBetween(timesIn(told).intake, now, picked, zone);

/**
 * As `pickedMoment`, for a disposition. Whoever stayed the night has left after their last care, and others may have left
 * before it was entered. If that gives two days, both moments are returned, and only the user knows which is meant. They are
 * whole minutes: so the server knows that the time was picked, and isn't that of a clock that is ahead.
 */
export function pickedDisposition(picked: Date, zone: Zone, told: ToldCare, now: number): string[] {
  const { intake, last } = timesIn(told);
  const minute = new Date(new Date(picked).setSeconds(0, 0));
  const sinceIntake = momentBetween(intake, now, minute, zone);
  const sinceLast = momentBetween(last, now, minute, zone);
  const isSameDay = readWallClock(sinceIntake, zone).day === readWallClock(sinceLast, zone).day;
  return isSameDay ? [sinceLast] : [sinceIntake, sinceLast];
}

function momentBetween(first: number, now: number, picked: Date, zone: Zone): string {
  const distance = (at: Date) => Math.max(first - at.getTime(), at.getTime() - now, 0);
  const nearest = (moments: Date[]) =>
    moments.reduce((one, later) => (distance(later) <= distance(one) ? later : one));
  function onDay(shift: number): Date {
    const day = new Date(picked);
    day.setDate(day.getDate() + shift);
    // A time that comes twice, as the clocks go back, is the later one unless that is still ahead.
    return nearest(zonedWallTimesToUtc(day, zone));
  }
  const sameDay = onDay(0);
  const isFitting = distance(sameDay) <= HOUR_MS;
  return (isFitting ? sameDay : nearest([onDay(-1), sameDay, onDay(1)])).toISOString();
}

/** Whether the patient was cared for after they had left, and so has come back. */
export const hasComeBack = ({ vitals, treatments }: ToldCare, leftAt: string | null) =>
  [vitals[0]?.recordedAt, treatments[0]?.performedAt].some((at) => at && isAhead(at, instantOf(leftAt)));

/** Vitals and treatments are never later than now. */
export const notAhead = (moment: string, now: number) =>
  new Date(Math.min(Date.parse(moment), now)).toISOString();

/** From half a day after the intake, vitals and treatments also ask for their day. */
export const asksForDay = (told: ToldCare, now: number) => now - timesIn(told).intake >= 12 * HOUR_MS;

/** From two hours after the intake, a refusal asks for its date and time, as other dispositions always do. */
export const asksForTimeOfRefusal = (told: ToldCare, now: number) =>
  now - timesIn(told).intake >= 2 * HOUR_MS;
