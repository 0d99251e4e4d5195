/*
 * Puts together the dashboard of somebody at work. The active assignment, the loaded event and the
 * shift are reduced to plain facts, from which the rules derive the flags for the buttons and the
 * variant of the card. The shift fills in while the assignment is still unknown, and a failure of
 * either load ends in one message with one retry.
 */
import { eventOf } from '@/api/events/facts';
import type { Shift } from '@/api/shifts/shift';
import { Column } from '@/components/basics/Box';
import { Card } from '@/components/basics/Card';
import { CrewFlagDown } from '@/components/crew/flagdown/CrewFlagDown';
import { FailedPart } from '@/components/states/FailedPart';
import { LoadingState } from '@/components/states/LoadingState';
import { useActiveAssignment } from '@/contexts/crew/ActiveAssignmentProvider';
import { useAwaited } from '@/contexts/data/settling';
import { useLoaded } from '@/contexts/data/useLoaded';
import { useRefresh } from '@/contexts/data/useRefresh';
import { useAuth } from '@/contexts/session/AuthProvider';

import { EventActions } from './EventActions';
import { FacilityCard } from './FacilityCard';
import { FieldCard } from './FieldCard';
import { dashboardActions, selectDashboardVariant } from './rules';

/** What somebody does at the event where they work: on a unit, in a tent, or elsewhere. */
export function EventModeBody({ shift }: { shift: Shift }) {
  const { userProfile } = useAuth();
  const { unitId, currentPost, hasActiveIncident, facilityAssignment, ...crew } = useActiveAssignment();
  // Holds only while neither a unit nor a tent is known, so reloading a known assignment doesn't
  // count as waiting.
  useAwaited(crew.isLoading && unitId === null && facilityAssignment === null);
  // An empty name becomes null as well, so a tent without a name is treated like no tent.
  const facilityName = facilityAssignment?.facilityName || null;
  const eventId = crew.eventId || facilityAssignment?.eventId || null;
  const event = useLoaded(eventId ? eventOf(eventId) : null);
  const again = useRefresh(() => Promise.all([crew.refresh(), event.refresh()]));
  // Until the server tells where the user works, their shift does.
  const isPlaceKnown = unitId !== null || facilityName !== null || (crew.isTold && !crew.failed);
  // A shift with both a tent and a unit waits for the tent. One with neither waits for nothing.
  const awaited = !isPlaceKnown && (shift.facilityId ? 'tent' : shift.unitId ? 'unit' : null);
  const flags = dashboardActions({
    isCheckedIn: shift.status === 'checked_in',
    hasCharting: userProfile?.charting ?? false,
    dispatchConsole: userProfile?.dispatchConsole ?? false,
    eventUseCad: event.data?.usesCad ?? false,
    unitId,
    isUnitAwaited: awaited === 'unit',
    facilityName,
    unitStatus: crew.unitStatus,
    hasActiveIncident,
    isOos: crew.isOos,
  });
  // hasFacility implies that facilityAssignment exists. The non-null assertion below relies on
  // "facility" being chosen only then.
  const variant = selectDashboardVariant({
    hasUnit: unitId !== null,
    currentPost: currentPost !== null,
    hasActiveIncident,
    hasFacility: facilityName !== null,
  });
  // The button to report a patient stands at the same place below every card, so that a tent's crew that becomes a unit
  // while it reports keeps its text.
  const flagDown = <CrewFlagDown isOffered={flags.showFlagDown} />;
  const actions = <EventActions shift={shift} flags={flags} facilityName={facilityName} />;
  // Keeps the minimal variant from drawing an empty card when no button is offered.
  const hasActions = flags.showWalkIn || flags.showReceive || flags.showCreateIncident;

  return (
    <Column gap="md">
      {variant === 'field' && <FieldCard eventId={eventId ?? shift.eventId} />}
      {variant === 'facility' && (
        <FacilityCard shift={shift} assignment={facilityAssignment!}>
          {actions}
        </FacilityCard>
      )}
      {variant === 'minimal' && hasActions && <Card>{actions}</Card>}
      {flagDown}
      {awaited && !crew.failed && <LoadingState label={`Loading your ${awaited}`} />}
      {(event.failed || (awaited && crew.failed)) && (
        <FailedPart message="Not everything about your shift loaded." {...again} />
      )}
    </Column>
  );
}
