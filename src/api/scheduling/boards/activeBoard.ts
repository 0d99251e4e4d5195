import { formatDay } from '@/lib/time/days';
import { dateKeyInTz } from '@/lib/time/time24';
import type { Zone } from '@/lib/time/zoneTime';

import type { ActiveUpcomingSnapshot, AdminShift, EventChartCounts } from '../shifts/adminShifts';
import { needsSomebody } from '../shifts/shiftStatus';

export interface ActiveUpcomingEvent extends EventChartCounts {
  /** Unlike `eventId`, unique on the board: an event may be listed under several days. */
  key: string;
  dayKey: string;
  eventId: string;
  eventName: string;
  venueName: string;
  projectLabel: string | null;
  timeZone: Zone;
  shifts: AdminShift[];
  filled: number;
  open: number;
  checkedIn: number;
}

export interface ActiveUpcomingDay {
  /** The date at the event. */
  dayKey: string;
  label: string;
  events: ActiveUpcomingEvent[];
}

const NO_PATIENTS: EventChartCounts = { tpc: 0, cip: 0, htx: 0 };
const isCancelled = ({ status }: AdminShift) => status === 'Cancelled';
const startOf = ({ startDate }: AdminShift) => Date.parse(startDate);

/** The shifts by day and event, as schedulers look at them. The earliest come first. */
export function groupActiveUpcoming(
  { shifts, chartCounts }: ActiveUpcomingSnapshot,
  now: Date,
): ActiveUpcomingDay[] {
  const days = new Map<string, ActiveUpcomingDay>();
  const byStart = shifts.filter((shift) => startOf(shift) > 0).sort((a, b) => startOf(a) - startOf(b));
  for (const shift of byStart) {
    const { eventId, eventName, venueName, projectLabel, eventTimeZone: timeZone } = shift;
    const dayKey = dateKeyInTz(shift.startDate, timeZone);
    const day = days.get(dayKey) ?? {
      dayKey,
      label: dayGroupLabel(shift.startDate, timeZone, now),
      events: [],
    };
    days.set(dayKey, day);
    let event = day.events.find((other) => other.eventId === eventId);
    if (!event) {
      event = {
        key: `${dayKey} ${eventId}`,
        dayKey,
        eventId,
        eventName,
        venueName,
        projectLabel,
        timeZone,
        shifts: [],
        filled: 0,
        open: 0,
        checkedIn: 0,
        ...NO_PATIENTS,
        ...chartCounts[eventId],
      };
      day.events.push(event);
    }
    event.shifts.push(shift);
    if (needsSomebody(shift)) event.open++;
    else if (shift.providerId && !isCancelled(shift)) event.filled++;
    if (shift.clockInTime && !shift.clockOutTime && !shift.isProviderGone) event.checkedIn++;
  }
  return [...days.values()];
}

/** "Today · Tue, Mar 4". The phone's calendar tells which day is today. */
export function dayGroupLabel(start: string, zone: Zone, now: Date): string {
  const day = dateKeyInTz(start, zone);
  const tomorrow = new Date(now.getFullYear(), now.getMonth(), now.getDate() + 1);
  const word = day === dateKeyInTz(now) ? 'Today · ' : day === dateKeyInTz(tomorrow) ? 'Tomorrow · ' : '';
  return word + formatDay(start, 'Mon, Jan 5', zone);
}

/** Whether the shift should have begun, and hasn't. Open shifts don't count, but drafts do. */
export function isShiftLate(shift: AdminShift, now: number): boolean {
  const isOver = ['completed', 'checked_out', 'cancelled'].includes(shift.status.toLowerCase());
  return (
    !needsSomebody(shift) && !shift.clockInTime && !shift.clockOutTime && !isOver && startOf(shift) < now
  );
}

function isLive({ enrouteTime, clockInTime, clockOutTime, status }: AdminShift): boolean {
  return !clockOutTime && (Boolean(enrouteTime || clockInTime) || status.toLowerCase() === 'in_route');
}

/** Whether the event's shifts show before anybody opens them: today's, and where somebody is on the way or at work. */
export function isOpenAtFirst({ dayKey, shifts }: ActiveUpcomingEvent, now: Date): boolean {
  return dayKey === dateKeyInTz(now) || shifts.some(isLive);
}
