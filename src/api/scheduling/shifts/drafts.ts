import type { AdminShift } from './adminShifts';

export interface UnpublishedVenueGroup {
  venueKey: string;
  venueName: string;
  /** The earliest first. */
  shifts: AdminShift[];
}

const UNKNOWN_VENUE = '__unknown__';

/** Drafts by their venue, in the order of the venues' names. `shifts` must have the earliest first. */
export function groupByVenue(shifts: readonly AdminShift[]): UnpublishedVenueGroup[] {
  const groups = new Map<string, UnpublishedVenueGroup>();
  for (const shift of shifts) {
    const venueKey = shift.venueId || UNKNOWN_VENUE;
    const group = groups.get(venueKey);
    if (group) group.shifts.push(shift);
    else groups.set(venueKey, { venueKey, venueName: shift.venueName || 'Unknown venue', shifts: [shift] });
  }
  return [...groups.values()].sort((a, b) => a.venueName.localeCompare(b.venueName));
}
