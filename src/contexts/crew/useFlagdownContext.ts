/*
 * Picks what a new patient report is filed under: the crew's unit if it is fully known, otherwise
 * their tent, otherwise null.
 */
import type { FacilityAssignment } from '@/api/crew/tent';

/** The unit or tent for which a crew member reports a patient. */
export type FlagdownContext =
  | { kind: 'field'; unitBubbleId: string; unitIdSearchable: string; eventId: string }
  | { kind: 'tent'; facilityBubbleId: string; facilityName: string; eventId: string };

export function useFlagdownContext(
  unitBubbleId: string | null,
  unitIdSearchable: string | null,
  eventId: string | null,
  facility: FacilityAssignment | null,
): FlagdownContext | null {
  if (unitBubbleId && unitIdSearchable && eventId) {
    return { kind: 'field', unitBubbleId, unitIdSearchable, eventId };
  }
  // A unit that lacks its searchable id or event also ends up here, and the tent's own eventId
  // counts, not the argument.
  if (!facility?.facilityBubbleId || !facility.eventId) return null;
  const { facilityBubbleId, facilityName } = facility;
  return { kind: 'tent', facilityBubbleId, facilityName, eventId: facility.eventId };
}
