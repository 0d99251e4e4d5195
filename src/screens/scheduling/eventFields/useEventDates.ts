import { useState } from 'react';

import { bumpEndDateIfNeeded, combineDateAndTime } from '@/api/scheduling/events/eventDates';
import { zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

/** When an event or a shift starts and ends. Of the days only the date counts, and of the times only the time. */
export interface EventDates {
  startDate: Date;
  startTime: Date;
  endDate: Date;
  endTime: Date;
}

/** The days and times that a form is filled with. An end that is picked at or before the start moves to the next day. */
export function useEventDates(first: () => EventDates) {
  const [initial] = useState(first);
  const [dates, setDates] = useState(initial);
  return {
    dates,
    /** What a draft keeps. The form's first times are left out, since they may have passed by the next visit. */
    chosen: dates === initial ? undefined : dates,
    restore: (kept?: EventDates) => setDates(kept ? revived(kept) : initial),
    /** Sets a day or time that the user has picked. */
    pick: (name: keyof EventDates, picked: Date) => setDates((before) => afterPick(before, name, picked)),
    /** Sets days and times exactly as given. */
    lay: (known: Partial<EventDates>) => setDates((before) => ({ ...before, ...known })),
  };
}

/** Turns a draft's dates, which the phone stores as texts, into dates again. */
export function revived<Values extends Partial<EventDates>>(kept: Values): Values {
  const dates = DATES.flatMap((name) => (kept[name] ? [[name, new Date(kept[name])]] : []));
  return { ...kept, ...Object.fromEntries(dates) };
}

const DATES = ['startDate', 'startTime', 'endDate', 'endTime'] as const;

export function afterPick(before: EventDates, name: keyof EventDates, picked: Date): EventDates {
  const dates = { ...before, [name]: picked };
  if (name === 'startDate' || name === 'startTime') return dates;
  const { startDate, startTime, endDate, endTime } = dates;
  return { ...dates, endDate: bumpEndDateIfNeeded(startDate, startTime, endDate, endTime) };
}

/** The start and end as ISO texts. The days and times are read in this time zone, or without one in the phone's. */
export function instantsOf({ startDate, startTime, endDate, endTime }: EventDates, zone: Zone) {
  const toInstant = (date: Date, time: Date) =>
    zonedWallTimeToUtc(combineDateAndTime(date, time), zone).toISOString();
  return { startDate: toInstant(startDate, startTime), endDate: toInstant(endDate, endTime) };
}
