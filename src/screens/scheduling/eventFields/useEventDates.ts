import { useState } from 'react';

import { bumpEndDateIfNeeded, combineDateAndTime } from '@/api/scheduling/events/eventDates';
import { zonedWallTimeToUtc, type Zone } from '@/lib/time/zoneTime';

/** What the clocks and calendars of the event's place show. Of the days only the date counts, of the times only the time. */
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
    /** For a draft. The times with which a form begins aren't part of it: they may have passed when somebody goes on. */
    chosen: dates === initial ? undefined : dates,
    restore: (kept?: EventDates) => setDates(kept ? revived(kept) : initial),
    /** For what somebody has picked. */
    pick: (name: keyof EventDates, picked: Date) => setDates((before) => afterPick(before, name, picked)),
    /** For what is known from elsewhere: it stays as it is given. */
    lay: (known: Partial<EventDates>) => setDates((before) => ({ ...before, ...known })),
  };
}

/** What a draft on the phone tells as texts. */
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

/** The moments at which the zone's clocks show these. Without a zone the phone's clocks count. */
export function instantsOf({ startDate, startTime, endDate, endTime }: EventDates, zone: Zone) {
  const toInstant = (date: Date, time: Date) =>
    zonedWallTimeToUtc(combineDateAndTime(date, time), zone).toISOString();
  return { startDate: toInstant(startDate, startTime), endDate: toInstant(endDate, endTime) };
}
