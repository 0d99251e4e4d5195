import { useMemo } from 'react';

import {
  bucketApprovalGroupsByDay,
  buildEventDays,
  computeDayMeta,
  dayReader,
  type EventDay,
} from '@/api/events/days';
import { eventOf, type EventFacts } from '@/api/events/facts';
import { groupsOfEvent } from '@/api/scheduling/reads';
import type { ApprovalGroup } from '@/api/scheduling/requests/pools';
import { mayAdministerEvents } from '@/api/scheduling/rights';
import { eventShifts, type AdminShift } from '@/api/scheduling/shifts/adminShifts';
import { needsSomebody } from '@/api/scheduling/shifts/shiftStatus';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

/** A day of the event, with how many people have bid on its shifts. */
export interface StaffedDay extends EventDay {
  bidCount: number;
}

export interface StaffedEvent {
  days: StaffedDay[];
  shiftsOf: (day: string) => AdminShift[];
  poolsOf: (day: string) => ApprovalGroup[];
  counts: { filled: number; total: number; open: number };
}

/** An event with its shifts and bids by day: all of it at once, so that another day needs no request. */
export function useEventAdminData(eventId: string) {
  const profile = useAuth().userProfile;
  const event = useLoaded(eventOf(eventId));
  const shifts = useLoaded(mayAdministerEvents(profile) ? eventShifts(eventId) : null);
  const pools = useLoaded(profile?.scheduling ? groupsOfEvent(eventId) : null);
  // Bids that come later would push the shifts away under a thumb.
  const areBidsDecided = !profile?.scheduling || pools.data !== undefined || pools.failed;
  const staffed = useMemo(
    () =>
      event.data && shifts.data && areBidsDecided
        ? staffEvent(event.data, shifts.data, pools.data ?? [])
        : undefined,
    [event.data, shifts.data, pools.data, areBidsDecided],
  );
  return {
    event,
    staffed,
    /** The shifts have not come, and the phone knows none from earlier. */
    failed: shifts.failed,
    haveBidsFailed: pools.failed,
    oldSince: event.oldSince ?? shifts.oldSince,
    isRefreshing: event.isRefreshing || shifts.isRefreshing || pools.isRefreshing,
    refresh() {
      event.refresh();
      shifts.refresh();
      pools.refresh();
    },
  };
}

const isCancelled = ({ status }: AdminShift) => status === 'Cancelled';

function staffEvent(event: EventFacts, shifts: AdminShift[], pools: ApprovalGroup[]): StaffedEvent {
  const { startDate, endDate, timeZone } = event;
  const poolsByDay = bucketApprovalGroupsByDay(pools, timeZone);
  const dayOf = dayReader(timeZone);
  const shiftsByDay = new Map<string, AdminShift[]>();
  for (const shift of shifts) {
    const day = dayOf(shift.startDate);
    const others = shiftsByDay.get(day);
    if (others) others.push(shift);
    else shiftsByDay.set(day, [shift]);
  }
  const poolsOf = (day: string) => poolsByDay.get(day) ?? [];
  const days = buildEventDays(shifts, startDate, endDate, timeZone);
  const worked = shifts.filter((shift) => !isCancelled(shift));
  return {
    days: computeDayMeta(days, shifts, timeZone, startDate, endDate).map((day) => ({
      ...day,
      bidCount: countBidders(poolsOf(day.date)),
    })),
    poolsOf,
    // Shifts that need somebody come first. Otherwise all stay in the order of their start.
    shiftsOf(day) {
      const some = shiftsByDay.get(day) ?? [];
      return [...some.filter(needsSomebody), ...some.filter((shift) => !needsSomebody(shift))];
    },
    counts: {
      filled: worked.filter((shift) => shift.providerId && !needsSomebody(shift)).length,
      total: worked.length,
      open: worked.filter(needsSomebody).length,
    },
  };
}

export const countBidders = (pools: ApprovalGroup[]) =>
  pools.reduce((sum, { interestedBidders }) => sum + interestedBidders.length, 0);
