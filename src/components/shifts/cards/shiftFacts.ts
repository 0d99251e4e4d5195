import type { ShiftProgress } from '@/api/scheduling/shifts/shiftStatus';
import { formatEventHours } from '@/lib/time/eventTime';

type Maybe<Value> = Value | null | undefined;

/** What the card of a shift can show. */
export interface ShiftFacts {
  shiftType?: Maybe<string>;
  eventName?: Maybe<string>;
  venueName?: Maybe<string>;
  facilityName?: Maybe<string>;
  venueAddress?: Maybe<string>;
  startDate?: Maybe<string>;
  endDate?: Maybe<string>;
  /** The event's time zone. Without it, times are in that of the device. */
  timeZone?: Maybe<string>;
  techBagRequired?: Maybe<boolean>;
}

/** What the card of a shift shows to schedulers in addition. */
export interface AdminShiftFacts extends ShiftFacts, ShiftProgress {
  providerName?: Maybe<string>;
  providerPhotoUrl?: Maybe<string>;
  /** How many people want the shift, and how many want to take it over in a trade. */
  pendingInterestCount?: Maybe<number>;
  pendingTradeCount?: Maybe<number>;
}

export function scheduledRange({ startDate, endDate, timeZone }: ShiftFacts): string {
  return startDate && endDate ? formatEventHours(startDate, endDate, timeZone) : '';
}
