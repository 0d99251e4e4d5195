import type { ShiftProgress } from '@/api/scheduling/shifts/shiftStatus';
import { formatEventHours } from '@/lib/time/eventTime';

type Maybe<Value> = Value | null | undefined;

/** What every card of a shift may tell. */
export interface ShiftFacts {
  shiftType?: Maybe<string>;
  eventName?: Maybe<string>;
  venueName?: Maybe<string>;
  facilityName?: Maybe<string>;
  venueAddress?: Maybe<string>;
  startDate?: Maybe<string>;
  endDate?: Maybe<string>;
  /** The device's own, unless told otherwise. */
  timeZone?: Maybe<string>;
  techBagRequired?: Maybe<boolean>;
}

/** What schedulers see besides. */
export interface AdminShiftFacts extends ShiftFacts, ShiftProgress {
  providerName?: Maybe<string>;
  providerPhotoUrl?: Maybe<string>;
  /** Who wants the shift, and who wants to take it over. */
  pendingInterestCount?: Maybe<number>;
  pendingTradeCount?: Maybe<number>;
}

export function scheduledRange({ startDate, endDate, timeZone }: ShiftFacts): string {
  return startDate && endDate ? formatEventHours(startDate, endDate, timeZone) : '';
}
