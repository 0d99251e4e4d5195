import type { ActiveIncident } from '@/api/dispatch/activeIncident';
import { fieldUnits, isTentUnit } from '@/api/dispatch/units';
import { hasReached } from '@/api/dispatch/vocabulary';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useAuth } from '@/contexts/session/AuthProvider';

interface OwnUnit {
  id: string;
  /** The call sign. */
  name: string;
  type: string;
  /** The call at which the unit has arrived. On the way there, the crew may still be charting their last patient. */
  call?: ActiveIncident | null;
}

/**
 * The unit on whose crew the user is at this event. Undefined until it is known; null if there is none, or if the event's
 * units didn't load.
 */
export function useOwnUnit(eventId: string): OwnUnit | null | undefined {
  const { user } = useAuth();
  const assignment = useActiveAssignment();
  const units = useLoaded(eventId ? fieldUnits(eventId) : null);

  const { unitBubbleId, unitIdSearchable, unitType, unitStatus, incident } = assignment;
  // The shift of a user at work already names their unit, so they needn't wait for the list.
  if (unitBubbleId && assignment.eventId === eventId && !isTentUnit(unitBubbleId)) {
    return {
      id: unitBubbleId,
      name: unitIdSearchable ?? '',
      type: unitType ?? '',
      call: hasReached(unitStatus ?? '', 'On Scene') ? incident : null,
    };
  }
  const own = units.data?.find(({ crew }) => user && crew.includes(user.userId));
  if (own) return { id: own.id, name: own.unitIdSearchable, type: own.unitType };
  return units.data || units.failed || !eventId ? null : undefined;
}
